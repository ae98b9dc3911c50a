// What a marquee says and how, in the words of its template for Web pages.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "model/applets.h"
#include "model/types.h"
#include "platform/graphics/metafiles/metafile_records.h"

namespace fv {

struct MarqueeLine {
  int speed = 7;
  std::string text, face = "Arial";
  int size = 25;      // percent of the marquee's height
  std::string style;  // "BOLDITALIC"
  ColorValue color = BlackValue;
  std::string place = "MIDDLE", direction = "RIGHTWARDS", link;
  friend bool operator==(const MarqueeLine&, const MarqueeLine&) = default;
};

struct Marquee {
  static constexpr int MostLines = 3;
  ColorValue ground = WhiteValue;
  std::vector<MarqueeLine> lines = std::vector<MarqueeLine>(1);
  friend bool operator==(const Marquee&, const Marquee&) = default;
};

std::vector<AppletParameter> marqueeParameters(const Marquee& marquee);
std::optional<Marquee> marqueeOf(const std::vector<AppletParameter>& parameters);  // none: of another template
Metafile marqueeStill(const Marquee& marquee);                                     // for page and paper

}  // namespace fv
