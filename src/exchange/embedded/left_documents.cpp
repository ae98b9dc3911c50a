#include "exchange/embedded/left_documents.h"

#include <algorithm>
#include <sstream>

#include "model/doors.h"
#include "model/publication.h"
#include "platform/files/folders.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static constexpr std::string_view Prefix = "document", Ending = ".note";

// Of the folder only its number: its name may have been given anew.
static std::string stateOf(const std::string& file) {
  const FileStamp folder = fileStamp(GetPathDirectory(file)).value_or(FileStamp());
  const FileStamp now = fileStamp(file).value_or(FileStamp());
  return std::to_string(folder.number) + '\n' + std::to_string(now.size) + ' ' + std::to_string(now.modified);
}

DocumentNote::DocumentNote(const std::string& file) {
  if (makeUniqueFile(LocalConfigFolder(), Prefix, Ending, path_) != FileError::None) return;
  const std::string folder = openPublication() ? openPublication()->folder : std::string();
  if (openFile(path_, FileAccess::ReadWrite, lock_) == FileError::None)
    fv::writeFile(lock_, asBytes(file + '\n' + (folder.empty() ? homeFolder() : folder) + '\n' + stateOf(file)));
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
    std::string file, folder, number, state;
    for (std::string* line : {&file, &folder, &number, &state}) std::getline(lines, *line);
    const std::string own = GetPathDirectory(file), now = stateOf(file);
    if (!state.empty() && now.starts_with(number + '\n')) {
      if (isOpenForWriting(file) || isLockedElsewhere(own)) continue;  // it may be saved once more
      if (fileExists(file) && now != number + '\n' + state && !keepBeside(file, folder)) continue;
      removeFolder(own);
    }
    removeFile(path);
  }
}

}  // namespace fv
