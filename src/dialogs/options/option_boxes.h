// Check boxes of the Preferences that stand for bits of the program's option words.
#pragma once

#include <span>

#include "model/view_words.h"
#include "platform/desktop/dialogs/dialog.h"

namespace fv {

struct OptionBox {
  int item;
  std::uint32_t ViewWords::*word;
  std::uint32_t bits;
  bool inverse = false;  // checked while the bits are off
};

void showOptions(const Dialog& page, std::span<const OptionBox> boxes);
bool keepOption(const Dialog& page, const OptionBox& box);  // whether it changed
void keepOptions(const Dialog& page, std::span<const OptionBox> boxes);

// An empty field and one without a number count as 0.
int numberIn(const Dialog& page, int item, int least, int greatest);

// A number that only counts while a box beside it is checked. With the focus when the user has just checked it.
void enableBeside(const Dialog& page, int box, int field);
void enterBeside(const Dialog& page, int box, int field);

}  // namespace fv
