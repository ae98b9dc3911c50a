// Pictures to choose from, in areas of a dialog that follow one another, with the scroll bar behind them if there is one.
#pragma once

#include <functional>
#include <string>

#include "platform/desktop/dialogs/dialog.h"
#include "platform/graphics/image.h"

namespace fv {

struct CellPictures {
  int count = 0;
  std::function<Image(int picture, Size size)> make;  // when it comes into sight, one between two events
  std::function<std::string(int picture)> name;
};

class PictureCells {
 public:
  struct Place {
    int firstArea = 0, cells = 0, columns = 0, scrollBar = 0;
  };
  PictureCells(const Dialog& dialog, const Place& place, std::function<void(int picture)> chosen);  // by a double click
  void show(CellPictures pictures, int selected = 0);
  int selected() const;
  void scrollTo(int row);
};

}  // namespace fv
