// Colors, measures and type of the interface. Whoever paints names a role or a use; what that looks like follows the
// desktop, light or dark, while the program runs.
#pragma once

#include <array>
#include <functional>
#include <string>

#include "platform/graphics/surface.h"
#include "platform/graphics/types.h"

namespace fv {

enum class Role {
  Surface,  // bars, dialogs, status line
  Panel,    // menus, small panels over the page
  Field,    // edit fields, lists, story text
  Ruler,
  Pasteboard,  // around the page
  Line,        // separators, edges of parts
  Edge,        // borders of fields, buttons and boxes in dialogs
  EdgeSoft,    // borders of fields in bars, floating bars
  Text,        // text and icons
  TextSoft,    // units, hints, second lines, arrows
  TextOff,     // disabled
  Accent,      // default button, ticks, focus ring, progress
  OnAccent,
  Tint,        // behind what is on
  TintStrong,  // the same under the pointer
  OnTint,
  Hover,         // under the pointer
  Press,         // held down
  SelectedText,  // behind it
  OnSelectedText,
  Good,
  Warning,
  Error,
  Tip,
  OnTip,
  Count,
};

enum class TypeUse {
  Base,  // menus, fields, labels, lists
  PushButton,
  DefaultButton,
  Heading,      // of groups and hints
  Question,     // of a message box
  PageHeading,  // of a wizard page
  Small,        // status line, captions, style names
  RulerNumber,
};

// Device-independent pixels, at an interface font of 13.
struct Measures {
  int unit = 4;  // gap inside a thing; every other one is made of it
  // bars
  int button = 32;
  int largeButton = 40;
  int buttonFace = 30;  // what is tinted behind the icon of a standard button
  int icon = 24;        // the box that an icon stands in
  int separator = 9;    // between groups of buttons; a line of 1 x 20 in its middle
  int separatorLine = 20;
  int barField = 30;  // 1 free above and below
  int barFieldGap = 6;
  int floatingMargin = 4;
  int caption = 28;  // of a floating bar
  int dockGapAlong = 8;
  int dockGapAcross = 4;
  int largeDockGapAlong = 10;
  int largeDockGapAcross = 6;
  int swatchWidth = 24;
  int swatchHeight = 14;
  int swatchStep = 18;
  int frameButton = 20;  // height of the buttons below a frame; the first is wideFrameButton wide
  int wideFrameButton = 48;
  int groupLabel = 18;
  int progress = 8;
  // main window
  int menuBar = 28;
  int bar = 40;  // height of a docked bar, width of the tool box and the color bar
  int ruler = 18;
  int scrollBar = 12;
  int statusLine = 28;
  // dialogs
  int row = 30;
  int rowGap = 8;
  int labelGap = 12;  // label to field, field to unit
  int groupGap = 20;
  int headingGap = 8;
  int columnGap = 40;
  int dialogSide = 24;
  int dialogTop = 12;
  int dialogBottom = 20;
  int pushButton = 88;  // least width
  int numberField = 104;
  int listField = 172;
  int textField = 240;
  int dialogWidthLeast = 360;
  int dialogWidthMost = 720;
  int dialogHeightMost = 640;
  // corners and lines
  int swatchRadius = 3;
  int fieldRadius = 4;
  int buttonRadius = 5;
  int panelRadius = 6;
  int floatingRadius = 8;
  int focusRing = 2;

  // For another size of the interface font: rows, bars and the room for text grow with it, lines and corners stay.
  Measures scaled(double factor) const;
  friend bool operator==(const Measures&, const Measures&) = default;
};

struct Theme {
  bool dark = false;
  bool highContrast = false;
  bool reducedMotion = false;
  std::array<Color, std::size_t(Role::Count)> colors{};
  Measures measures;
  std::string fontFamily = "Inter";
  double fontSize = 13;

  Color operator[](Role role) const { return colors[std::size_t(role)]; }
  Color& operator[](Role role) { return colors[std::size_t(role)]; }
  Font font(TypeUse use) const;
  friend bool operator==(const Theme&, const Theme&) = default;
};

Theme lightTheme();
Theme darkTheme();

// The one that holds now.
const Theme& theme();

// Holds this theme against the desktop until releaseTheme(): for tests and pictures.
void holdTheme(const Theme& theme);
void releaseTheme();

// Calls back after each change, until the watch is destroyed. All controls and canvases repaint by themselves.
class ThemeWatch {
 public:
  explicit ThemeWatch(std::function<void()> changed);
  ~ThemeWatch();
  ThemeWatch(const ThemeWatch&) = delete;
  ThemeWatch& operator=(const ThemeWatch&) = delete;

 private:
  std::function<void()> changed_;
  friend void tellThemeWatches();
};

}  // namespace fv
