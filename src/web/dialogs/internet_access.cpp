#include "web/dialogs/internet_access.h"

#include <algorithm>
#include <array>

#include "platform/desktop/windows/event_loop.h"
#include "shared/message_boxes.h"
#include "shared/progress_meter.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {
struct InternetAccess {
  bool imitated = false;
};
}  // namespace

void imitateInternet(bool on) { session().part<InternetAccess>().imitated = on; }
bool hasInternetAccess() { return session().part<InternetAccess>().imitated; }

static void pause(int milliseconds) {
  handleEventsUntil([] { return false; }, milliseconds);
}

static void pause(int milliseconds, StringId status) {
  const ProgressScope progress(status);
  pause(milliseconds);
}

int OpenInternetSession() {
  pause(1000, StringId::InitialisingInternetSystem);
  return hasInternetAccess() ? NoInternetError : UnableToComplete;
}

int ConnectInternetServer(const std::string& folder) {
  pause(3000, StringId::ConnectingServer);
  return folderExists(folder) ? NoInternetError : NameNotResolved;
}

int CloseInternetConnection() {
  pause(1000, StringId::DisconnectingServer);
  return NoInternetError;
}

int CloseInternetSession() {
  pause(1000, StringId::ClosingInternetSystem);
  return NoInternetError;
}

std::vector<FileInfo> FindInternetFiles(const std::string& pattern) { return findFiles(pattern); }

bool GetInternetFile(const std::string& remote, const std::string& local) {
  static constexpr std::uint64_t SmallFile = 10000;
  File from, to;
  if (openFile(remote, FileAccess::Read, from) != FileError::None) return false;
  if (createFile(local, to) != FileError::None) return false;
  const std::uint64_t size = std::max<std::uint64_t>(1, stampOfOpenFile(from).size);
  const ProgressScope progress(StringId::GettingFileInternet, 100);
  std::array<std::uint8_t, 1024> block;
  for (std::uint64_t total = 0;; SetProgress(int(std::min<std::uint64_t>(100, total * 100 / size)))) {
    std::size_t count = 0;
    if (readFile(from, block, count) != FileError::None) return false;
    pause(size < SmallFile ? 500 : 100);
    if (count == 0) return true;
    if (writeFile(to, Bytes(block).first(count)) != FileError::None) return false;
    total += count;
  }
}

std::string FormatInternetError(int error) {
  static constexpr std::pair<int, StringId> Texts[] = {{InternetTimeout, StringId::OperationTimedOut},
                                                       {NameNotResolved, StringId::ServerNameCouldNot},
                                                       {CannotConnect, StringId::AttemptConnectServerFailed},
                                                       {UnableToComplete, StringId::UnableCompleteOperation}};
  const auto known = std::ranges::find(Texts, error, [](const auto& row) { return row.first; });
  const std::string reason =
      known == std::end(Texts) ? formatText(StringId::ErrorCode, {error}) : std::string(LoadStringRes(known->second));
  return reason + std::string(LoadStringRes(StringId::InternetConnectionSettingsMay));
}

void ShowInternetError(StringId message, int error) {
  ShowMessageBox(std::string(LoadStringRes(message)) + FormatInternetError(error), BoxOk | BoxWarning);
}

}  // namespace fv
