#include "ftppublish/maintenance_window.h"

#include <memory>
#include <string>
#include <utility>

#include "ftppublish/error_dialog.h"
#include "ftppublish/ftp_session.h"
#include "ftppublish/pending_operations.h"
#include "ftppublish/remote_file_list.h"
#include "ftppublish/resource_library.h"
#include "platform/desktop/windows/menu.h"
#include "platform/files/clock.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

enum Item : int { List = 1020, Up = 1021, NewFolder = 1022, Delete = 1023, Folder = 1024, View = 1025 };

struct ViewCommand {
  int id;
  ItemView view;
  StringId text;
};
constexpr ViewCommand Views[] = {
    {32778, ItemView::LargeIcons, StringId::FtpLargeIcons},
    {32779, ItemView::SmallIcons, StringId::FtpSmallIcons},
    {32780, ItemView::List, StringId::FtpListView},
    {32781, ItemView::Details, StringId::FtpDetailsView},
};

class MaintainDialog : public DialogListener {
 public:
  MaintainDialog(FtpSession& session, std::string_view accountName) : session_(session), accountName_(accountName) {}

  bool opening(Dialog dialog) override;
  void command(Dialog dialog, int id, int notification) override;
  void closed(Dialog) override { list_.reset(); }

 private:
  void listFolder();
  bool goTo(std::string_view path);
  void goUp();
  void goToTypedFolder();
  void openItem(int number);
  void addFolder();
  void createFolder(const std::string& name);
  void rename(int number, const std::string& name);
  void deleteSelection();
  void moveSelection(int folder);
  void work(PendingOperations& operations, StringId failure);
  void chooseView();
  void fail(StringId summary, std::string_view detail = {});

  FtpSession& session_;
  std::string accountName_;
  Dialog dialog_;
  std::unique_ptr<RemoteFileList> list_;
};

bool MaintainDialog::opening(Dialog dialog) {
  dialog_ = dialog;
  dialog.setCaption(std::string(textOf(StringId::FtpMaintainTitle)) + " - " + accountName_);
  dialog.item(Folder).setName(textOf(StringId::FtpFolderField));
  dialog.item(Up).setIcon("go-parent-folder", textOf(StringId::FtpUpTip));
  dialog.item(NewFolder).setIcon("folder-new", textOf(StringId::FtpNewFolderTip));
  dialog.item(Delete).setIcon("edit-delete", textOf(StringId::FtpDeleteTip));
  dialog.item(View).setIcon("view-list-details", textOf(StringId::FtpViewTip));
  ListActions actions;
  actions.open = [this](int item) { openItem(item); };
  actions.rename = [this](int item, const std::string& name) { rename(item, name); };
  actions.createFolder = [this](const std::string& name) { createFolder(name); };
  actions.deleteSelection = [this] { deleteSelection(); };
  actions.moveSelection = [this](int folder) { moveSelection(folder); };
  list_ = std::make_unique<RemoteFileList>(dialog, List, std::move(actions));
  listFolder();
  list_->focus();
  return false;
}

void MaintainDialog::command(Dialog dialog, int id, int notification) {
  // Not in the middle of the click that took the focus away.
  if (id == Folder && notification == FocusLost) return dialog.post(DialogOk);
  if (notification != Clicked) return;
  switch (id) {
    case DialogOk:  // Enter
      return goToTypedFolder();
    case DialogCancel:
      return dialog.close(DialogCancel);
    case Up:
      return goUp();
    case NewFolder:
      return addFolder();
    case Delete:
      return deleteSelection();
    case View:
      return chooseView();
  }
}

void MaintainDialog::fail(StringId summary, std::string_view detail) {
  std::string text(textOf(summary));
  if (!detail.empty()) text.append(" ").append(detail);
  ShowError(textOf(StringId::FtpErrorInMaintenance), text, session_);
}

void MaintainDialog::listFolder() {
  std::optional<std::vector<FtpEntry>> entries;
  {
    const BusyScope busy;
    entries = session_.ListRemoteFolder();
  }
  if (!entries) fail(StringId::FtpChangingFolderFailed);
  std::vector<RemoteItem> items;
  for (FtpEntry& entry : entries ? *entries : std::vector<FtpEntry>()) {
    RemoteItem item;
    item.number = int(items.size()) + 1;
    item.size = entry.size;
    item.modified = entry.modified;
    item.folder = entry.folder;
    item.link = entry.link;
    item.type = entry.folder ? std::string(textOf(StringId::FtpFileFolder)) : typeOfFile(entry.name);
    item.name = std::move(entry.name);
    items.push_back(std::move(item));
  }
  list_->show(std::move(items));
  dialog_.item(Folder).setText(session_.currentRemoteFolder());
}

