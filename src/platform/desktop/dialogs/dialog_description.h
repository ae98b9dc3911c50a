// What a dialog is made of, read from the few lines of text that describe it: rows, columns, groups and buttons.
// Nothing in it is a place or a size in pixels.
//
//   dialog 1202 PageSetup "Page Setup"
//     group "Dimensions"
//       column
//         label "Width", edit 37 number, label 106 soft
//     buttons
//       button 1 "OK" default
//
// A line is a row of controls, a word that opens a block, or both; what belongs to a block stands two further in.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop/dialogs/control.h"

namespace fv {

// A hint panel has these numbers in every dialog.
inline constexpr int HintPanelItem = 400;
inline constexpr int HintTextItem = 401;
inline constexpr int HintHeadingItem = 402;
// The Help button, and F1.
inline constexpr int HelpItem = 1038;

struct ControlDescription {
  ControlKind kind = ControlKind::None;
  int id = 0;  // 0: the program never asks for it
  std::string text;

  bool hidden = false;
  bool disabled = false;
  bool checked = false;

  // Buttons.
  bool isDefault = false;
  bool atStart = false;  // stands left in the button row

  // Edits, and the fields of combos.
  bool number = false;  // as wide as a number
  bool readOnly = false;
  bool password = false;
  bool spin = false;  // with arrows; their number is that of the edit plus 100
  int maxLength = 0;  // 0: no limit

  // Lists and combos.
  bool editable = false;  // a combo with a field to type in
  bool sorted = false;
  bool several = false;
  bool ticks = false;
  bool ownerDrawn = false;
  std::vector<int> columns;  // tab stops, in average characters

  // Radio buttons: begins a set of its own.
  bool newSet = false;

  // Words.
  bool heading = false;
  bool bold = false;
  bool soft = false;
  int labelOf = 0;  // a click counts as one on this control

  bool vertical = false;      // scroll bars and sliders
  bool bare = false;          // an area without an edge
  std::string picture;        // name of a drawing that comes with the program
  bool pictureDrags = false;  // that of a field in a bar, to change its value
  int width = 0;              // in average characters; 0: the usual width of the kind
  int lines = 0;              // height; an edit of more than one line takes the return key
  bool stretch = false;       // takes the room that is left
};

enum class PartKind : std::uint8_t {
  Control,
  Row,       // side by side on one line; a label in front goes into the column of the labels
  FieldRow,  // the same, beginning below the fields
  Column,    // neighbours of this kind stand side by side
  Group,     // a heading with what belongs to it
  Panel,     // a tinted field with its own margins
  Buttons,   // the last line of a dialog
};

// The parts of a part stand in the order of the tab key.
struct DialogPart {
  PartKind kind = PartKind::Control;
  ControlDescription control;  // of a control; of a group or panel its number, heading and state
  std::vector<DialogPart> parts;
};

enum class DialogKind : std::uint8_t { Dialog, Page, WizardPage, Part };

struct DialogDescription {
  DialogKind kind = DialogKind::Dialog;
  int id = 0;
  std::string name;
  std::string caption;
  std::string picture;     // of a wizard page
  bool resizable = false;  // by its frame; what stretches takes the room
  std::vector<DialogPart> parts;
};

// False, with a sentence that names the line, when the text can't be understood.
bool readDialogDescription(std::string_view text, DialogDescription& description, std::string& error);

}  // namespace fv
