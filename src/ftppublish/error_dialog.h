// What went wrong on the server, with its own words for those who ask for more.
#pragma once

#include <string_view>

namespace fv::ftppublish {

class FtpSession;

// Without a title it is called "Error".
void ShowError(std::string_view title, std::string_view summary, const FtpSession& session);

}  // namespace fv::ftppublish
