#include "companions/gallery_documents.h"

#include <algorithm>

#include "companions/browser_state.h"
#include "companions/gallery.h"
#include "companions/picture_places.h"
#include "platform/desktop/dialogs/file_chooser.h"
#include "platform/files/folders.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::companions {

namespace {

constexpr std::string_view RecentSection = "Browser\\2.0\\Recent File List";
constexpr std::string_view Extension = "GAL";

FileRequest galleryRequest(bool saving) {
  FileRequest request;
  request.saving = saving;
  request.folder = preference("LastFileDir");
  request.extension = Extension;
  request.types = {{std::string(LoadStringRes(StringId::ClipGalleries)) + " (*.GAL)", "*.gal"}};
  return request;
}

}  // namespace

bool mayCloseGallery() {
  const Gallery& open = gallery();
  if (!open.modified || !open.file.isWritable()) return true;
  switch (showBox(galleryText(StringId::ClipSaveChanges, galleryName()), BoxYesNoCancel | BoxWarning)) {
    case BoxAnswer::Yes:
      return saveOpenGallery();
    case BoxAnswer::No:
      return true;
    default:
      return false;
  }
}

void beginNewGallery() {
  if (mayCloseGallery()) newGallery();
}

bool openGalleryInstead(const std::string& path) {
  if (!mayCloseGallery() || !openGallery(path)) return false;
  noteRecentGallery(path);
  return true;
}

void openOtherGallery() {
  const std::string path = chooseFile(browserState().window, galleryRequest(false));
  if (!path.empty()) openGalleryInstead(path);
}

bool saveOpenGallery() {
  const std::string path = gallery().path;
  return path.empty() || !gallery().file.isWritable() ? saveGalleryAs() : saveGallery(path);
}

bool saveGalleryAs() {
  FileRequest request = galleryRequest(true);
  request.name = gallery().path.empty() ? std::string() : GetPathFileName(gallery().path);
  const std::string path = chooseFile(browserState().window, request);
  if (path.empty() || !saveGallery(path)) return false;
  noteRecentGallery(path);
  return true;
}

void keepGallery() {
  Gallery& open = gallery();
  if (!open.modified) return;
  std::string path = open.path;
  const bool isNew = path.empty() || !open.file.isWritable();
  if (isNew && makeUniqueFile(LocalConfigFolder(), "GALLERY", '.' + std::string(Extension), path) != FileError::None)
    return;
  if ((isNew ? open.file.saveAs(path) : open.file.commit()) == FileError::None) noteRecentGallery(path);
}

// ---- Those open last

std::vector<std::string> recentGalleries() {
  std::vector<std::string> paths;
  for (int i = 1; i <= MostRecentGalleries; ++i) {
    std::string path = ReadSetting(RecentSection, fillPattern("File%d", {i}));
    if (!path.empty()) paths.push_back(std::move(path));
  }
  return paths;
}

void noteRecentGallery(const std::string& path) {
  std::vector<std::string> paths = recentGalleries();
  std::erase(paths, path);
  paths.insert(paths.begin(), path);
  const SettingsBurst burst;
  for (int i = 0; i < std::min(int(paths.size()), MostRecentGalleries); ++i)
    WriteSetting(RecentSection, fillPattern("File%d", {i + 1}), paths[std::size_t(i)]);
}

}  // namespace fv::companions
