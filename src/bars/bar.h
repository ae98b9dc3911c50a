// Toolbars as data: which there are, where they stand, and the items on them.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop/dialogs/control.h"
#include "platform/desktop/windows/canvas.h"
#include "shared/session.h"

namespace fv {

enum class DockSide : std::int32_t { Floating, Top, Bottom, Left, Right };
constexpr bool isUpright(DockSide side) { return side == DockSide::Left || side == DockSide::Right; }

// The window on which bars stand.
enum class BarOwner : std::int32_t { Main, StoryEditor };

// Bars that the program knows by what they are for.
enum class BarSlot : std::int32_t {
  Tools = 0,
  Colors = 2,
  Properties = 6,
  Insert = 8,
  Portfolio = 9,
  QuickHelp = 11,
  Context = 12,
  Accept = 50,
  BarList = 51,
  None = 255
};

struct BarFlags {
  enum : std::uint32_t {
    Shown = 0x4,
    HiddenWhenTidy = 0x8,       // in the CleanUp view
    Sample = 0x10,              // shows in a dialog what bars can hold; nothing on it acts
    NotListed = 0x20,           // in the menu of toolbars
    ComesBack = 0x80,           // hidden for the moment
    Deleted = 0x400,            // as soon as the dialog that lists it is closed with OK
    PendingEdit = 0x800,        // a field holds what was not taken over yet
    RolledUp = 0x2000,          // only the caption is seen
    RolledUpByItself = 0x8000,  // since nothing on it fits the selection
    RollsUpByItself = 0x10000,
    SlidersTab = 0x20000,  // of the properties; neither: size and position
    ValuesTab = 0x40000,
  };
};

struct BarOption {
  enum : int { KeepsGaps = 1, Tooltips = 8, GroupLabels = 16, HelpfulPointers = 32, LargeButtons = 64 };
};

struct BarItem {
  enum Flag : std::uint32_t { ShowsText = 0x4 };

  int type = 0;
  int gap = 0;  // 0 to 5; not 0 begins a group
  std::uint32_t flags = 0;
  int value = 0;
  Rect rect;        // on the canvas of its bar; empty: not seen now
  Control control;  // none for a drawn item, and until the item is first seen
  Canvas panel;     // in the place of a control, where several lines are painted
};

// What a bar shows while the selection has one of these contexts.
struct BarSet {
  std::uint32_t contexts = 4096;
  std::vector<BarItem> items;
};

struct Bar {
  Canvas canvas;
  BarOwner owner = BarOwner::Main;
  BarSlot slot = BarSlot::None;
  int id = 0;  // 100 and more; the command that shows and hides it
  std::string title;
  DockSide side = DockSide::Floating;
  bool rowBreak = false;  // begins a row of its dock
  int rowOffset = 0;      // from the begin of the row, as far as others leave room
  Rect floating;          // where it floats or did so last, on the screen; of no size until it is worked out
  std::uint32_t flags = 0;
  std::vector<BarSet> sets{1};
  std::size_t current = 0;

  std::vector<BarItem>& items() { return sets[current].items; }
  const std::vector<BarItem>& items() const { return sets[current].items; }
  bool is(std::uint32_t flag) const { return (flags & flag) != 0; }
};
using BarRef = std::shared_ptr<Bar>;  // a bar may go while all are visited

struct Bars {
  std::vector<BarRef> all;  // in dock order
  int options = BarOption::KeepsGaps | BarOption::Tooltips | BarOption::HelpfulPointers;
  bool wereRead = false;                             // in this run
  bool layoutWaits = false, layoutIsWanted = false;  // see LayoutPause
  bool has(int option) const { return (options & option) != 0; }
};
Bars& bars();

// None when there is no such bar.
BarRef barOf(BarSlot slot);
BarRef barOf(int id);
BarRef barCalled(std::string_view title);  // without regard to case

int freeBarId();
std::string freeBarTitle();  // "Toolbar1" and on

}  // namespace fv
