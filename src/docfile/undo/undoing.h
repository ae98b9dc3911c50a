// Taking back the newest step: pages, frames and what else it holds become what they were.
#pragma once

#include "model/shown_page.h"

namespace fv {

struct ShownPage;

enum class UndoMode {
  Painted,
  Quiet,  // nothing is painted, and no edit begins
};
bool PerformUndo(ShownPage& shown, UndoMode mode);  // false when there is no step

}  // namespace fv
