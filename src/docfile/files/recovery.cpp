#include "docfile/files/recovery.h"

#include <algorithm>

#include "docfile/files/file_probe.h"
#include "docfile/files/users_file.h"
#include "docfile/files/working_file.h"
#include "docfile/records/element_names.h"
#include "model/publication.h"
#include "platform/files/folders.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/storages.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static std::string findWork(const std::function<bool(const Storage& root, const std::string& path)>& isWanted) {
  const std::string pattern = std::string(LoadStringRes(StringId::Fvbak)) + "*.*";
  for (const FileInfo& file : findFiles(joinPath(LocalConfigFolder(), pattern))) {
    if (file.folder || file.readOnly) continue;
    const std::string path = joinPath(LocalConfigFolder(), file.name);
    // Opened alone: the file of a running program is locked.
    Storage root;
    if (OpenStorageFile(path, StorageModeCode::OpenWorkingFile, root) != FileError::None) {
      dropIncompleteFile(path);
      continue;
    }
    FileInfoHeader header;
    if (isFreshWorkingFile(root) || holdsNothingUnsaved(root)) {
      removeWorkingFile(path);
    } else if (readFileInfo(root, header) == FileError::None && header.magic == FileMagic &&
               header.kind == FileKind::Publication && isWanted(root, path)) {
      return path;
    }
  }
  return {};
}

std::string FindRecoverableWork() {
  return findWork([](const Storage&, const std::string&) { return true; });
}

std::string findWorkOnFile(const std::string& usersFile) {
  return findWork(
      [&usersFile](const Storage& root, const std::string& path) { return isWorkOnFile(root, path, usersFile); });
}

static void dropOrphans(Storage& storage, ElementId id, const std::function<bool(int)>& isNamed) {
  for (const std::string& name : EnumerateElementNames(storage)) {
    const std::optional<std::int32_t> number = elementNumber(id, name);
    if (number && !isNamed(*number)) storage.destroy(name);
  }
}

void PurgeOrphanStorages(Publication& publication) {
  WorkingStorages& file = workingStorages(publication);
  dropOrphans(file.ole, ElementId::OleData, [&](int slot) {
    const auto& slots = publication.slots.entries;
    return slot >= 0 && slot < int(slots.size()) && slots[std::size_t(slot)];
  });
  Storage files;
  OpenSubStorage(file.resources, GetElementName(ElementId::EmbeddedFiles), StorageModeCode::Edit, files);
  dropOrphans(files, ElementId::EmbeddedFile, [&](int number) {
    return std::ranges::any_of(publication.pictures.entries,
                               [number](const auto& entry) { return entry && entry->embeddedFile == number; });
  });
}

}  // namespace fv
