#include "dialogs/wizards/tone_sheet.h"

#include <algorithm>

#include "drawing/print_state.h"
#include "drawing/printing/print_job.h"
#include "drawing/printing/print_marks.h"
#include "drawing/printing/printer_device.h"
#include "exchange/files/file_preview.h"
#include "platform/graphics/pixels/image_operations.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/value_scope.h"

namespace fv {

namespace {

constexpr double TitleSize = 14, TextSize = 7, Gap = 9;  // points
constexpr double Head = 2 * Gap + TitleSize + TextSize, BelowPicture = TextSize + 3;

struct Grid {
  int columns = 0, rows = 0;
};
constexpr Grid Grids[] = {{3, 8}, {4, 6}, {6, 4}, {8, 3}};

// What is left of the area for one picture.
RectF cellOf(const RectF& area, const Grid& grid, int cell, double point) {
  const double width = (area.width() + Gap * point) / grid.columns, height = (area.height() + Gap * point) / grid.rows;
  const double left = area.left + cell % grid.columns * width, top = area.top + cell / grid.columns * height;
  return {left, top, left + width - Gap * point, top + height - (Gap + BelowPicture) * point};
}

// How wide a picture of that proportion becomes.
double widthIn(const RectF& area, const Grid& grid, double proportion, double point) {
  const RectF cell = cellOf(area, grid, 0, point);
  return std::min(cell.width(), cell.height() * proportion);
}

Grid bestGrid(const RectF& area, double proportion, double point) {
  return std::ranges::max(Grids, {}, [&](const Grid& grid) { return widthIn(area, grid, proportion, point); });
}

bool fitsBetterWide(double proportion) {
  constexpr double Margin = 18, TwipsInPoint = 20;
  const auto width = [&](double across, double down) {
    const RectF area(Margin, Margin + Head, across / TwipsInPoint - Margin, down / TwipsInPoint - Margin);
    return widthIn(area, bestGrid(area, proportion, 1), proportion, 1);
  };
  const auto [first, second] = jobPaper().size;
  const double narrow = std::min(first, second), wide = std::max(first, second);
  return width(wide, narrow) > width(narrow, wide);
}

void drawCentered(Surface& surface, const RectF& above, std::string_view text, double points) {
  const LetterLine line = sheetLine(surface, text, points);
  const double point = surface.facts().dotsPerInchX / 72;
  line.draw(surface, {(above.left + above.right - line.width()) / 2, above.bottom + (points + 1) * point});
}

void drawSheet(Surface& surface, const PhotoPart& photo, const std::string& title, std::optional<int> coarse) {
  const DeviceFacts facts = surface.facts();
  const double point = facts.dotsPerInchX / 72;
  const RectF whole(0, 0, facts.size.width, facts.size.height);
  drawCentered(surface, {whole.left, whole.top, whole.right, whole.top + Gap * point}, title, TitleSize);
  drawCentered(surface, {whole.left, whole.top, whole.right, whole.top + (Gap + TitleSize + 3) * point},
               LoadStringRes(StringId::BBrightnessCContrast), TextSize);

  const RectF area(Gap * point, (Head + Gap) * point, whole.right - Gap * point, whole.bottom - Gap * point);
  const Grid grid = bestGrid(area, photo.proportion(), point);
  const RectF first = cellOf(area, grid, 0, point);
  static constexpr double FinestDots = 300;  // to an inch; a printer's raster shows no more
  const double detail = std::min(1., FinestDots / facts.dotsPerInchX);
  const Image plain = photo.image({int(first.width() * detail), int(first.height() * detail)});
  if (plain.isNull()) return;
  for (int variant = 0; variant < ToneName::Steps; ++variant) {
    const ToneName name = coarse ? ToneName{*coarse, variant} : ToneName{variant, 0};
    const Tone tone = toneOf(name);
    const RectF cell = cellOf(area, grid, variant, point);
    const Rect box{int(cell.left), int(cell.top), int(cell.right), int(cell.bottom)};
    const Rect place = FitRectToAspect(box, plain.width(), plain.height());
    surface.image(place, withBrightness(plain, tone.brightness, tone.contrast), {0, 0, plain.width(), plain.height()});
    drawCentered(surface, place,
                 formatText(StringId::ValueBC, {name.coarse, 'A' + name.fine, tone.brightness, tone.contrast}),
                 TextSize);
  }
}

}  // namespace

bool printTones(const PhotoPart& photo, const std::string& title, std::optional<int> coarse) {
  const ValueScope turned(printState().printer.landscape, fitsBetterWide(photo.proportion()));
  return PrintPages(title, 1,
                    [&](const DrawContext& context, int) { drawSheet(context.surface, photo, title, coarse); });
}

}  // namespace fv
