// Work that a crash has left, and the question whether to go on with it.
#pragma once

#include <string>

namespace fv {

// The user is told why it can't be opened. The flags are those of OpenPublication.
bool openOrTell(const std::string& path, int flags);

// As FindRecoverableWork and findWorkOnFile give it. True: it is open now.
bool offerRecovery(const std::string& work);

}  // namespace fv
