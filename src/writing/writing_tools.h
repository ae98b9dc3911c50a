#pragma once

namespace fv {

// The story editor and all that checks, finds and lists text.
void registerWritingTools();

}  // namespace fv
