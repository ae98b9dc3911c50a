// Order, texts and colors of the items in color lists.
#pragma once

#include <span>
#include <string>

#include "model/colors/color_table.h"

namespace fv {

// Items beside the entries of the table.
struct ColorItem {
  enum {
    None = -100,
    Original = -3,
    Clear = -1,
    Cyan = 61,
    Magenta = 62,
    Yellow = 63,
    Black = 64,
    FirstOfPicture = 65
  };
};

struct Publication;

// What a list shows and marks; the dialog or bar that fills it knows.
struct ColorListSource {
  int kind = 221;                     // the control's number
  const ColorTable* table = nullptr;  // none: that of the publication
  bool colorContext = false;          // the list chooses a color for an object
  bool pictureContext = false;
  int attribute = 0;
  ColorValue currentColor = NoColor;
  int currentEntry = -1;
  struct PictureColor {
    std::string name;
    ColorValue color = BlackValue;
    int mappedEntry = -1;
  };
  std::span<const PictureColor> pictureColors = {};
  std::span<const int> items = {};  // of a list that brings its own
};

struct ColorListStep {
  int item = ColorItem::None;
  bool current = false;
};
ColorListStep NextColorListItem(const Publication& publication, const ColorListSource& source, int previous);

struct ColorListText {
  std::string text;
  ColorValue color = WhiteValue;
};
ColorListText ColorListItemText(const Publication& publication, const ColorListSource& source, int item);
std::string ColorEntryName(const ColorTable& table, int entry);

}  // namespace fv
