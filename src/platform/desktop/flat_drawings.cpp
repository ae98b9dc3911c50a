#include "platform/desktop/flat_drawings.h"

#include "platform/desktop/outside_programs.h"
#include "platform/graphics/flat_svg.h"
#include "platform/graphics/imaging.h"

namespace fv {

std::optional<DrawnFile> readDrawing(Bytes file, DrawingFile kind, int dotsPerInch) {
  if (kind == DrawingFile::Eps) {
    const auto pdf = runOutside(OutsideTask::EpsToPdf, file, "eps");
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
  const auto png = runOutside(svg ? OutsideTask::SvgToPng : OutsideTask::PdfToPng, file, extension, dotsPerInch);
  const std::optional<Picture> picture = png ? readPicture(*png) : std::nullopt;
  if (!picture || picture->frames.empty()) return std::nullopt;
  drawn.bitmap = picture->frames[0].image;
  return drawn;
}

}  // namespace fv