bool MaintainDialog::goTo(std::string_view path) {
  bool changed = false;
  {
    const BusyScope busy;
    changed = session_.ChangeRemoteFolder(path, FtpSession::IfMissing::Fail);
  }
  if (changed) {
    listFolder();
  } else {
    dialog_.item(Folder).setText(session_.currentRemoteFolder());
    fail(StringId::FtpChangingFolderFailed);
  }
  return changed;
}

void MaintainDialog::openItem(int number) {
  const RemoteItem* item = list_->find(number);
  if (item && item->folder) goTo(session_.currentRemoteFolder() + item->name + "/");
}

void MaintainDialog::goUp() {
  if (session_.FolderUp()) return listFolder();
  fail(StringId::FtpChangingFolderFailed);
}

void MaintainDialog::goToTypedFolder() {
  const std::string typed = dialog_.item(Folder).text();
  const bool changed = typed == session_.currentRemoteFolder() || goTo(typed);
  if (changed && dialog_.item(Folder).hasFocus()) list_->focus();
}

void MaintainDialog::addFolder() {
  RemoteItem folder;
  folder.number = list_->count() + 1;
  folder.name = textOf(StringId::FtpNewFolder);
  folder.type = textOf(StringId::FtpFileFolder);
  folder.modified = clock().seconds();
  folder.folder = true;
  folder.exists = false;
  list_->addNewFolder(std::move(folder));
}

void MaintainDialog::createFolder(const std::string& name) {
  if (!session_.CreateRemotePath(name)) fail(StringId::FtpCreatingFolderFailed);
  listFolder();
}

void MaintainDialog::rename(int number, const std::string& name) {
  const RemoteItem* item = list_->find(number);
  if (!item) return;
  session_.lastCommand = filledText(StringId::FtpRenaming, {item->name, name});
  bool done = false;
  if (name.find_first_of("/\\") != name.npos) {
    session_.lastErrorText = textOf(StringId::FtpInvalidCharacters);
  } else if (list_->hasName(name)) {  // many a server would give up the other file
    session_.lastErrorText = filledText(StringId::AlreadyExists, {name});
  } else {
    done = session_.RenameRemote(item->name, name);
  }
  if (done) return listFolder();
  fail(StringId::FtpRenamingFailed, name);
}

void MaintainDialog::deleteSelection() {
  PendingOperations operations(session_);
  for (const RemoteItem* item : list_->selection()) operations.queueDelete(item->name, item->folder && !item->link);
  if (operations.empty()) return;
  if (showBox(StringId::FtpDeleteQuestion, BoxYesNo | BoxQuestion | BoxSecondDefault) != BoxAnswer::Yes) return;
  work(operations, StringId::FtpDeletingFailed);
}

void MaintainDialog::moveSelection(int folder) {
  const RemoteItem* target = list_->find(folder);
  if (!target || !target->folder) return;
  const std::string into = session_.currentRemoteFolder() + target->name;
  PendingOperations operations(session_);
  for (const RemoteItem* item : list_->selection()) operations.queueMove(item->name, into);
  if (operations.empty()) return;
  if (showBox(StringId::FtpMoveQuestion, BoxYesNo | BoxQuestion | BoxSecondDefault) != BoxAnswer::Yes) return;
  work(operations, StringId::FtpMovingFailed);
}

void MaintainDialog::work(PendingOperations& operations, StringId failure) {
  session_.SetProgressEnabled(true);
  const bool expanded = operations.expand();
  const bool done = expanded && operations.run();
  session_.SetProgressEnabled(false);
  if (!done) fail(expanded ? failure : StringId::FtpListFailed);
  listFolder();
}

void MaintainDialog::chooseView() {
  MenuItems items;
  for (const ViewCommand& each : Views)
    items.push_back({.text = std::string(textOf(each.text)), .id = each.id, .checked = each.view == list_->view()});
  const Rect button = dialog_.item(View).rect(), frame = dialog_.window().place();
  const int chosen = runPopupMenu(dialog_.window(), items, {frame.left + button.left, frame.top + button.bottom});
  for (const ViewCommand& each : Views)
    if (each.id == chosen) list_->setView(each.view);
}

}  // namespace

void RunMaintainDialog(FtpSession& session, std::string_view accountName) {
  MaintainDialog listener(session, accountName);
  const PointerForUser pointer;
  runDialog(activeWindow(), dialogOf(DialogId::FtpMaintenance), listener);
}

}  // namespace fv::ftppublish
