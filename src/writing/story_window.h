// Edit Text: a story is written in a window of its own and comes back to its frames.
#pragma once

namespace fv {

void connectStoryEditor();

}  // namespace fv
