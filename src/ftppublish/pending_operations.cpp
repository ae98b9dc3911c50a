#include "ftppublish/pending_operations.h"

#include <algorithm>
#include <set>

#include "ftppublish/ftp_session.h"
#include "ftppublish/resource_library.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

constexpr std::size_t MostOperations = 1'000'000;  // a server may invent folders without end

}  // namespace

void PendingOperations::queueDelete(std::string_view name, bool folder) {
  queue_.push_back({PendingOperation::Delete, session_.currentRemoteFolder(), std::string(name), "", folder});
}

void PendingOperations::queueMove(std::string_view name, std::string_view targetFolder) {
  queue_.push_back({PendingOperation::Move, session_.currentRemoteFolder(), std::string(name),
                    wholeRemotePath(session_.currentRemoteFolder(), targetFolder), false});
}

bool PendingOperations::expand() {
  session_.ShowProgress(true);
  session_.totalCount = 1;
  session_.doneCount = 0;
  const std::string folder = session_.currentRemoteFolder();
  bool listed = true;
  for (std::size_t i = 0; listed && i < queue_.size() && !session_.PumpMessages(); ++i) {
    session_.Status(StringId::FtpBuildingList);
    if (queue_[i].kind == PendingOperation::Delete && queue_[i].folder) listed = expandFolder(i);
  }
  const std::string command = session_.lastCommand, reason = session_.lastErrorText;
  const bool back = session_.ChangeRemoteFolder(folder, FtpSession::IfMissing::Fail);
  if (!listed) {
    session_.lastCommand = command;
    session_.lastErrorText = reason;
  }
  return listed && back;
}

bool PendingOperations::isLink(const PendingOperation& item) {
  if (item.sourceFolder != linksIn_ && session_.ChangeRemoteFolder(item.sourceFolder, FtpSession::IfMissing::Fail)) {
    linksIn_ = item.sourceFolder;
    links_ = session_.RemoteLinks();
  }
  return item.sourceFolder == linksIn_ && links_.contains(item.name);
}

// What a listing calls a folder may be a link to one, whose files must stay. As a file a link can be deleted and a
// folder can't; a link that must not be deleted is refused again when its turn comes.
bool PendingOperations::expandFolder(std::size_t index) {
  const std::string path = queue_[index].sourceFolder + queue_[index].name;
  if (session_.RemoveRemoteFile(path)) {
    queue_[index].name.clear();
    return true;
  }
  if (isLink(queue_[index])) {
    queue_[index].folder = false;
    return true;
  }
  if (!session_.ChangeRemoteFolder(path, FtpSession::IfMissing::Fail)) return false;
  const auto entries = session_.ListRemoteFolder();
  if (!entries || queue_.size() + entries->size() > MostOperations) return false;
  for (const FtpEntry& entry : *entries) queueDelete(entry.name, entry.folder && !entry.link);
  return true;
}

bool PendingOperations::run() {
  session_.ShowProgress(true);
  std::erase_if(queue_, [](const PendingOperation& item) { return item.name.empty(); });
  session_.totalCount = int(queue_.size());
  session_.doneCount = 0;
  bool done = targetsAreFree();
  for (auto item = queue_.begin(); done && item != queue_.end(); ++item) {
    if (item->kind == PendingOperation::Delete && item->folder) continue;
    done = !session_.PumpMessages() && (item->kind == PendingOperation::Move ? moveItem(*item) : removeItem(*item));
  }
  // Folders come after all that is in them.
  for (auto item = queue_.rbegin(); done && item != queue_.rend(); ++item)
    if (item->kind == PendingOperation::Delete && item->folder) done = !session_.PumpMessages() && removeItem(*item);
  session_.ShowProgress(false);
  return done;
}

// Most servers would put the moved file in the place of one that has its name.
bool PendingOperations::targetsAreFree() {
  const auto isMove = [](const PendingOperation& item) { return item.kind == PendingOperation::Move; };
  const auto first = std::ranges::find_if(queue_, isMove);
  if (first == queue_.end()) return true;
  const std::string folder = session_.currentRemoteFolder();
  if (!session_.ChangeRemoteFolder(first->targetFolder, FtpSession::IfMissing::Fail)) return false;
  const auto there = session_.ListRemoteFolder();
  if (!session_.ChangeRemoteFolder(folder, FtpSession::IfMissing::Fail) || !there) return false;
  std::set<std::string_view> names;
  for (const FtpEntry& entry : *there) names.insert(entry.name);
  const auto taken = std::ranges::find_if(
      queue_, [&](const PendingOperation& item) { return isMove(item) && names.contains(item.name); });
  if (taken == queue_.end()) return true;
  const std::string target = taken->targetFolder + taken->name;
  session_.lastCommand = filledText(StringId::FtpMovingFrom, {taken->sourceFolder + taken->name, target});
  session_.lastErrorText = filledText(StringId::AlreadyExists, {target});
  return false;
}

bool PendingOperations::moveItem(const PendingOperation& item) {
  const std::string from = item.sourceFolder + item.name, to = item.targetFolder + item.name;
  session_.Status(StringId::FtpMoving, to);
  session_.lastCommand = filledText(StringId::FtpMovingFrom, {from, to});
  if (!session_.RenameRemote(from, to)) return false;
  ++session_.doneCount;
  session_.Status(StringId::FtpMoving, to);
  return true;
}

bool PendingOperations::removeItem(const PendingOperation& item) {
  const std::string path = item.sourceFolder + item.name;
  session_.Status(StringId::FtpDeleting, path);
  session_.lastCommand = filledText(item.folder ? StringId::FtpDeletingFolder : StringId::FtpDeletingFile, {item.name});
  if (!(item.folder ? session_.RemoveRemoteFolder(path) : session_.RemoveRemoteFile(path))) return false;
  ++session_.doneCount;
  session_.Status(StringId::FtpDeleting, path);
  return true;
}

}  // namespace fv::ftppublish
