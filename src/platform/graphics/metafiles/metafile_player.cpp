/*
 * Sets up the mapping from a metafile's coordinates to the target and feeds the records one by one
 * to the function for its kind, which works on one lasting canvas and object table. Records
 * therefore have to come in the metafile's order. When there are flood fills, a second drawing
 * runs in step with the real one; each fill's area is found there and painted here.
 */
#include "platform/graphics/metafiles/metafile_player.h"

#include <cmath>

#include "platform/graphics/metafiles/metafile_flood_fill.h"
#include "platform/graphics/metafiles/metafile_objects.h"

namespace fv {

namespace {

Matrix between(const RectF& from, const RectF& to) {
  const double x = from.width() == 0 ? 1 : to.width() / from.width(),
               y = from.height() == 0 ? 1 : to.height() / from.height();
  // From 10..20 to 100..300 the scale is 20 and the shift 100 - 10 * 20 = -100, so 10 lands on 100
  // and 20 on 300.
  return {x, 0, 0, y, to.left - from.left * x, to.top - from.top * y};
}

PointF pixelsPerMillimeter(const Metafile& metafile) {
  const Size pixels = metafile.device, length = metafile.deviceMillimeters;
  // Falls back to 96 dots per inch, about 3.78 pixels per millimeter, when a size is below 1. A
  // device 1920 pixels and 480 millimeters wide gives 4.
  if (pixels.width < 1 || pixels.height < 1 || length.width < 1 || length.height < 1) return {96 / 25.4, 96 / 25.4};
  return {double(pixels.width) / length.width, double(pixels.height) / length.height};
}

// From the device that the metafile was made for. The window of a Windows metafile fills its box, whose corner is the
// device's.
Matrix deviceToTarget(const Metafile& metafile, const RectF& target) {
  if (metafile.kind != MetafileKind::Enhanced) return {1, 0, 0, 1, target.left, target.top};
  const PointF density = pixelsPerMillimeter(metafile);
  const Rect& frame = metafile.frame;
  // The frame is in hundredths of a millimeter: 21000 at 4 pixels per millimeter is pixel 840.
  return between({frame.left * density.x / 100, frame.top * density.y / 100, frame.right * density.x / 100,
                  frame.bottom * density.y / 100},
                 target);
}

}  // namespace

struct MetafilePlayer::State {
  MetafileCanvas canvas;
  MetafileObjects objects;
  bool enhanced;
};

MetafilePlayer::MetafilePlayer(Surface& surface, const Metafile& metafile, const RectF& target)
    : state_(new State{{surface, deviceToTarget(metafile, target), pixelsPerMillimeter(metafile)},
                       MetafileObjects(metafile.handles),
                       metafile.kind == MetafileKind::Enhanced}) {
  if (state_->enhanced) return;
  const Rect& box = metafile.bounds;  // records may name another window
  MetafileCanvas::State& now = state_->canvas.now;
  now.mapMode = MetafileCanvas::Anisotropic;
  now.viewportExtent = {target.width(), target.height()};
  const bool sized = box.width() != 0 && box.height() != 0;
  // A box without width or height gives no scale, so one unit becomes one of the target's.
  now.windowExtent = sized ? PointF(box.width(), box.height()) : now.viewportExtent;
  now.windowOrigin = {double(box.left), double(box.top)};
  state_->canvas.boxesTakeEdges = false;
}

MetafilePlayer::~MetafilePlayer() = default;

bool MetafilePlayer::play(Bytes record) {
  return (state_->enhanced ? playEnhancedRecord : playWindowsRecord)(state_->canvas, state_->objects, record);
}

void MetafilePlayer::fillRegion(const Path& area) {
  if (!area.empty()) state_->canvas.fillRegion(area, state_->canvas.now.brush);
}
Matrix MetafilePlayer::mapping() const { return state_->canvas.toSurface(); }

bool playMetafile(Surface& surface, const Metafile& metafile, const RectF& target,
                  const std::function<bool()>& goesOn) {
  MetafilePlayer player(surface, metafile, target);
  std::optional<FloodFiller> filler;
  if (hasFloodFills(metafile)) filler.emplace(metafile, target);
  bool whole = true;
  std::size_t position = 0;
  while (const std::optional<MetafileRecord> record = metafile.next(position)) {
    if (goesOn && !goesOn()) return false;
    // A fill goes to neither play: the filler colors its own picture within fill, and the player
    // paints the area that comes back.
    if (const auto fill = filler ? floodFillOf(metafile, *record) : std::nullopt) {
      player.fillRegion(filler->fill(*fill));
      continue;
    }
    if (filler) filler->play(record->bytes);
    // Plays first and combines after, so that one failed record does not keep the later ones from
    // being drawn.
    whole = player.play(record->bytes) && whole;
  }
  return whole;
}

}  // namespace fv
