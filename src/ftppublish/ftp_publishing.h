// The two calls of the library. Each runs one session of dialogs and comes back when it is over.
#pragma once

#include <string>

namespace fv::ftppublish {

// Sends a folder to a site that the user chooses. 1: a message told the end, good or bad; 0: the user cancelled.
int DoFtpCopy(const std::string& folder, const std::string& callerKey);

// Looks after the files on a site. Always 0.
int DoFtpMaintain(const std::string& callerKey);

}  // namespace fv::ftppublish
