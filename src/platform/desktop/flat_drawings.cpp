#include "platform/desktop/flat_drawings.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "platform/desktop/outside_programs.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/metafiles/flat_svg.h"

namespace fv {

// A wall map comes onto the page much smaller than it is, and icons are made larger there.
static int dotsFor(Size size, int dotsPerInch) {
  static constexpr int SmallestSheet = 2 * 2540, LargestSheet = 14 * 2540;
  const int side = std::max({1, size.width, size.height});
  return std::max(1, int(std::int64_t(dotsPerInch) * std::clamp(side, SmallestSheet, LargestSheet) / side));
}

// The interpreter keeps to the bounding box only where the first line says that the file is encapsulated. Many programs
// leave that out, and their pictures would come as whole pages.
static std::vector<std::uint8_t> calledEncapsulated(Bytes file) {
  static constexpr std::string_view FirstLine = "%!PS-Adobe-3.0 EPSF-3.0";
  const std::size_t end = std::min(asText(file).find_first_of("\r\n"), file.size());
  std::vector<std::uint8_t> called(FirstLine.begin(), FirstLine.end());
  called.insert(called.end(), file.begin() + std::ptrdiff_t(end), file.end());
  return called;
}

std::optional<DrawnFile> readDrawing(Bytes file, DrawingFile kind, int dotsPerInch) {
  if (kind == DrawingFile::Eps) {
    const auto pdf = runOutside(OutsideTask::EpsToPdf, calledEncapsulated(file), "eps");
    return pdf ? readDrawing(*pdf, DrawingFile::Pdf, dotsPerInch) : std::nullopt;
  }
  const bool svg = kind == DrawingFile::Svg;
  const std::string_view extension = svg ? "svg" : "pdf";
  const auto flat = runOutside(svg ? OutsideTask::FlattenSvg : OutsideTask::FlattenPdf, file, extension);
  if (!flat) return std::nullopt;
  const double unitsPerInch = svg ? 96 : 72;
  DrawnFile drawn;
  drawn.size = sizeOfFlatSvg(*flat, unitsPerInch);
  if (drawn.size == Size()) return std::nullopt;
  drawn.metafile = metafileOfFlatSvg(*flat, unitsPerInch);
  if (drawn.metafile) return drawn;
  drawn.dotsPerInch = dotsFor(drawn.size, dotsPerInch);
  const auto drawing =
      runOutside(svg ? OutsideTask::SvgToPng : OutsideTask::PdfToPicture, file, extension, drawn.dotsPerInch);
  const std::optional<Picture> picture = drawing ? readPicture(*drawing) : std::nullopt;
  if (!picture || picture->frames.empty()) return std::nullopt;
  drawn.bitmap = picture->frames[0].image;
  drawn.metafile = metafileOfFlatSvg(*flat, unitsPerInch, &drawn.bitmap);
  if (drawn.metafile) drawn.bitmap = {};
  return drawn;
}

}  // namespace fv
