// What the user wants the layout checker to look for, and what it finds.
#pragma once

#include <compare>
#include <cstdint>

#include "dialogs/wizards/page_range.h"
#include "model/objects/objects.h"

namespace fv {

struct LayoutRequest {
  // Stored with the preferences.
  enum Check : std::uint32_t {
    OffPage = 0x1,
    UnusedText = 0x2,
    EmptyFrames = 0x4,
    OversetText = 0x8,
    OverspacedText = 0x10,
    WidowsAndOrphans = 0x20,
    ColumnsOutOfLine = 0x40,
    BlankPages = 0x80,
    OutsidePrintableArea = 0x100,
    AllOnPaper = 0x1000,  // these three are no checks
    AllPages = 0x2000,
    MasterPages = 0x4000,
    WebText = 0x8000,
    WebOverlaps = 0x10000,
    WebDownloads = 0x20000,
    WebOthers = 0x40000,

    ChosenOnPaper = 0x1FF,
    AnyOnWeb = WebText | WebOverlaps | WebDownloads | WebOthers,
  };

  std::uint32_t checks = 0;
  PageRange pages;

  bool wants(Check check) const { return checks & check; }
  bool wantsOnPaper(Check check) const { return checks & (check | AllOnPaper); }
};

// An object may have several, which are told in their order.
struct LayoutProblem {
  int code = 0;            // number of its words in the checker's dialog
  std::int32_t word = -1;  // where it is in a text
  ObjectId text;           // the one in a frame that has it
  friend bool operator==(const LayoutProblem&, const LayoutProblem&) = default;
};

}  // namespace fv
