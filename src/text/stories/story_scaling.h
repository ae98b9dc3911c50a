// All sizes of a text, made larger or smaller together.
#pragma once

#include <cstdint>

namespace fv {

struct PageObject;

// Rescales what the codes of a text hold, by a group of FramePageFlags and a scale in thousandths.
void ScaleStoryCodes(PageObject* text, int scale, std::uint32_t group);

}  // namespace fv
