#include "exchange/import_commands.h"

#include <algorithm>
#include <optional>

#include "exchange/file_dialog.h"
#include "exchange/plain_text.h"
#include "frame/command_table.h"
#include "model/frame_chains.h"
#include "platform/files/files.h"
#include "shared/command_ids.h"
#include "shared/message_boxes.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/object_editing.h"
#include "textedit/text_import.h"

namespace fv {

// ---- The command

namespace {

constexpr const char *ImportOptions = "Import/Export Options", *LineIsParagraph = "AutoParagraphing";

bool joinsLines() { return ReadSetting(ImportOptions, LineIsParagraph) == "OFF"; }

class TextFileListener : public FileListener {
  enum Item : int { RetainFormat = 1041, IgnoreReturns = 1042 };
  bool opening(Dialog dialog) override {
    dialog_ = dialog;
    dialog.item(RetainFormat).enable(false);  // plain text has none
    dialog.item(IgnoreReturns).check(joinsLines());
    return true;
  }
  bool accepts(FileChooser&) override {
    WriteSetting(ImportOptions, LineIsParagraph, dialog_.item(IgnoreReturns).checked() == 1 ? "OFF" : "ON");
    return true;
  }

  Dialog dialog_;
};

}  // namespace

// Append, replace, or nothing when the user gives up.
static std::optional<ImportPlace> placeInStory(FramePageId frame) {
  ImportPlace place{.frame = frame};
  if (!(GetTextTargetState(FindPageIndex(frame)).state & TextTarget::HoldsText)) return place;
  SetMessageButtonText(BoxAnswer::Yes, StringId::Replace);
  SetMessageButtonText(BoxAnswer::No, StringId::Append);
  const BoxAnswer answer =
      ShowMessageId(StringId::SelectedFramePartStory, BoxYesNoCancel | BoxQuestion | BoxSecondDefault);
  if (answer != BoxAnswer::Yes && answer != BoxAnswer::No) return std::nullopt;
  place.replaces = answer == BoxAnswer::Yes;
  return place;
}

static TextSource sourceOf(const std::string& path) {
  const std::size_t most = std::size_t(programOptions().longestImport) * 1024;
  File file;
  if (openFile(path, FileAccess::Read, FileLock::Shared, file) != FileError::None) return {};
  std::vector<std::uint8_t> content(most + 1);
  std::size_t count = 0;
  const FileError error = readFile(file, content, count);
  const std::uint64_t size = fileSize(file);
  if (error != FileError::None) return {};
  const bool tooLarge = count > most;
  content.resize(std::min(count, most));
  if (tooLarge) {
    while (!content.empty() && content.back() >= 0x80) content.pop_back();  // half a letter would spoil the others
  }
  TextSource source = blocksOf(readPlainText(content, !joinsLines()));
  if (!tooLarge || !source.read) return source;
  source.tooLarge = [] { return true; };
  source.percent = [most, size, percent = source.percent] { return int(std::uint64_t(percent()) * most / size); };
  return source;
}

static void importTextFile() {
  const FramePageId frame = framePageOf(selectedRecord());
  std::optional<ImportPlace> place;
  if (isFrame(frame) && !(place = placeInStory(frame))) return;
  FileRequest request = fileRequest(FileDialogKind::ImportText);
  request.types = {fileType(StringId::AllTextFiles, "txt"), allFiles()};
  TextFileListener listener;
  const std::string path = runFileDialog(request, listener);
  if (path.empty()) return;
  rememberFolder(WorkFolder::TextImport, path);
  const TextSource source = sourceOf(path);
  if (!source.read) {
    ShowMessageId(StringId::NotATextFile, BoxOk | BoxWarning);
  } else if (place) {
    importText(source, *place);
  } else {
    choosePlaceForText([source](const ImportPlace& chosen) {
      const std::optional<ImportPlace> into = isFrame(chosen.frame) ? placeInStory(chosen.frame) : chosen;
      if (into) importText(source, *into);
    });
  }
}

void addImportCommands() { addCommands({{CommandId::ImportText, importTextFile}}); }

}  // namespace fv
