#include "exchange/picture_files.h"

#include <map>
#include <optional>

#include "docfile/picture_streams.h"
#include "model/publication.h"
#include "platform/desktop/flat_drawings.h"
#include "platform/files/eps_files.h"
#include "platform/files/files.h"
#include "platform/graphics/flat_svg.h"
#include "platform/graphics/imaging.h"
#include "shared/session.h"
#include "shared/system_services.h"

namespace fv {

std::string runFileWith(Bytes bytes) {
  if (bytes.empty()) return {};
  const TempFile file = MakeTempFileName();
  return !file.path.empty() && replaceWholeFile(file.path, bytes) == FileError::None ? file.path : std::string();
}

// ---- Copies of what this program does not read

namespace {

struct ReadableCopy {
  FileStamp of;
  std::string path;  // empty: it cannot be converted
};
struct ReadableCopies {
  std::map<std::pair<std::string, int>, ReadableCopy> copies;  // by file and dots an inch
};

}  // namespace

static std::string convertedDrawing(Bytes file, DrawingFile kind, int dotsPerInch) {
  const std::optional<DrawnFile> drawn = readDrawing(file, kind, dotsPerInch);
  if (!drawn) return {};
  if (drawn->metafile) return runFileWith(writeMetafile(*drawn->metafile));
  return runFileWith(writePicture(drawn->bitmap, {.format = PictureFormat::Png,
                                                  .bitsPerPixel = 32,
                                                  .palette = {},
                                                  .dotsPerInchX = double(dotsPerInch),
                                                  .dotsPerInchY = double(dotsPerInch)}));
}

// Where nobody can run it, the preview that it brings along.
static std::string convertedEps(Bytes file, const EpsFile& eps, int dotsPerInch) {
  const std::string drawing = convertedDrawing(file.subspan(eps.start, eps.length), DrawingFile::Eps, dotsPerInch);
  return drawing.empty() ? runFileWith(file.subspan(eps.previewStart, eps.previewLength)) : drawing;
}

static std::vector<std::uint8_t> startOf(const std::string& path) {
  std::vector<std::uint8_t> start(4096);
  File file;
  std::size_t count = 0;
  if (openFile(path, FileAccess::Read, file) == FileError::None) readFile(file, start, count);
  start.resize(count);
  return start;
}

std::string readableFile(const std::string& path, PictureUse use) {
  const std::optional<FileStamp> stamp = fileStamp(path);
  if (!stamp) return {};
  const int dotsPerInch = use == PictureUse::Screen ? 300 : 600;
  auto& copies = session().part<ReadableCopies>().copies;
  const auto known = copies.find({path, dotsPerInch});
  if (known != copies.end() && known->second.of == *stamp) return known->second.path;

  const std::vector<std::uint8_t> start = startOf(path);
  std::string readable = path;
  if (!detectMetafile(start) && !detectPictureFormat(start)) {
    std::vector<std::uint8_t> whole;
    const std::optional<EpsFile> eps = readEpsFile(path);
    const bool read = (eps || looksLikeSvg(start)) && readWholeFile(path, whole) == FileError::None;
    readable = !read ? std::string()
               : eps ? convertedEps(whole, *eps, dotsPerInch)
                     : convertedDrawing(whole, DrawingFile::Svg, dotsPerInch);
  }
  copies[{path, dotsPerInch}] = {*stamp, readable};
  return readable;
}

// ---- The files of picture entries

static std::string storedFile(PictureEntry& entry) {
  if (!entry.baseFile.empty() && fileExists(entry.baseFile)) return entry.baseFile;
  return entry.baseFile = runFileWith(readEmbeddedFile(*openPublication(), entry));
}

std::string workingFileOf(PictureEntry& entry, PictureUse use) {
  if (!openPublication()) return {};
  const bool stored = entry.embeddedFile >= 0;
  const std::string file = stored                   ? storedFile(entry)
                           : fileExists(entry.path) ? entry.path
                                                    : LookUpLinkedFile(entry.path, &entry).path;
  return file.empty() ? file : readableFile(file, use);
}

std::string GetPictureWorkingFile(const PageObject& picture, PictureUse use) {
  PictureEntry* entry = pictureEntryOf(&picture);
  return entry ? workingFileOf(*entry, use) : std::string();
}

void connectPictureFiles(DrawingHooks& hooks) { hooks.pictureFile = GetPictureWorkingFile; }

}  // namespace fv
