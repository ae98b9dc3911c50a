#include "drawing/picture_cache.h"

#include <list>

#include "drawing/picture_hooks.h"
#include "model/picture_entries.h"
#include "platform/files/folders.h"
#include "platform/graphics/imaging.h"
#include "shared/session.h"

namespace fv {

namespace {

struct ReadPicture {
  std::string path;
  std::uint64_t size = 0;
  std::int64_t modified = 0;
  std::shared_ptr<const PictureSource> source;

  std::size_t bytes() const {
    if (!source) return 0;
    const std::size_t records = source->metafile ? source->metafile->records().size() : 0;
    return records + std::size_t(source->bitmap.stride()) * std::size_t(source->bitmap.height());
  }
};

struct ReadPictures {
  static constexpr std::size_t MostBytes = 512 << 20;
  std::list<ReadPicture> pictures;  // last used first
};

}  // namespace

static std::shared_ptr<const PictureSource> read(const std::string& path) {
  std::vector<std::uint8_t> bytes;
  if (readWholeFile(path, bytes) != FileError::None) return nullptr;
  auto source = std::make_shared<PictureSource>();
  if (detectPictureFormat(bytes)) {
    std::optional<Picture> picture = readPicture(bytes);
    if (!picture || picture->frames.empty()) return nullptr;
    source->bitmap = std::move(picture->frames.front().image);
  } else {
    source->metafile = readMetafile(bytes);
    if (!source->metafile) return nullptr;
  }
  return source;
}

std::shared_ptr<const PictureSource> readPictureSource(const std::string& path) {
  const std::optional<FileInfo> file = path.empty() ? std::nullopt : fileInfo(path);
  if (!file || file->folder) return nullptr;
  std::list<ReadPicture>& pictures = session().part<ReadPictures>().pictures;
  const auto known = std::ranges::find(pictures, path, &ReadPicture::path);
  if (known != pictures.end()) {
    if (known->size == file->size && known->modified == file->modified) {
      pictures.splice(pictures.begin(), pictures, known);
      return pictures.front().source;
    }
    pictures.erase(known);
  }
  // One that cannot be read is remembered too, or each paint would try again.
  pictures.push_front({path, file->size, file->modified, read(path)});
  std::size_t bytes = 0;
  for (auto picture = pictures.begin(); picture != pictures.end();) {
    bytes += picture->bytes();
    const bool drop = bytes > ReadPictures::MostBytes && picture != pictures.begin();
    picture = drop ? pictures.erase(picture) : std::next(picture);
  }
  return pictures.front().source;
}

std::shared_ptr<const PictureSource> pictureSource(PageObject& picture, DrawTarget target) {
  // As it was imported: mirrored, cropped and colored it is while it is drawn.
  const PictureUse use = target == DrawTarget::Screen ? PictureUse::Screen : PictureUse::Paper;
  const std::string workingFile = drawingHooks().pictureFile(picture, use);
  if (!workingFile.empty()) return readPictureSource(workingFile);
  const PictureEntry* entry = pictureEntryOf(&picture);
  return entry ? readPictureSource(entry->path) : nullptr;
}

}  // namespace fv
