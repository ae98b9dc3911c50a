// What the bars on the window of the story editor ask and tell. Whoever opens that window fills the slots; without it
// no such bars exist.
#pragma once

#include <string>

#include "bars/item_states.h"
#include "shared/hook.h"

namespace fv {

struct EditorBars {
  Hook<void(int item)> press;
  Hook<ItemState(int item)> state;
  Hook<std::string(int field)> value;  // as it stands in the field
  Hook<void(int field, const std::string& text, int value)> enter;  // the number of what is to be inserted
  Hook<void()> focus;   // back from a field
  Hook<void()> layOut;  // after bars moved
};
EditorBars& editorBars();

}  // namespace fv
