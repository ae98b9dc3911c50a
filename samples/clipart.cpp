/*
 * Turns a folder of SVG drawings into Windows metafiles and lists them in a gallery. Each
 * subfolder becomes a category of the same name, with its pictures in a folder of that name beside
 * the gallery. The gallery is the one that the browser has open, so it is made new before
 * categories and pictures are added, and saved again at the end.
 */
#include "clipart.h"

#include <cstdio>

#include "companions/browser_state.h"
#include "companions/gallery.h"
#include "platform/desktop/flat_drawings.h"
#include "platform/files/folders.h"
#include "platform/graphics/metafiles/metafile_player.h"
#include "shared/paths.h"

namespace fv::samples {

// Browsing and dragging then need no other program.
static bool makeMetafile(const std::string& drawing, const std::string& path) {
  std::vector<std::uint8_t> svg;
  if (readWholeFile(drawing, svg) != FileError::None) return false;
  const std::optional<DrawnFile> drawn = readDrawing(svg, DrawingFile::Svg);
  // A drawing that was read but yields no metafile counts as a failure too.
  return drawn && drawn->metafile &&
         replaceWholeFile(path, writeMetafile(windowsMetafile(*drawn->metafile))) == FileError::None;
}

bool makeClipart(const std::string& drawings, const std::string& folder) {
  using namespace companions;
  const std::string path = joinPath(folder, "Folvanta Clipart.GAL");
  browserState().relativePaths = true;  // the folder may lie anywhere
  newGallery();
  // Saving the empty gallery first shows whether the folder can be written before any drawing is
  // converted.
  if (!saveGallery(path)) return false;
  for (const FileInfo& category : listFolder(drawings)) {
    const std::string target = joinPath(folder, category.name);
    makeFolder(target);
    addCategory(category.name);
    std::vector<std::string> pictures;
    for (const FileInfo& drawing : listFolder(joinPath(drawings, category.name))) {
      const std::string source = joinPath(joinPath(drawings, category.name), drawing.name);
      // Only the last ending is replaced: Balloons.svg becomes Balloons.wmf. The path is listed
      // before the file exists, which does no harm, since a failure ends everything before the
      // list is used.
      pictures.push_back(joinPath(target, drawing.name.substr(0, drawing.name.rfind('.')) + ".wmf"));
      if (makeMetafile(source, pictures.back())) continue;
      std::fprintf(stderr, "%s cannot be made into a metafile; is rsvg-convert there?\n", source.c_str());
      return false;
    }
    addPictures(pictures);
  }
  // Any number of browsers share a gallery that none of them may change.
  return saveGallery(path) && setReadOnly(path, true) == FileError::None;
}

}  // namespace fv::samples
