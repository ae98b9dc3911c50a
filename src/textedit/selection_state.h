// Bars and rulers follow the selection. During a series of changes they wait until its end.
#pragma once

namespace fv {

struct SelectionState {
  enum : int { Count = -3, Release = -2, Hold = -1, None = 0, Selected = 1 };
};
// One of these. Gives how many brackets are open.
int UpdateSelectionState(int n);

// At once, unless a bracket is open.
void RefreshSelectionState();

class SelectionBracket {
 public:
  SelectionBracket() { UpdateSelectionState(SelectionState::Hold); }
  ~SelectionBracket() { UpdateSelectionState(SelectionState::Release); }
  SelectionBracket(const SelectionBracket&) = delete;
  SelectionBracket& operator=(const SelectionBracket&) = delete;
};

}  // namespace fv
