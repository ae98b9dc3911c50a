#include "drawing/pictures/windows_metafiles.h"

#include "platform/files/files.h"

namespace fv {

static std::optional<Metafile> load(const std::string& path, MetafileKind kind) {
  std::vector<std::uint8_t> bytes;
  if (readWholeFile(path, bytes) != FileError::None) return std::nullopt;
  std::optional<Metafile> metafile = readMetafile(bytes);
  return metafile && metafile->kind == kind ? std::move(metafile) : std::nullopt;
}

std::optional<Metafile> LoadWindowsMetafileFile(const std::string& path, PictureTypeCode type) {
  if (type == PictureTypeCode::WindowsMetafile) return load(path, MetafileKind::Plain);
  if (type == PictureTypeCode::PlaceableMetafile) return load(path, MetafileKind::Placeable);
  return std::nullopt;
}

std::optional<Metafile> LoadEnhMetafileFile(const std::string& path, PictureTypeCode type) {
  const bool enhanced = type == PictureTypeCode::ClipboardMetafile || type == PictureTypeCode::EnhancedMetafile;
  return enhanced ? load(path, MetafileKind::Enhanced) : std::nullopt;
}

}  // namespace fv
