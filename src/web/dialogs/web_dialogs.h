#pragma once

namespace fv {

// The dialogs of Web sites and of their links, and the commands that open them.
void registerWebDialogs();

}  // namespace fv
