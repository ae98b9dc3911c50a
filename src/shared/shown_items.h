// What a dialog showed first: only what the user has changed is applied, so that a selection of several looks keeps the
// others.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/desktop/dialogs/dialog.h"

namespace fv {

class ShownItems {
 public:
  void note(const Dialog& dialog);
  bool changed(const Dialog& dialog, int id) const;

 private:
  std::vector<std::pair<int, std::string>> texts_;
};

}  // namespace fv
