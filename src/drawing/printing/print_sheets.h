// How pages lie on the sheets of a job: one by one, several small ones together, as a booklet, or one over many sheets.
#pragma once

#include <optional>
#include <vector>

#include "drawing/print_state.h"

namespace fv {

// All lengths in document units before the scale; places are counted from the middle of the sheet.
struct PlacedPage {
  PageNumber page;
  Point middle;
  std::optional<Rect> cut;  // all that may show of it, from its own middle
  friend bool operator==(const PlacedPage&, const PlacedPage&) = default;
};
struct PrintSheet {
  std::vector<PlacedPage> pages;
  int scale = 100;  // percent
};

struct SheetSizes {
  Size page, paper;   // twips, as they are read
  int pageCount = 0;  // of the publication
};
std::vector<PrintSheet> SheetsToPrint(const PrintState& state, const SheetSizes& sizes);

// What crop marks and file information take at each side of a page.
inline constexpr int MarksMargin = 670;  // twips

}  // namespace fv
