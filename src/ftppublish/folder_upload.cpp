#include "ftppublish/folder_upload.h"

#include <filesystem>
#include <set>

#include "ftppublish/ftp_session.h"
#include "ftppublish/resource_library.h"
#include "platform/files/folders.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

// Links may lead to a folder a second time, or back into one that is being walked.
class EnteredFolders {
 public:
  bool enter(const std::string& folder) {
    std::error_code failure;
    return entered_.insert(std::filesystem::canonical(folder, failure).string()).second && !failure;
  }

 private:
  std::set<std::string> entered_;
};

int countFiles(const std::string& folder, EnteredFolders& entered) {
  if (!entered.enter(folder)) return 0;
  int count = 0;
  for (const FileInfo& file : listFolder(folder))
    count += file.folder ? countFiles(folder + "/" + file.name, entered) : 1;
  return count;
}

// The first thing in a folder, or the folder itself, that nobody may look at: a listing leaves it out. Empty: none.
std::string unreadableIn(const std::string& folder) {
  std::error_code failure;
  for (std::filesystem::directory_iterator at(folder, failure), end; !failure && at != end; at.increment(failure))
    if (!fileInfo(at->path())) return at->path();
  return failure ? folder : "";
}

bool refuse(FtpSession& session, const std::string& path, StringId reason) {
  session.lastCommand = std::string(textOf(StringId::FtpCopying)) + " " + path;
  session.lastErrorText = textOf(reason);
  return false;
}

bool UploadFile(FtpSession& session, const std::string& folder, const std::string& remote, const std::string& name) {
  session.Status(StringId::FtpCopying, name);
  if (!session.ChangeRemoteFolder(remote, FtpSession::IfMissing::Create)) return false;
  session.lastCommand = filledText(StringId::FtpUploadingFile, {name, remote});
  if (!session.PutFile(folder + "/" + name, name)) return false;
  ++session.doneCount;
  session.Status(StringId::FtpCopying, name);
  return true;
}

bool sendFolder(FtpSession& session, const std::string& folder, const std::string& remote, EnteredFolders& entered) {
  if (!entered.enter(folder)) return true;
  if (!session.ChangeRemoteFolder(remote, FtpSession::IfMissing::Create)) return false;
  if (const std::string lost = unreadableIn(folder); !lost.empty())
    return refuse(session, lost, StringId::ErrorReadingFile);
  for (const FileInfo& file : listFolder(folder)) {
    if (session.PumpMessages()) return false;
    const bool sent = file.folder ? sendFolder(session, folder + "/" + file.name, remote + file.name + "/", entered)
                                  : UploadFile(session, folder, remote, file.name);
    if (!sent) return false;
  }
  return !session.PumpMessages();
}

}  // namespace

int CountLocalFiles(const std::string& folder) {
  EnteredFolders entered;
  return countFiles(folder, entered);
}

bool UploadFolder(FtpSession& session, const std::string& folder) {
  if (!folderExists(folder)) return refuse(session, folder, StringId::FtpNoLocalFolder);
  session.ShowProgress(true);
  session.totalCount = CountLocalFiles(folder);
  session.doneCount = 0;
  EnteredFolders entered;
  const std::string remote = session.currentRemoteFolder();  // as it is now
  const bool sent = sendFolder(session, folder, remote, entered);
  session.UpdateProgressBar();
  session.ShowProgress(false);
  return sent;
}

}  // namespace fv::ftppublish
