#pragma once

namespace fv {

// What the selected objects look like, and those drawn next.
void registerObjectDialogs();

}  // namespace fv
