// A folder of this machine with all below it, sent to the current folder of a session.
#pragma once

#include <string>

namespace fv::ftppublish {

class FtpSession;

// False at the first failure and after Cancel; the session knows more. What was sent until then stays there.
bool UploadFolder(FtpSession& session, const std::string& folder);

// Files, not folders, with those of all folders below.
int CountLocalFiles(const std::string& folder);

}  // namespace fv::ftppublish
