// What bars show of the selection: which items can be used, and which are on.
#pragma once

#include "bars/bar.h"
#include "frame/commands/selection_menus.h"
#include "model/objects/objects.h"

namespace fv {

enum class CommandId : int;

// What the selection is, as item types and sets name it.
struct BarContext {
  enum : std::uint32_t {
    Text = 1,
    Box = 2,
    Line = 4,
    Picture = 8,
    Embedded = 16,
    Oval = 32,
    EditedText = 64,
    Group = 128,
    Frame = 256,
    GroupMembers = 512,
    Any = 4096,
  };
};
std::uint32_t selectionContexts();

// The kind of object whose attributes items change.
ObjectKindCode kindForBars();

// The dialog with all that the selected object has.
CommandId propertiesCommand();

struct ItemState {
  bool enabled = true;
  bool on = false;
  friend bool operator==(const ItemState&, const ItemState&) = default;
};
// Facts are the same for all items of all bars.
ItemState itemState(const BarItem& item, const MenuFacts& facts = menuFacts());

// The set that fits the selection; false when it is shown already.
bool chooseSet(Bar& bar, std::uint32_t contexts);

}  // namespace fv
