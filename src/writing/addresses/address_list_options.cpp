#include "writing/addresses/address_list_options.h"

#include <algorithm>

#include "frame/dialog_kit/dialog_registry.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "writing/addresses/record_browser.h"

namespace fv {

namespace {

enum Item { Tilde = 181, Comma = 182, Tab = 183, Percent = 184, Hash = 185, Other = 186, Letter = 190 };

struct Choice {
  int id;
  char separator;
};
constexpr Choice Choices[] = {{Tilde, '~'}, {Comma, ','}, {Tab, '\t'}, {Percent, '%'}, {Hash, '#'}};

bool open(const Dialog& dialog) {
  const char separator = listAtHand().separator;
  const auto choice = std::ranges::find(Choices, separator, &Choice::separator);
  const bool isOther = choice == std::end(Choices);
  dialog.checkRadio(Tilde, Other, isOther ? int(Other) : choice->id);
  if (isOther) dialog.item(Letter).setText(std::string(1, separator));
  dialog.item(Letter).enable(isOther);
  return true;
}

void takeChoice(const Dialog& dialog) {
  char& separator = listAtHand().separator;
  const int chosen = dialog.checkedRadio(Tilde, Other);
  const std::string letter = dialog.item(Letter).text();
  if (chosen != Other) {
    separator = std::ranges::find(Choices, chosen, &Choice::id)->separator;
  } else if (letter.size() > 1 || letter == "\"") {  // files have one byte for it, and quotes around each value
    dialog.item(Letter).markWrong();
    return DlgSelectEditText(dialog, Letter);
  } else if (!letter.empty()) {
    separator = letter.front();
  }
  dialog.close(DialogOk);
}

void command(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked) return;
  if (id >= Tilde && id <= Other) {
    dialog.item(Letter).enable(id == Other);
    if (id == Other) dialog.item(Letter).focus();
  }
  if (id == DialogOk) takeChoice(dialog);
  if (id == DialogCancel) dialog.close(DialogCancel);
}

}  // namespace

void registerAddressListOptions() {
  registerDialogs({DialogId::AddressListOptions}, {.opening = open, .command = command});
}

}  // namespace fv
