// The usual half of a dialog that defines a color: fields for red, green and blue and for hue, saturation and light, a
// grid of common colors, a field of all, and a sample. They follow each other. The dialog's listener hands on its
// events and adds what else the dialog has.
#pragma once

#include "platform/desktop/dialogs/dialog.h"

namespace fv {

// Hue runs from 0 to 239, the other two from 0 to 240.
struct HueColor {
  int hue = 0;
  int saturation = 0;
  int light = 0;
  friend bool operator==(const HueColor&, const HueColor&) = default;
};
HueColor hueColor(Color color);
Color colorOf(const HueColor& color);

class ColorChooser {
 public:
  // The controls that it looks after; those that a dialog hasn't got are left out.
  enum Item : int {
    Hue = 703,
    Saturation = 704,
    Light = 705,
    Red = 706,
    Green = 707,
    Blue = 708,
    Sample = 709,
    AllColors = 710,  // with a strip for the light at its right
    CommonColors = 720,
  };

  Color color() const { return color_; }
  // In a dialog that is open its fields report their change as if the user had typed.
  void setColor(Color color);

  void opening(Dialog dialog);
  void command(Dialog dialog, int id, int notification);
  void paint(Dialog dialog, int id, Surface& surface) const;
  bool mouse(Dialog dialog, const MouseEvent& event);

 private:
  void show(Color color, const HueColor& hue, bool typedParts, bool typedHue);
  bool pickAt(int id, Point place, const Rect& area);

  Dialog dialog_;
  Color color_ = Black;
  HueColor hue_;  // kept apart: grey has a hue here, and black a saturation
  int dragged_ = 0;
  bool busy_ = false;
};

}  // namespace fv
