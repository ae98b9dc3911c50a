#include "exchange/export/eps_export.h"

#include <cmath>

#include "docfile/preferences.h"
#include "drawing/print_state.h"
#include "drawing/printing/missing_pictures.h"
#include "drawing/printing/object_printing.h"
#include "model/publication.h"
#include "platform/files/files.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/paper/postscript_surface.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv {

// ---- The printed page

static bool printObjects(const std::string& path, const ExportedObjects& objects) {
  const PlainPrinting plain;
  const PageFormat format = objects.pageFormat();
  const std::unique_ptr<PageDocument> document =
      makePostScriptDocument(path, format, {.title = openPublication()->name, .encapsulated = true});
  if (!document->startPage()) return false;
  Surface& surface = document->surface();
  ObjectPrinting printing(surface, {});
  objects.draw(
      {surface, objects.mapping(int(format.dotsPerInch)), DrawTarget::Paper, {.full = true, .allVisible = true}},
      [&](const DrawContext& context, PageObject& object, const auto& draw) {
        printing.PrintObject(context, object, draw);
        return true;
      });
  return document->endPage() && document->finish();
}

bool ExportEpsFile(const std::string& path, const ExportedObjects& objects, int previewDotsPerInch) {
  const TempFile printed = MakeTempFileName();
  if (printed.path.empty()) return false;
  constexpr double PointTwips = 20;
  EpsRewriting rewriting{.options = programOptions().epsHeader,
                         .right = int(std::ceil(objects.area().width() / PointTwips)),
                         .top = int(std::ceil(objects.area().height() / PointTwips))};
  std::vector<std::uint8_t> preview;
  if (rewriting.options & EpsRewriting::Preview) {
    preview = writePicture(objects.bitmap(previewDotsPerInch), {.format = PictureFormat::Tiff,
                                                                .palette = {},
                                                                .dotsPerInchX = double(previewDotsPerInch),
                                                                .dotsPerInchY = double(previewDotsPerInch)});
    rewriting.preview = preview;
  }
  const bool good = printObjects(printed.path, objects) && RewriteEpsOutput(printed.path, path, rewriting);
  removeFile(printed.path);
  tellMissingPictures();
  return good;
}

// ---- The file to be placed

namespace {

constexpr std::size_t HeaderSize = 32;

class LineChanges {
 public:
  explicit LineChanges(const EpsRewriting& rewriting)
      : rewriting_(rewriting),
        box_(true),
        setup_(rewriting.options & EpsRewriting::PageSetup),
        test_(rewriting.options & EpsRewriting::DeviceTest) {}

  // A whole line, without its end.
  void change(std::string& line) {
    constexpr std::string_view Box = "%%BoundingBox:", Setup = "%%BeginPageSetup", Test = "ge{! T}";
    if (behindSetup_ && !line.empty()) {
      line.resize(std::min(line.find(':'), line.size()));
      behindSetup_ = false;
    } else if (box_ && line.starts_with(Box)) {
      line = std::string(Box) +
             fillPattern(" %d %d %d %d", {rewriting_.left, rewriting_.bottom, rewriting_.right, rewriting_.top});
      box_ = false;
    } else if (setup_ && line.starts_with(Setup)) {
      behindSetup_ = true;
      setup_ = false;
    } else if (const std::size_t at = test_ ? line.find(Test) : line.npos; at != line.npos) {
      line[at + Test.size() - 2] = 'F';
      test_ = false;
    }
  }

 private:
  const EpsRewriting& rewriting_;
  bool box_, setup_, test_;  // still to be found
  bool behindSetup_ = false;
};

// Hands on what a file has, line by line; of one without line ends in large pieces.
template <class Take>
FileError forEachLine(FileHandle file, const Take& take) {
  std::vector<std::uint8_t> block(1 << 16);
  std::string rest;
  for (std::size_t count = 1; count > 0;) {
    const FileError error = readFile(file, block, count);
    if (error != FileError::None) return error;
    rest += asText(block).substr(0, count);
    std::size_t start = 0;
    for (std::size_t end; (end = rest.find_first_of("\r\n", start)) != rest.npos; start = end + 1) {
      if (!take(rest.substr(start, end - start), rest.substr(end, 1))) return FileError::WriteFault;
    }
    rest.erase(0, start);
    if ((count == 0 || rest.size() > block.size()) && !rest.empty()) {
      if (!take(std::exchange(rest, {}), "")) return FileError::WriteFault;
    }
  }
  return FileError::None;
}

std::vector<std::uint8_t> binaryHeader(std::size_t postScript, std::size_t preview) {
  ByteWriter header;
  header.u32(0xC6D3D0C5);
  header.u32(HeaderSize), header.u32(std::uint32_t(postScript));
  header.u32(0), header.u32(0);  // no metafile
  header.u32(std::uint32_t(HeaderSize + postScript)), header.u32(std::uint32_t(preview));
  header.u16(0xFFFF);  // no checksum
  header.u16(0);
  return std::move(header.bytes);
}

}  // namespace

bool RewriteEpsOutput(const std::string& printed, const std::string& path, const EpsRewriting& rewriting) {
  File from, to;
  FileReplacement target(path);
  if (openFile(printed, FileAccess::Read, from) != FileError::None || target.error() != FileError::None ||
      openFile(target.path(), FileAccess::Write, to) != FileError::None) {
    return false;
  }
  const bool withPreview = (rewriting.options & EpsRewriting::Preview) && !rewriting.preview.empty();
  const auto put = [&to](Bytes bytes) { return writeFile(to, bytes) == FileError::None; };
  if (withPreview && !put(std::vector<std::uint8_t>(HeaderSize))) return false;
  LineChanges changes(rewriting);
  std::size_t written = 0;
  std::string waiting;
  const auto send = [&] {
    written += waiting.size();
    const bool good = put(asBytes(waiting));
    waiting.clear();
    return good;
  };
  const FileError error = forEachLine(from, [&](std::string line, const std::string& end) {
    changes.change(line);
    waiting += line + end;
    return waiting.size() < (1 << 16) || send();
  });
  if (error != FileError::None || !send()) return false;
  if (withPreview) {
    if (!put(rewriting.preview)) return false;
    if (writeFileAt(to, 0, binaryHeader(written, rewriting.preview.size())) != FileError::None) return false;
  }
  to.close();
  return target.commit() == FileError::None;
}

}  // namespace fv
