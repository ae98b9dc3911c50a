// One control of a dialog, or one that stands on a canvas. The handle is light and stays safe when the control is gone:
// a control that isn't there reads as empty, unchecked and 0, and takes nothing.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "platform/graphics/surface.h"

namespace fv {

enum class ControlKind : std::uint8_t {
  None,
  Label,
  Text,  // words that the program reads and never shows where they stand
  Edit,
  Check,
  Radio,
  Button,
  Combo,
  List,
  Group,
  Panel,  // a tinted field behind other controls
  Spin,   // two arrows beside an edit or combo
  Picture,
  Scroll,
  Area,  // painted by the program
  Slider,
  Tabs,
  Pane,  // one line of text in a sunken field, as on the status line
  Progress,
};

// What a control tells, beside its number. The values from -200 down reach the pages of a sheet.
enum Notification : int {
  Clicked = 0,
  Chosen = 1,  // an entry of a list, combo or tab control; also a command that comes from a shortcut
  DoubleClicked = 2,
  ListOpened = 7,
  ListClosed = 8,
  ListCancelled = 10,
  Focused = 256,
  FocusLost = 512,
  Changed = 768,  // the text of an edit or of a combo's field
  PageShown = -200,
  PageLeft = -201,
  PageApply = -202,
  PageReset = -203,
  PageHelp = -205,
  PageBack = -206,
  PageNext = -207,
  PageFinish = -208,
};

// Where the program paints an entry of an owner-drawn list or combo.
struct EntryPaint {
  int index = -1;  // -1: the field of a combo without a choice
  Rect rect;
  bool selected = false;
  bool enabled = true;
  bool inField = false;  // the closed combo, not its list
  Color text;            // color of the letters in this state; the background is there already
};

struct ControlState;  // what stands behind the handle

class Control {
 public:
  Control() = default;
  explicit Control(std::weak_ptr<ControlState> state) : state_(std::move(state)) {}

  explicit operator bool() const { return !state_.expired(); }
  friend bool operator==(const Control& a, const Control& b) { return a.state_.lock() == b.state_.lock(); }

  int id() const;  // 16 bits without a sign; 0 when there is no control
  void setId(int id) const;
  ControlKind kind() const;
  bool ownerDrawn() const;

  // Setting the text of a single-line edit reports Changed at once; no other change by the program reports anything.
  std::string text() const;
  void setText(std::string_view text) const;

  bool isEnabled() const;
  void enable(bool enabled) const;
  // As the program asked, also while the dialog itself is not on the screen. What is hidden takes no room.
  bool isVisible() const;
  void show(bool visible) const;

  bool hasFocus() const;
  void focus() const;
  Rect rect() const;  // in pixels of its dialog or canvas
  void repaint() const;
  void setName(std::string_view name, std::string_view description = {}) const;  // for screen readers, without a label
  void setFont(const Font& font) const;                                          // a size of 0 keeps the interface size
  void setImage(const Image& image) const;                                       // of a picture or a button
  // A drawing of icons.h on a button, and what it is called: in its tip and for screen readers.
  void setIcon(std::string_view icon, std::string_view name) const;

  // Check boxes and radio buttons: 0 off, 1 on, 2 neither.
  int checked() const;
  void check(int state) const;

  // The field of an edit or combo.
  void selectText(int from = 0, int to = -1) const;  // -1: up to the end
  std::pair<int, int> textSelection() const;
  void replaceSelection(std::string_view text) const;
  void limitText(int characters) const;
  void markWrong() const;  // the border says so until the next key

  // Entries of lists, combos and tab controls. Searches pay no regard to case; -1 is "none".
  int count() const;
  int add(std::string_view text, std::int64_t data = 0) const;  // where it went: a sorted list finds the place itself
  void insert(int index, std::string_view text, std::int64_t data = 0) const;
  void remove(int index) const;
  void clear() const;
  std::string entry(int index) const;
  std::int64_t data(int index) const;
  void setData(int index, std::int64_t data) const;
  int find(std::string_view text) const;  // the whole text
  int findPrefix(std::string_view text, int after = -1) const;
  int selected() const;
  void select(int index) const;

  // Lists: several choices, which are the ticks where a list has them; the entry with the focus ring; the first on
  // show.
  bool isSelected(int index) const;
  void setSelected(int index, bool selected) const;  // index -1: all
  int current() const;
  int top() const;
  void setTop(int index) const;

  // Owner-drawn lists and combos.
  void setEntryPainter(std::function<void(Surface&, const EntryPaint&)> paint) const;
  // Which entry of a combo's open list the pointer or the keys have reached, before it is chosen; -1: it has closed.
  void watchEntries(std::function<void(int index)> watch) const;

  // Fields with arrows: what the text becomes when the dialog leaves a step to them. Without it the number counts.
  using Stepper = std::function<std::string(std::string_view text, int steps)>;
  void setStepper(Stepper stepper) const;

  // Scroll bars, sliders and progress.
  void setRange(int from, int to, int page = 1) const;
  int position() const;
  void setPosition(int position) const;

 private:
  friend struct ControlState;
  std::weak_ptr<ControlState> state_;
};

}  // namespace fv
