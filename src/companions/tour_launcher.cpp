/*
 * Starts a guided tour from a command line. launchTour takes the line apart, reads the folder and
 * the disc's name from the settings, asks for the disc if the path lies on one, and then starts
 * the file while a notice is shown. Each step that fails ends the launch with a message of its
 * own, except that a user who gives up on the disc gets no further one.
 */
#include "companions/tour_launcher.h"

#include "platform/desktop/desktop.h"
#include "platform/desktop/dialogs/dialog.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/files/discs.h"
#include "platform/files/folders.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_texts.h"
#include "shared/message_boxes.h"
#include "shared/number_of.h"
#include "shared/paths.h"
#include "shared/samples.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::companions {

namespace {

// The next word; the rest begins behind the character that ends it.
std::string_view nextWord(std::string_view& line, char end) {
  const std::string_view word = line.substr(0, line.find(end));
  // Without the end character the word is the whole line, and the smaller size keeps the cut
  // within it.
  line.remove_prefix(std::min(line.size(), word.size() + 1));
  return word;
}

std::string filled(StringId text, std::string_view first, std::string_view second = {}) {
  std::string words(LoadStringRes(text));
  // Replaces the first occurrence of each mark, two characters long; a text without a mark stays
  // as it is.
  for (const auto& [mark, value] : {std::pair("%1", first), std::pair("%2", second)}) {
    const std::size_t at = words.find(mark);
    if (at != std::string::npos) words.replace(at, 2, value);
  }
  return words;
}

BoxAnswer tell(std::string_view text, unsigned type = BoxOk) {
  return ShowMessageBox(text, type | BoxWarning, LoadStringRes(StringId::TourProgram));
}

BoxAnswer tell(StringId text) { return tell(LoadStringRes(text)); }

bool isPage(const std::string& path) {
  const std::string ending = GetFileExtension(path);
  return sameText(ending, "html") || sameText(ending, "htm");
}

// A program is waited for until it shows itself.
bool start(const std::string& path) {
  if (isPage(path)) return openAddress(path);
  constexpr int LongestWait = 300'000;
  // The tour's own folder is handed over along with its path. Success means that the process
  // started; how the wait ended doesn't count, so a slow tour isn't reported as a failure.
  const Process tour = Process::start(path, {}, GetPathDirectory(path));
  if (tour) tour.waitForIdle(LongestWait);
  return bool(tour);
}

struct Notice : DialogListener {
  bool opening(Dialog dialog) override {
    dialog.item(200).setText(LoadStringRes(StringId::TourLoading));
    return true;
  }
  void command(Dialog, int, int) override {}  // it goes when the tour is there
};

void run(const std::string& path) {
  // Declared outside the block, so the notice and the busy cursor are gone before a message asks
  // for an answer.
  bool started;
  {
    // Has to outlive the dialog that reports to it, and therefore stands before it.
    Notice notice;
    const BusyScope busy;
    const Dialog dialog = createDialog({}, describeDialog(numberOf(DialogId::TourNotice)), notice);
    handleWaitingEvents();  // it is seen before the wait
    started = start(path);
    dialog.close(DialogOk);
    handleWaitingEvents();
  }
  if (!started) tell(StringId::TourNotStarted);
}

// False: the user gives up.
bool findOnDisc(const std::string& path, const std::string& title, const std::string& disc) {
  while (!fileExists(path)) {
    const BoxAnswer answer = tell(filled(StringId::TourInsertDisc, title, disc), BoxRetryCancel);
    // The file is looked for once more after a refusal, as the disc may have gone in before the
    // box was closed.
    if (answer != BoxAnswer::Retry && !fileExists(path)) return false;
  }
  return true;
}

}  // namespace

bool readTourRequest(std::string_view line, TourRequest& request) {
  // "FV50 DEMO first.exe [First steps]" gives the file "first.exe" and the title "First steps". A
  // second blank in a row would give an empty word, and the line is refused.
  if (nextWord(line, ' ') != "FV50" || nextWord(line, ' ') != "DEMO") return false;
  const std::string_view file = nextWord(line, ' ');
  const std::string_view title = file.empty() ? std::string_view() : nextWord(line, ']');
  if (title.empty()) return false;
  // Filled before the last test, so on false the request may hold values that must not be used.
  request = {std::string(file), std::string(title.substr(1))};
  // A tour lies in its folder; no other program is started from here.
  return request.file.find('/') == std::string::npos && request.file != "..";
}

void launchTour(std::string_view commandLine) {
  TourRequest request;
  if (!readTourRequest(commandLine, request)) {
    tell(StringId::TourOnlyFromHelp);
    return;
  }
  const std::string product(LoadStringRes(StringId::ProductKey));
  const std::string folder = ReadSetting(product + "\\Directories", LoadStringRes(StringId::KeyDemoDir));
  const std::string disc = ReadSetting(product + "\\Misc", LoadStringRes(StringId::KeyDemoCD));
  // Both settings are required, even if the tour turns out not to lie on a disc.
  if (folder.empty() || disc.empty()) {
    tell(StringId::TourNoSettings);
    return;
  }
  const std::string path = joinPath(sampleFile(folder), request.file);
  // A missing file that isn't on a disc skips the question and gets the message below.
  if (!discOf(path).empty() && !findOnDisc(path, request.title, disc)) return;
  if (fileExists(path)) {
    run(path);
  } else {
    tell(filled(StringId::TourMissing, request.title));
  }
}

}  // namespace fv::companions
