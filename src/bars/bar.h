// Toolbars as data: which there are, where they stand, and the items on them.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/canvas.h"
#include "platform/desktop/control.h"
#include "shared/session.h"

namespace fv {

enum class DockSide : std::int32_t { Floating, Top, Bottom, Left, Right };
constexpr bool isUpright(DockSide side) { return side == DockSide::Left || side == DockSide::Right; }

// The window on which bars stand.
enum class BarOwner { Main, StoryEditor };

// Bars that the program knows by what they are for.
enum class BarSlot : std::int32_t { Tools = 0, Colors = 2, Context = 12, None = 255 };

struct BarFlags {
  enum : std::uint32_t {
    Shown = 0x4,
    HiddenWhenTidy = 0x8,  // in the CleanUp view
    NotListed = 0x20,      // in the menu of toolbars
    ComesBack = 0x80,      // hidden for the moment
  };
};

struct BarItem {
  int type = 0;
  int gap = 0;  // not 0 begins a group
  int value = 0;
  Rect rect;        // in the bar; empty: no room for it
  Control control;  // none for a drawn item, and until the item is first seen
};

// What a bar shows while the selection has one of these contexts.
struct BarSet {
  std::uint32_t contexts = 0;
  std::vector<BarItem> items;
};

struct Bar {
  Canvas canvas;
  BarOwner owner = BarOwner::Main;
  BarSlot slot = BarSlot::None;
  int id = 0;  // 100 and more; the command that shows and hides it
  std::string title;
  DockSide side = DockSide::Top;
  int row = 1;
  std::uint32_t flags = 0;
  std::vector<BarSet> sets;
  std::size_t current = 0;

  std::vector<BarItem>& items() { return sets[current].items; }
  const std::vector<BarItem>& items() const { return sets[current].items; }
  bool is(std::uint32_t flag) const { return (flags & flag) != 0; }
};
using BarRef = std::shared_ptr<Bar>;  // a bar may go while all are visited

struct Bars {
  std::vector<BarRef> all;  // in dock order
};
Bars& bars();
BarRef barOf(BarSlot slot);
BarRef barOf(int id);

// As they are at the first start, in the present publishing mode.
std::vector<BarRef> firstBars(BarOwner owner);

}  // namespace fv
