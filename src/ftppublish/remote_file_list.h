// The list of the maintenance window. It asks for what the user wants done; what it shows changes when the folder is
// listed anew.
#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "ftppublish/item_layout.h"
#include "ftppublish/remote_items.h"
#include "platform/desktop/dialogs/dialog.h"
#include "platform/desktop/dialogs/hosted_controls.h"

namespace fv::ftppublish {

// Items go by their numbers.
struct ListActions {
  std::function<void(int item)> open;
  std::function<void(int item, std::string name)> rename;
  std::function<void(std::string name)> createFolder;
  std::function<void()> deleteSelection;
  std::function<void(int folder)> moveSelection;
};

class RemoteFileList : private HostedListener {
 public:
  // In an area of a dialog.
  RemoteFileList(const Dialog& dialog, int area, ListActions actions);
  ~RemoteFileList() override;
  RemoteFileList(const RemoteFileList&) = delete;
  RemoteFileList& operator=(const RemoteFileList&) = delete;

  void show(std::vector<RemoteItem> items);  // in place of those before
  void addNewFolder(RemoteItem folder);      // its name is typed at once
  int count() const { return int(items_.size()); }
  const RemoteItem* find(int number) const;
  bool hasName(std::string_view name) const;
  std::vector<const RemoteItem*> selection() const;

  ItemView view() const { return layout_.view; }
  void setView(ItemView view);
  void focus() const { canvas_.focus(); }

 private:
  // Its picture.
  void paint(const PaintRequest& request);
  void paintHeader(Surface& surface) const;
  void paintItem(Surface& surface, int index) const;
  void paintDragged(Surface& surface) const;

  // Mouse and keys.
  void mouse(const MouseEvent& event);
  void press(const MouseEvent& event);
  void pressHeader(Point at);
  void moveWhileHeld(const MouseEvent& event);
  void release(const MouseEvent& event);
  void drop(int target);
  void endDrag();
  bool key(const KeyEvent& event);
  bool character(const CharacterEvent& event);
  void openMenu(Point at);

  void select(int index, const Modifiers& modifiers);
  void openCurrent();
  void beginRename(int index);
  void endRename(bool accepted);
  void command(Control control, int notification) override;
  bool key(Control control, const KeyEvent& event) override;
  void later(std::function<void()> work);

  void arrange();  // after a change of size, view or items
  void tellReaders();
  void scrollTo(int index);
  void scrollBy(int pixels);
  Point inContent(Point p) const;
  Rect onCanvas(const Rect& place) const;
  int indexOf(int number) const;

  Dialog dialog_;
  Canvas canvas_;
  ListActions actions_;
  std::vector<RemoteItem> items_;
  ItemOrder order_;
  ItemLayout layout_;
  Point scroll_;

  std::set<int> selected_;  // by number
  int current_ = 0;         // places in the list
  int anchor_ = 0;

  enum class Drag { None, Begun, Items, ColumnEnd } drag_ = Drag::None;
  Point pressedAt_, pointer_;
  int column_ = 0;  // whose end is dragged

  Control editor_;
  int edited_ = 0;       // number of the item whose name is typed
  std::string offered_;  // its name as the editor shows it: not all that servers have can be shown
  std::string typed_;    // letters in quick succession look for a name
  std::int64_t typedAt_ = 0;
  std::shared_ptr<int> alive_ = std::make_shared<int>();
};

}  // namespace fv::ftppublish
