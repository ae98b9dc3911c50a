// Text that found no room runs on into further frames: those that are empty are offered one by one, then new pages.
#pragma once

#include <optional>

#include "model/frame_pages.h"

namespace fv {

enum class AutoflowStep { Begin = 1, BeginImport = 9, End = 2, NextFrame = 4, IsAnyFrame = 0x10 };
// The next frame that the user takes, linked behind the last one of the story. None when he declines or there is none.
std::optional<FramePageId> Autoflow(FramePageId last, AutoflowStep step);

// The frame that an imported text begins in.
std::optional<FramePageId> AutoflowImport();

struct AutoflowOptions {
  bool withoutAsking = false;  // new pages and frames at once
};
AutoflowOptions& autoflowOptions();

}  // namespace fv
