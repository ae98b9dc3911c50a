#include "exchange/embedded/left_documents.h"

#include <algorithm>
#include <sstream>

#include "model/publication.h"
#include "platform/files/folders.h"
#include "platform/files/machine.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static constexpr std::string_view Prefix = "document", Ending = ".note";

static std::string textOf(const FileStamp& state) {
  return std::to_string(state.size) + ' ' + std::to_string(state.modified);
}
static std::string stateOf(const std::string& file) { return textOf(fileStamp(file).value_or(FileStamp())); }

// Only its number: its name may have been given anew.
static std::string folderOf(const std::string& file) {
  return std::to_string(fileStamp(GetPathDirectory(file)).value_or(FileStamp()).number);
}

DocumentNote::DocumentNote(const std::string& file) {
  if (makeUniqueFile(LocalConfigFolder(), Prefix, Ending, path_) != FileError::None) return;
  const std::string folder = openPublication() ? openPublication()->folder : std::string();
  head_ = file + '\n' + (folder.empty() ? homeFolder() : folder) + '\n' + folderOf(file) + '\n';
  if (openFile(path_, FileAccess::ReadWrite, lock_) == FileError::None) take(fileStamp(file).value_or(FileStamp()));
}

void DocumentNote::take(const FileStamp& state) {
  const std::string note = head_ + textOf(state) + '\n' + machineRun();
  if (lock_ && writeFileAt(lock_, 0, asBytes(note)) == FileError::None) setFileSize(lock_, note.size());
}

void DocumentNote::drop() {
  if (!path_.empty()) removeFile(path_);
  *this = {};
}

bool isLockedElsewhere(const std::string& folder) {
  return std::ranges::any_of(listFolder(folder), [](const FileInfo& file) {
    return file.name.starts_with('.') || file.name.starts_with("~$");
  });
}

static bool keepBeside(const std::string& file, const std::string& folder) {
  const std::string name = GetPathFileName(file), ending = GetFileExtension(name);
  const std::string stem = name.substr(0, name.size() - (ending.empty() ? 0 : ending.size() + 1));
  std::string kept;
  if (makeUniqueFile(folder, stem + '-', ending.empty() ? "" : '.' + ending, kept) != FileError::None) return false;
  if (copyFile(file, kept) != FileError::None) {
    removeFile(kept);
    return false;
  }
  ShowMessageBox(formatText(StringId::LeftDocumentKept, {name, kept}), BoxOk | BoxInformation);
  return true;
}

void keepLeftDocuments() {
  for (const FileInfo& each :
       findFiles(joinPath(LocalConfigFolder(), std::string(Prefix) + '*' + std::string(Ending)))) {
    const std::string path = joinPath(LocalConfigFolder(), each.name);
    File note;
    std::vector<std::uint8_t> bytes;
    if (openFile(path, FileAccess::ReadWrite, note) != FileError::None) continue;  // its program runs
    readWholeFile(note, bytes);
    std::istringstream lines(std::string(asText(bytes)));
    std::string file, folder, number, state, run;
    for (std::string* line : {&file, &folder, &number, &state, &run}) std::getline(lines, *line);
    const std::string own = GetPathDirectory(file);
    if (!state.empty() && folderOf(file) == number) {
      // It may be saved once more, unless the machine went down with the program that had it open.
      if (isOpenForWriting(file) || (run == machineRun() && isLockedElsewhere(own))) continue;
      // The publication's folder may be gone, or on a disk that is not there.
      const bool isLater = fileExists(file) && stateOf(file) != state;
      if (isLater && !keepBeside(file, folder) && !keepBeside(file, homeFolder())) continue;
      removeFolder(own);
    }
    removeFile(path);
  }
}

}  // namespace fv
