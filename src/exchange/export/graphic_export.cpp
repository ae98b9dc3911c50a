#include "exchange/export/graphic_export.h"

#include <algorithm>

#include "exchange/export/eps_export.h"
#include "exchange/pictures/graphic_types.h"
#include "model/publication.h"
#include "platform/files/files.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/paper/pdf_document.h"
#include "shared/busy_cursor.h"
#include "shared/file_io.h"
#include "shared/progress_meter.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static bool write(const std::string& path, Bytes file) {
  return !file.empty() && retryWhenFull([&] { return replaceWholeFile(path, file); }) == FileError::None;
}

static bool exportBitmap(const std::string& path, PictureFormat format, const ExportedObjects& objects,
                         int dotsPerInch) {
  const Image image = objects.bitmap(dotsPerInch);
  SetProgress(50);
  PictureOptions options{.format = format, .dotsPerInchX = double(dotsPerInch), .dotsPerInchY = double(dotsPerInch)};
  if (format == PictureFormat::Gif) options.bitsPerPixel = 8, options.dither = true;
  return !image.isNull() && write(path, writePicture(image, options));
}

// Text stays text.
static bool exportPdf(const std::string& path, const ExportedObjects& objects) {
  const PageFormat format = objects.pageFormat();
  const std::unique_ptr<PageDocument> document = makePdfDocument(path, format, documentName(*openPublication()));
  if (!document->startPage()) return false;
  objects.draw(document->surface(), int(format.dotsPerInch));
  return document->endPage() && document->finish();
}

static bool exportAs(const std::string& extension, const std::string& path, const ExportedObjects& objects,
                     int dotsPerInch) {
  static constexpr std::pair<std::string_view, PictureFormat> Bitmaps[] = {
      {"bmp", PictureFormat::Bmp}, {"gif", PictureFormat::Gif}, {"jpg", PictureFormat::Jpeg},
      {"pcx", PictureFormat::Pcx}, {"png", PictureFormat::Png}, {"tif", PictureFormat::Tiff}};
  const auto bitmap = std::ranges::find_if(Bitmaps, [&](const auto& row) { return sameText(row.first, extension); });
  if (bitmap != std::end(Bitmaps)) return exportBitmap(path, bitmap->second, objects, dotsPerInch);
  if (sameText(extension, "emf")) return write(path, writeMetafile(objects.metafile(MetafileKind::Enhanced)));
  if (sameText(extension, "wmf")) return write(path, writeMetafile(objects.metafile(MetafileKind::Placeable)));
  if (sameText(extension, "pdf")) return exportPdf(path, objects);
  return sameText(extension, "eps") && ExportEpsFile(path, objects, dotsPerInch);
}

bool ExportGraphic(const std::string& path, const GraphicType& type, ExportScope scope, int dotsPerInch) {
  const BusyScope busy;
  const ProgressScope progress(StringId::CreatingExportFile, 100);
  const ExportedObjects objects(scope);
  SetProgress(5);
  return !objects.empty() && exportAs(type.fileExtension(), path, objects, dotsPerInch);
}

}  // namespace fv
