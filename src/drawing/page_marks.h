// Colors and sizes of all that stands on the pages but does not print. One set for light and dark, since paper is
// paper.
#pragma once

#include "model/pages/layout_records.h"
#include "platform/graphics/types.h"

namespace fv {

// Device-independent pixels.
struct PageMarks {
  Color page = White;
  Color pageEdge{0, 0, 0, 33};
  Color spine{0, 0, 0, 41};
  int shadowWidth = 9;
  int shadowDrop = 2;  // lower than the page

  Color margins{0xD9, 0x48, 0x9A, 128};
  Color columns{0x4D, 0x8F, 0xD6, 107};
  Color rulerGuides{0x1F, 0x9A, 0x5B, 179};
  Color gridDots{0xA9, 0xAE, 0xB8};
  int gridDotDistance = 8;  // least

  Color frames{0x9A, 0xA0, 0xAB};  // members of a group, the old place of what is dragged
  // What is not selected. Makes white paper the color above and leaves letters dark, since text begins at the edge.
  Color frameEdge{0, 15, 43, 101};

  Color selection{0x35, 0x58, 0xD4};
  int selectionGap = 3;  // from the object to its edge
  int handleSize = 7;
  Color handleInside = White;
  Color handleHalo{255, 255, 255, 199};
  Color groupEdge{0x8A, 0x4F, 0xD3};
  int groupButton = 28;
  int pointSize = 5;  // of an outline

  Color leftOver{0xC2, 0x41, 0x0C};  // text that found no room
  Color leftOverTint{0xFC, 0xE4, 0xD4};
  int leftOverSide = 11;

  Color link{0x0E, 0x7C, 0x86};  // frames that can take text, hot spots
  int linkEdge = 2;
  int linkTint = 18;  // strength of the tint inside, of 255
  int hotSpotTint = 23;
  Color overlap{255, 0, 0};  // frame around what becomes one picture on a Web page

  Color hint{0xFF, 0xF3, 0xC4};  // notes pinned onto a page
  Color hintEdge{0xD8, 0xB5, 0x4A};
  Color hintText{0x3A, 0x35, 0x22};

  Color cropVeil{255, 255, 255, 171};
  // Over selected text: makes white paper #C9D6FA and leaves letters dark.
  Color highlight{0, 61, 231, 54};
  // Leaves white letters light.
  Color highlightOnDark{140, 170, 250, 115};
};
inline constexpr PageMarks pageMarks;

// Half as strong while a master page is shown.
Color PageViewColor(GuideKind kind);

}  // namespace fv
