/*
 * Asks where fetched pictures go and whether one or a whole category is wanted, and shows how far
 * the fetching is. The question does not close on OK until the folder passes. The progress window
 * stands beside the running work: its button just sets a flag, and the work has to call goesOn()
 * often, which handles waiting events and reports the flag.
 */
#include "companions/download_dialogs.h"

#include "companions/browser_state.h"
#include "companions/gallery.h"
#include "platform/desktop/dialogs/file_chooser.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/files/folders.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_texts.h"
#include "shared/number_of.h"
#include "shared/string_ids.h"

namespace fv::companions {

namespace {

struct DownloadDialog : DialogListener {
  enum Item : int { Browse = 3, Folder = 10, SelectedOnly = 100, WholeCategory = 200 };

  bool opening(Dialog dialog) override {
    dialog.item(Folder).setText(preference("DownloadDir"));
    if (gallery().currentPicture()) return true;
    // Without a current picture the whole category is the one choice left.
    dialog.item(SelectedOnly).enable(false);
    dialog.checkRadio(SelectedOnly, WholeCategory, WholeCategory);
    return true;
  }

  void command(Dialog dialog, int id, int notification) override {
    if (notification == Clicked && id == Browse) return browse(dialog);
    // A folder that is turned down ends here: the base class does not see the OK, and the dialog
    // stays open.
    if (notification == Clicked && id == DialogOk && !accepts(dialog)) return;
    DialogListener::command(dialog, id, notification);
  }

  static void browse(const Dialog& dialog) {
    FileRequest request;
    request.pickFolder = true;
    request.folder = dialog.item(Folder).text();
    const std::string folder = chooseFile(dialog.window(), request);
    if (!folder.empty()) dialog.item(Folder).setText(folder);
  }

  bool accepts(const Dialog& dialog) {
    const std::string folder = dialog.item(Folder).text();
    const std::optional<FileInfo> info = fileInfo(folder);
    // The order matters: makeFolder() is reached only when nothing was found under the name, and
    // it makes the folder at once, before the dialog closes. An empty StringId means that nothing
    // is wrong.
    const StringId wrong = info && !info->folder                            ? StringId::ClipFolderIsFile
                           : info && info->readOnly                         ? StringId::ClipFolderReadOnly
                           : !info && makeFolder(folder) != FileError::None ? StringId::ClipFolderNotMade
                                                                            : StringId();
    if (wrong != StringId()) {
      showBox(wrong, BoxWarning);
      dialog.item(Folder).focus();
      return false;
    }
    choice = {dialog.checkedRadio(SelectedOnly, WholeCategory) == WholeCategory, folder};
    return true;
  }

  DownloadChoice choice;
};

}  // namespace

std::optional<DownloadChoice> askDownload() {
  DownloadDialog dialog;
  if (runDialog(browserState().window, describeDialog(numberOf(DialogId::ClipDownload)), dialog) != DialogOk)
    return std::nullopt;
  setPreference("DownloadDir", dialog.choice.folder);
  return dialog.choice;
}

struct DownloadProgress::Window : DialogListener {
  enum Item : int { Bar = 100, Text = 200 };
  static constexpr int Whole = 100;

  // The base class is not called, so the window stays until the destructor closes it. The flag is
  // not taken back.
  void command(Dialog, int id, int notification) override {
    if (id == DialogCancel && notification == Clicked) cancelled = true;
  }

  Dialog dialog;
  bool cancelled = false;
};

DownloadProgress::DownloadProgress() : window_(std::make_unique<Window>()) {
  // The dialog gets *window_ as its listener, so that has to exist before and keep its place in
  // memory.
  window_->dialog =
      createDialog(browserState().window, describeDialog(numberOf(DialogId::ClipDownloadProgress)), *window_);
  window_->dialog.item(Window::Bar).setRange(0, Window::Whole);
}

DownloadProgress::~DownloadProgress() {
  window_->dialog.close(DialogCancel);
  // Events that still wait are handled while their listener exists; window_ is destroyed only
  // after this body.
  handleWaitingEvents();
}

void DownloadProgress::setText(const std::string& text) {
  window_->dialog.item(Window::Text).setText(text);
  setPosition(0);
}

void DownloadProgress::setPosition(int percent) { window_->dialog.item(Window::Bar).setPosition(percent); }

bool DownloadProgress::goesOn() {
  handleWaitingEvents();
  return !window_->cancelled;
}

}  // namespace fv::companions
