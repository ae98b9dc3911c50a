// Printing plates: each ink of a page has a sheet of its own. Which there are, and which the user wants.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "model/colors/color_list.h"

namespace fv {

// Codes are those of color lists: entries of the publication's table, the four inks, colors of drawings.
struct Plate {
  int code = -1;                  // none: the page in all its colors
  ColorValue color = BlackValue;  // a plate of its own color is known by it

  bool isInk() const { return code >= ColorItem::Cyan && code <= ColorItem::Black; }
  bool isBlack() const { return isInk() ? code == ColorItem::Black : color == BlackValue; }
  friend bool operator==(const Plate&, const Plate&) = default;
};

// Looks through the pages to be printed for their colors. Plates that the user has left out stay so.
void PreparePlates();
void forgetPlates();  // for the next job all are wanted again

// Both need plates that are prepared, and separations.
std::vector<Plate> plateList();                                       // all that there can be, inks first
std::vector<Plate> platesOfPages(std::span<const PageNumber> pages);  // those to be printed; else the page as it is

bool PlateEnabled(int code);
void SetPlateEnabled(int code, bool enabled);
std::string GetPlateName(int code);

}  // namespace fv
