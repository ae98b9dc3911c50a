#include "model/picture_entries.h"
#include "model/publication.h"
#include "shared/file_io.h"
#include "shared/paths.h"
#include "shared/strings.h"

namespace fv {

LinkedFile LookUpLinkedFile(const std::string& fileName, PictureEntry* entry) {
  Publication* publication = openPublication();
  if (!publication || fileName.empty()) return {};
  const std::string name = GetPathFileName(fileName);
  for (const std::string& path :
       {fileName, joinPath(publication->pictures.lastFolder, name), joinPath(publication->folder, name)}) {
    if (path == name || !FileExists(path)) continue;
    publication->pictures.lastFolder = GetPathDirectory(path);
    if (entry) entry->flags &= ~PictureEntry::Missing;
    const auto& entries = publication->pictures.entries;
    for (std::size_t i = 0; i < entries.size(); ++i) {
      if (entries[i] && sameText(entries[i]->path, fileName)) return {path, int(i)};
    }
    return {path, -1};
  }
  if (entry) entry->flags |= PictureEntry::Missing;
  return {};
}

}  // namespace fv
