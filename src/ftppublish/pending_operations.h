// Files and folders on the server that are to be deleted or moved, gathered first and then worked through.
#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace fv::ftppublish {

class FtpSession;

struct PendingOperation {
  enum Kind { Delete = 1, Move = 2 };
  Kind kind = Delete;
  std::string sourceFolder;  // folders end with "/"
  std::string name;
  std::string targetFolder;  // of a move
  bool folder = false;
};

class PendingOperations {
 public:
  explicit PendingOperations(FtpSession& session) : session_(session) {}

  void queueDelete(std::string_view name, bool folder);  // in the session's current folder
  void queueMove(std::string_view name, std::string_view targetFolder);
  bool empty() const { return queue_.empty(); }

  // Adds all that is in the folders to be deleted. False when one can't be listed.
  bool expand();
  // False at the first failure and after Cancel; the session knows more.
  bool run();

 private:
  bool expandFolder(std::size_t index);
  bool isLink(const PendingOperation& item);
  bool targetsAreFree();
  bool removeItem(const PendingOperation& item);
  bool moveItem(const PendingOperation& item);

  FtpSession& session_;
  std::vector<PendingOperation> queue_;
  std::string linksIn_;  // the folder whose links are known
  std::set<std::string> links_;
};

}  // namespace fv::ftppublish
