// Pictures to choose from, in areas of a dialog that follow one another. A scroll bar or two buttons lead to the
// others.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/desktop/dialogs/dialog.h"
#include "platform/graphics/image.h"

namespace fv {

struct CellPictures {
  int count = 0;
  // At most as large as the size, in pixels of the screen. Asked when it comes into sight, one between two events.
  std::function<Image(int picture, Size size)> make;
  std::function<std::string(int picture)> name;
  bool showsNames = false;  // below the pictures; else only screen readers have them
};

class PictureCells {
 public:
  struct Place {
    int firstArea = 0, cells = 0, columns = 0;
    int scrollBar = 0;             // its dialog hands on what it tells
    int previous = 0, behind = 0;  // buttons that turn to other pictures
  };
  PictureCells(const Dialog& dialog, const Place& place, std::function<void(int picture)> chosen);  // by a double click
  void show(CellPictures pictures, int selected = 0);
  void makeAgain();  // all that is in sight; the present ones stay until then
  int selected() const;
  void scrollTo(int row);
  void turn(int times);  // by as many pictures as there are cells

 private:
  struct State;
  std::shared_ptr<State> state_;
};

}  // namespace fv
