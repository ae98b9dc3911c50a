// Property sheets and wizards: several pages in one window, each of them a dialog that is made when it is first shown.
#pragma once

#include "platform/desktop/dialogs/dialog.h"

namespace fv {

struct SheetState;

// The number under which a wizard page has its picture.
inline constexpr int WizardPictureItem = 10;

enum SheetButton : unsigned { SheetBack = 1, SheetNext = 2, SheetFinish = 4, SheetOk = 8, SheetCancel = 16 };

class Sheet {
 public:
  Sheet() = default;
  explicit Sheet(std::weak_ptr<SheetState> state) : state_(std::move(state)) {}
  explicit operator bool() const { return !state_.expired(); }

  Dialog page() const;                      // the one on show
  Dialog page(int id) const;                // none while it has not been shown
  bool show(int id) const;                  // as by its tab; false when the present page refuses
  void setButtons(unsigned buttons) const;  // of a wizard: those that can be used now
  void press(SheetButton button) const;     // after the present handler has returned

 private:
  std::weak_ptr<SheetState> state_;
};

struct SheetRequest {
  std::string caption;  // of a property sheet; a wizard shows the captions of its pages
  bool wizard = false;
  std::vector<int> pages;
  int start = 0;  // number of the first page shown; else the first of the row
  std::function<DialogDescription(int page)> describe;
  std::function<void(int page)> creating;  // before the first event of a page
};

// DialogOk after OK or Finish, else DialogCancel. What a page hears:
// another page is chosen: PageLeft, then the other one PageShown; a wizard asks with PageNext or PageBack before;
// OK: PageLeft to the page on show, then PageApply to all that were made, in the order of the row;
// Finish: PageFinish to the page on show; Cancel: PageReset to all that were made.
int runSheet(const Window& owner, const SheetRequest& request, DialogListener& listener);

}  // namespace fv
