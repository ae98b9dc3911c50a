// The texts of the guide, with codes between their words. A slash and a letter set the look, break lines, show the
// picture of a button or begin and end a link; two slashes are one.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/types.h"

namespace fv {

struct GuideLook {
  bool bold = false;
  bool italic = false;
  bool large = false;
  friend bool operator==(const GuideLook&, const GuideLook&) = default;
};

enum class GuideLink { None, Page, Warning, Note };  // the first two turn to a page, the last shows one in place

struct GuidePiece {
  Rect place;
  std::string word;  // else the picture of a button
  int button = 0;
  GuideLook look;
  GuideLink link = GuideLink::None;
  int target = 0;
};

struct GuideMeasures {
  std::function<Size(std::string_view word, const GuideLook& look)> sizeOf;
  Size button;
};

struct GuideLayout {
  std::vector<GuidePiece> pieces;  // those on show
  int lines = 0;
  int height = 0;          // of all lines
  bool moreBelow = false;  // not all lines have room
};

// Plain texts show their slashes. Lines in front of the first one on show take no room.
enum class GuideText { Plain, WithCodes };
GuideLayout layOutGuide(std::string_view text, GuideText kind, const Rect& area, int firstLine,
                        const GuideMeasures& measures);

}  // namespace fv
