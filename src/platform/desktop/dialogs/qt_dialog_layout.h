// Places the controls of a dialog by what stands beside and below what. Labels of a column are as wide as the longest,
// fields share both edges, and columns above each other line up.
#pragma once

#include <QRect>
#include <map>
#include <vector>

#include "platform/desktop/dialogs/dialog_description.h"

class QPushButton;

namespace fv {

// The buttons at the end of a window, in the order that the desktop is used to.
void placeButtonRow(std::vector<QPushButton*> buttons, const QRect& area);
// A property of buttons in a dialog that gave Enter another meaning: which of them it began with.
inline constexpr const char* StandsAsDefault = "standsAsDefault";

struct LayoutNode {
  PartKind kind = PartKind::Control;
  ControlState* control = nullptr;  // the control; the heading of a group; the field behind a panel
  std::vector<LayoutNode> parts;

  bool isVisible() const;
};

class DialogLayout {
 public:
  DialogLayout() = default;
  explicit DialogLayout(LayoutNode root) : root_(std::move(root)) {}

  // Choices stand closer together on the pages of a wizard.
  void setTight(bool tight) { tight_ = tight; }

  // What the controls need now: the width between these two, and the height for it.
  QSize size(int least, int most);
  // What is left goes to the parts that stretch; without any, panels and buttons keep to the lower edge.
  void place(const QRect& area);

 private:
  // Columns at the same place in their runs share their measures.
  using Key = std::vector<int>;
  struct Shared {
    int label = 0;
    int field = 0;
    int width = 0;
  };
  struct Frame {
    Key label;
    Key field;
    bool buttons = false;  // below each other, equally wide
  };
  using Columns = std::vector<LayoutNode*>;

  static Frame columnFrame(const Columns& columns, std::size_t index, const Frame& outer);
  void learn(LayoutNode& node, const Frame& frame);
  int naturalWidth(LayoutNode& node, const Frame& frame);
  int buttonsWidth(const LayoutNode& buttons) const;
  int rowWidth(const LayoutNode& row, const Frame& frame);
  int placeParts(LayoutNode& node, const Frame& frame, QRect area, int extra, const std::vector<int>& leastRows,
                 bool place);
  int placeRow(LayoutNode& row, const Frame& frame, const QRect& area, int least, int extra, bool place);
  int placeColumns(const Columns& columns, const Frame& frame, const QRect& area, int extra, bool place);
  int placeButtons(LayoutNode& row, const QRect& area, bool place);
  std::vector<int> rowHeights(LayoutNode& column, const Frame& frame, int width);

  int widthOf(const ControlState& control) const;
  int heightOf(const ControlState& control, int width) const;

  LayoutNode root_;
  std::map<Key, Shared> shared_;
  bool tight_ = false;
};

}  // namespace fv
