// Places seen from the rulers' zero point, and what the status line says about them.
#pragma once

#include <string>

#include "model/objects/objects.h"

namespace fv {

Point ToRulerPoint(Point document);
Point FromRulerPoint(Point rulers);

// Counter-clockwise from "to the right", 0 to 35999.
int lineAngle(Point start, Point end);
int lineLength(Point start, Point end);

// As the user reads them, each with its unit.
struct PointReadout {
  std::string x;
  std::string y;
};
PointReadout FormatPointReadout(Point document);

struct ObjectReadouts {
  std::string x;  // of a line: its start
  std::string y;
  std::string width;   // of a line: its length
  std::string height;  // of a line: none
  std::string angle;
};
ObjectReadouts FormatObjectReadouts(const PageObject& object);

}  // namespace fv
