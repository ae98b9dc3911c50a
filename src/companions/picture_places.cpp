#include "companions/picture_places.h"

#include <algorithm>

#include "companions/browser_state.h"
#include "companions/registry_store.h"
#include "platform/files/ascii.h"
#include "platform/files/discs.h"
#include "platform/files/folders.h"
#include "shared/clipart_browser.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/samples.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::companions {

namespace {

constexpr std::string_view RootMark = "%dir%";

std::string withoutEnd(std::string folder) {
  while (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
  return folder;
}

// Where no folder for clipart is set it is that of the gallery, which then can be moved with its pictures.
std::string clipartRoot() {
  const std::string folder = commonStore().ReadString("Misc", "ClipartRootDir").value_or("");
  return withoutEnd(folder.empty() ? GetPathDirectory(gallery().path) : sampleFile(folder));
}

std::string pictureDisc() {
  const std::string folder = preference("CD-Drive");
  return withoutEnd(folder.empty() ? firstDisc() : folder);
}

bool liesIn(std::string_view path, std::string_view folder) {
  return !folder.empty() && path.size() > folder.size() && path.starts_with(folder) && path[folder.size()] == '/';
}

// A stored path leads into its folder, not out of it.
std::string below(const std::string& folder, std::string path) {
  std::ranges::replace(path, '\\', '/');
  const bool leaves = (path + "/").find("/../") != std::string::npos;
  return folder.empty() || leaves ? std::string() : folder + (path.starts_with('/') ? "" : "/") + path;
}

// The row of the open gallery in the list that all programs know.
ClipartGallery knownGallery(const std::string& path) {
  const std::string name = GetPathFileName(path), stem = name.substr(0, name.find_last_of('.'));
  for (ClipartGallery& each : clipartGalleries())
    if (sameAscii(each.name, name) || sameAscii(each.name, stem)) return std::move(each);
  return {};
}

void fill(std::string& text, std::string_view mark, std::string_view value) {
  const std::size_t at = text.find(mark);
  if (at != std::string::npos) text.replace(at, mark.size(), value);
}

}  // namespace

std::string storedPath(const std::string& path) {
  const std::string root = clipartRoot(), disc = pictureDisc();
  if (browserState().relativePaths && liesIn(path, root)) return std::string(RootMark) + path.substr(root.size());
  if (liesIn(path, disc)) return ":" + path.substr(disc.size());
  return path;
}

std::string wholePath(const std::string& stored) {
  if (stored.starts_with(RootMark)) return below(clipartRoot(), stored.substr(RootMark.size()));
  if (stored.starts_with(':')) return below(pictureDisc(), stored.substr(1));
  return pathOfRecord(stored);
}

std::string galleryText(StringId id, std::string_view given, const GalleryPicture* picture) {
  std::string text(LoadStringRes(id));
  const Gallery& open = gallery();
  const std::string path = given.starts_with('/') ? std::string(given) : open.path;  // one that is to be opened
  const ClipartGallery known = knownGallery(path);
  fill(text, "%c", open.category < 0 ? std::string_view() : open.categories[std::size_t(open.category)].name);
  fill(text, "%d", browserState().publication);
  fill(text, "%n", known.disc.empty() ? GetPathFileName(path) : known.disc);
  fill(text, "%f", given);
  if (picture) {
    fill(text, "%p", picture->path);
    fill(text, "%g", GetPathFileName(picture->path));
  }
  return text;
}

std::string galleryPath(const std::string& name) {
  if (name.starts_with('/')) return name;
  const std::string place = knownGallery(name).place;
  if (place.empty()) return name;
  const std::string path = sampleFile(place);
  return fileExists(path) || pictureDisc().empty() ? path : joinPath(pictureDisc(), place);
}

bool isOnMissingDisc(const std::string& path) {
  return liesIn(path, pictureDisc()) && !knownGallery(path).disc.empty();
}

static bool isFile(const std::string& path) { return !path.empty() && fileExists(path); }

// A picture of the same name in the folder of the gallery: both came on a stick or were moved together.
static std::string besideGallery(const GalleryPicture& picture) {
  const std::string& path = gallery().path;
  if (path.empty() || picture.path.empty()) return {};
  const std::string beside = GetPathDirectory(path) + GetPathFileName(picture.path);
  return fileExists(beside) ? beside : std::string();
}

bool isThere(GalleryPicture& picture) {
  if (!picture.isThere) picture.isThere = isFile(picture.path) || !besideGallery(picture).empty();
  return *picture.isThere;
}

// None: to be looked for again.
static std::optional<Search> ask(const GalleryPicture& picture, Asking asking) {
  const std::string disc = pictureDisc();
  const bool onDisc = liesIn(picture.path, disc);
  std::string text = galleryText(onDisc ? StringId::ClipInsertForPicture : StringId::ClipPictureNotFound, {}, &picture);
  if (!onDisc) text += LoadStringRes(StringId::ClipPictureMayBeDeleted);
  if (asking == Asking::RetryCancel) {
    const bool again = showBox(text, BoxRetryCancel | BoxWarning) == BoxAnswer::Retry;
    return again ? std::nullopt : std::optional(Search::GivenUp);
  }
  SetMessageButtonText(BoxAnswer::Yes, StringId::ClipRetry);
  SetMessageButtonText(BoxAnswer::No, StringId::ClipIgnore);
  SetMessageButtonText(BoxAnswer::Cancel, StringId::ClipAbort);
  const BoxAnswer answer = showBox(text, BoxYesNoCancel | BoxWarning);
  if (answer == BoxAnswer::Yes) return std::nullopt;
  return answer == BoxAnswer::No ? Search::PassedOver : Search::GivenUp;
}

Search findPictureFile(GalleryPicture& picture, Asking asking) {
  for (;;) {
    if (!isFile(picture.path)) {
      const std::string beside = besideGallery(picture);
      if (!beside.empty()) {
        picture.path = beside;
        updatePicture(picture);
      }
    }
    picture.isThere = isFile(picture.path);
    if (*picture.isThere) return Search::Found;
    const std::optional<Search> answer = asking == Asking::No ? Search::GivenUp : ask(picture, asking);
    if (answer) return *answer;
  }
}

}  // namespace fv::companions
