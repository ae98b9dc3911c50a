// Order, texts and colours of the items in colour lists.
#pragma once

#include <span>
#include <string>

#include "model/colour_table.h"

namespace fv {

// Items beside the entries of the table.
struct ColourItem {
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

// What a list shows and marks; the dialog or bar that fills it knows.
struct ColourListSource {
  int kind = 221;                     // the control's number
  const ColorTable* table = nullptr;  // none: that of the publication
  bool colourContext = false;         // the list chooses a colour for an object
  bool pictureContext = false;
  int attribute = 0;
  ColorValue currentColour = NoColor;
  int currentEntry = -1;
  struct PictureColour {
    std::string name;
    ColorValue colour = BlackValue;
    int mappedEntry = -1;
  };
  std::span<const PictureColour> pictureColours = {};
  std::span<const int> items = {};  // of a list that brings its own
};

struct ColourListStep {
  int item = ColourItem::None;
  bool current = false;
};
ColourListStep NextColourListItem(const ColourListSource& source, int previous);

struct ColourListText {
  std::string text;
  ColorValue colour = WhiteValue;
};
ColourListText ColourListItemText(const ColourListSource& source, int item);
std::string ColourEntryName(const ColorTable& table, int entry);
std::string PublicationColourName(int entry);

}  // namespace fv
