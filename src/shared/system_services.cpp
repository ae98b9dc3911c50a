#include "shared/system_services.h"

#include <algorithm>
#include <charconv>

#include "platform/desktop/desktop.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/window.h"
#include "platform/files/file_removal.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/program_state.h"
#include "shared/samples.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

bool SafeGetKeyState(Key key) { return !programState().demoPlayback && isDown(key); }
bool SafeGetKeyState(MouseButton button) { return !programState().demoPlayback && isDown(button); }

namespace {

constexpr std::size_t PrefixLetters = 3;

struct TempFolder {
  std::string path;  // none until it is needed
  int lastNumber = 0;
  FileRemoval removal;

  ~TempFolder() {
    removal.finish();
    if (!path.empty()) removeFolder(path);
  }
};

// Empty when none can be made.
TempFolder& tempFolder() {
  TempFolder& folder = session().part<TempFolder>();
  if (folder.path.empty() && makeUniqueFolder(temporaryFolder(), "folvanta-", folder.path) != FileError::None) {
    folder.path.clear();
  }
  return folder;
}

}  // namespace

TempFile MakeTempFileName(std::string_view prefix, int number) {
  TempFolder& folder = tempFolder();
  if (folder.path.empty()) return {};
  const auto pathOf = [&](int n) {
    return joinPath(folder.path, std::string(prefix.substr(0, PrefixLetters)) + std::to_string(n) + ".tmp");
  };
  if (number != 0) return {number, pathOf(number)};

  const TempFile made{++folder.lastNumber, pathOf(folder.lastNumber)};
  File file;
  return createPrivateFile(made.path, file) == FileError::None ? made : TempFile();
}

std::string MakeTempFileNameLike(std::string_view sourcePath, std::string_view extension) {
  const std::string& folder = tempFolder().path;
  const std::string name = GetPathFileName(sourcePath);
  std::string prefix;
  for (const char c : name.substr(0, name.find('.'))) {
    const bool plain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    if (plain && prefix.size() < PrefixLetters) prefix += c;
  }
  std::string path;
  if (folder.empty() || makeUniqueFile(folder, prefix, "." + std::string(extension), path) != FileError::None)
    return {};
  return path;
}

void dropTempFile(const std::string& path) { session().part<TempFolder>().removal.add(path); }

void dropTempFiles() { session().dropPart<TempFolder>(); }

DosTime GetFileDosTime(const std::string& path) {
  const auto info = fileInfo(path);
  return info ? dosTimeOf(info->modified) : DosTime{};
}

// "mailto" in "mailto:name@example.com", but nothing in "example.com:8080" or "localhost:8080".
static std::string_view schemeOf(std::string_view address) {
  const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
  const std::size_t length = std::ranges::find_if_not(address, isLetter) - address.begin();
  const std::string_view rest = address.substr(length);
  const bool isPort = rest.size() > 1 && rest[1] >= '0' && rest[1] <= '9';
  return length > 1 && rest.starts_with(':') && !isPort ? address.substr(0, length) : std::string_view();
}

bool LaunchWebBrowser(std::string_view address) {
  if (address.empty()) return canOpenHtml();
  if (fileExists(std::string(address))) return openAddress(address);
  const std::string_view scheme = schemeOf(address);
  if (scheme.empty()) return openAddress("http://" + std::string(address));
  const auto allowed = {"http", "https", "file"};
  return std::ranges::any_of(allowed, [&](const char* name) { return sameText(name, scheme); }) && openAddress(address);
}

std::string helpFile(std::string_view name) {
  const std::string pages =
      joinPath(sampleFile(ReadSetting("Directories", "HelpDir")), ReadSetting("Help", "HelpFile"));
  const std::string file = joinPath(pages, name);
  return fileExists(file) ? file : std::string();
}

static std::string helpPage(std::string_view name) { return helpFile(std::string(name) + ".html"); }

// A small page that leads to the place. A place within a page is lost on the way to some browsers.
static std::string topicPage(int topic) { return helpPage("topics/" + std::to_string(topic)); }

bool hasHelpTopic(int topic) { return !topicPage(topic).empty(); }

static std::string helpAddress(HelpCommand command, int topic) {
  if (command == HelpCommand::Index) return helpPage("index");
  if (command == HelpCommand::Search) return helpPage("search");
  return command == HelpCommand::Topic ? topicPage(topic) : std::string();
}

bool ShowHelpTopic(HelpCommand command, int topic) {
  if (command == HelpCommand::Quit) return true;  // the pages stand in the browser, which is the user's
  std::string address = helpAddress(command, topic);
  if (address.empty()) address = helpPage("contents");
  if (address.empty()) return false;
  if (!openAddress(address)) ShowMessageId(StringId::UnableLaunchWebBrowser, BoxOk | BoxStop);
  return true;
}

void SelectScannerSource() { ShowMessageId(StringId::ComponentNotInstalledRun, BoxOk | BoxWarning); }

bool AcquireScannedImage() {
  SelectScannerSource();
  return false;
}

Rect GetFullScreenArea() { return workArea(mainWindow()); }

bool IsRectOnScreen(const Rect& rect) {
  if (rect.empty() || rect.right < 0 || rect.bottom < 0) return false;
  return std::ranges::any_of(screens(), [&](const Rect& screen) { return screen.contains({rect.left, rect.top}); });
}

int GetWebVisitDays() {
  const std::string text = ReadSetting("Help", "ViewWebPageDays");
  int days = 0;
  std::from_chars(text.data(), text.data() + text.size(), days);
  return std::max(days, 1);
}

void SetWebVisitDays(int days) { WriteSetting("Help", "ViewWebPageDays", std::to_string(std::max(days, 1))); }

}  // namespace fv
