// The files of a site, to look at and to tidy up.
#pragma once

#include <string_view>

namespace fv::ftppublish {

class FtpSession;

// On a session that is connected; comes back when the window is closed.
void RunMaintainDialog(FtpSession& session, std::string_view accountName);

}  // namespace fv::ftppublish
