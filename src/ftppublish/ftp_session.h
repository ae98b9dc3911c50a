// The work with one site: its connection, the current folder on the server, what went wrong last, and how far it is.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "ftppublish/progress_window.h"
#include "ftppublish/site_accounts.h"
#include "platform/files/ftp_client.h"

namespace fv {
enum class StringId : int;
}

namespace fv::ftppublish {

class FtpSession {
 public:
  // The account learns whether the server is encrypted, and the certificate that the user accepts.
  FtpSession(FtpAccount& account, std::string proxy, bool progressWindows);
  ~FtpSession();
  FtpSession(const FtpSession&) = delete;
  FtpSession& operator=(const FtpSession&) = delete;

  bool Connect();
  void Disconnect();

  // The folder ends with "/". A path that doesn't begin at the root begins there.
  const std::string& currentRemoteFolder() const { return folder_; }
  enum class IfMissing { Fail, Create };
  bool ChangeRemoteFolder(std::string_view path, IfMissing ifMissing);
  bool CreateRemotePath(std::string_view path);  // level by level
  bool FolderUp();
  std::optional<std::vector<FtpEntry>> ListRemoteFolder();
  std::set<std::string> RemoteLinks();  // to folders, where the list doesn't tell them from folders

  bool RenameRemote(std::string_view from, std::string_view to);
  bool RemoveRemoteFile(std::string_view name);
  bool RemoveRemoteFolder(std::string_view name);
  bool PutFile(const std::string& file, std::string_view name);

  // What the session was doing, and why it failed.
  std::string lastCommand, lastErrorText;
  int lastErrorCode = 0;
  void RecordLastError();

  // Work that is over within a second shows no window.
  std::string progressTitle;
  void SetProgressEnabled(bool on);
  void ShowProgress(bool on);
  void Status(StringId text, std::string_view detail = {});
  int totalCount = 0, doneCount = 0;
  void UpdateProgressBar();
  // Handles the events that wait. True when the user has cancelled.
  bool PumpMessages();

 private:
  struct Step;
  bool waitForServer();
  void openWindowInTime();
  void closeWindow();

  FtpAccount& account_;
  std::string proxy_;
  FtpClient client_;
  bool connected_ = false;
  std::string folder_;

  bool progressEnabled_;
  bool progressShown_ = false;  // the work wants a window, which opens when it takes long
  int steps_ = 0;               // remote steps that go on
  std::int64_t begun_ = 0;      // of the work, else of the step
  std::string status_, detail_;
  std::unique_ptr<CopyProgressDialog> window_;
};

// "~/" has no folder above it; "." and ".." are followed without asking the server.
std::string wholeRemotePath(std::string_view folder, std::string_view path);

}  // namespace fv::ftppublish
