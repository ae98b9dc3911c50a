/*
 * Shows a still picture, an animation of several frames or one picture that moves into view over a
 * background. show, bring and play each start afresh through begin; from then on advance changes
 * the state by one step and tells how long to wait, and paint draws the state without changing its
 * progress. The two share the area that was painted last, because the length of a move depends on
 * the room it has. Places and lengths are worked out anew from that area each time, so a step
 * counter and a pass counter are all that a move has to remember.
 */
#include "frame/dialog_kit/moving_picture.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/desktop/look/theme.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

// ---- Places

static bool isSlide(PictureMove move) { return move <= PictureMove::Right; }
static bool isUpright(PictureMove move) { return move == PictureMove::Up || move == PictureMove::Down; }

// The margin is rounded down, so that the picture begins on a whole pixel: 50 wide in an area of
// 101, it stands 25 from the left and not 25.5.
static RectF inTheMiddle(const Image& picture, const Rect& area, double scale) {
  const double width = picture.width() * scale, height = picture.height() * scale;
  const double left = area.left + std::floor((area.width() - width) / 2);
  const double top = area.top + std::floor((area.height() - height) / 2);
  return {left, top, left + width, top + height};
}

// A picture of 200 x 100 in an area of 100 x 100 is scaled by min(1, 0.5, 1) and becomes 100 x 50.
// The check for a null picture also keeps its size of zero out of the divisions.
static RectF fitted(const Image& picture, const Rect& area) {
  if (picture.isNull()) return {};
  return inTheMiddle(picture, area,
                     std::min({1., double(area.width()) / picture.width(), double(area.height()) / picture.height()}));
}

// What slides may be longer than the area, which then shows one part after the other.
static RectF slidePlace(const Image& picture, const Rect& area, PictureMove move) {
  // Just the side across the way must fit: 200 x 600 going up through 100 x 100 becomes 100 x 300.
  // The picture must not be null here, which begin sees to by dropping such frames.
  const double across =
      isUpright(move) ? double(area.width()) / picture.width() : double(area.height()) / picture.height();
  return inTheMiddle(picture, area, std::min(1., across));
}

static void draw(Surface& surface, const Image& picture, const RectF& place) {
  if (!picture.isNull()) surface.image(place, picture, {0, 0, picture.width(), picture.height()});
}

static void drawPart(Surface& surface, const Image& picture, const RectF& place, const RectF& part) {
  if (part.width() <= 0 || part.height() <= 0) return;
  const int level = surface.save();
  surface.clipRect(part);
  draw(surface, picture, place);
  surface.restore(level);
}

// ---- Slides

namespace {

// Measured along its way as if it went up or left; down and right are the mirror image.
struct Slide {
  PictureMove move;
  Rect area;
  RectF place;           // across its way
  double picture, room;  // along it
  double begin, length;

  // The way leads from begin to an end that is -picture when it goes out of sight, else room -
  // picture. With a room of 100 and a picture of 300 that is from 0 to -200, a length of 200; from
  // outside it starts at 100 and the length is 300. A short picture that starts inside gets a
  // negative length, which counts as covered at once. The members are initialized in the order of
  // their declaration, and each builds on those before it.
  Slide(const Image& image, const Rect& within, PictureMove kind, const MoveOptions& options)
      : move(kind),
        area(within),
        place(slidePlace(image, within, kind)),
        picture(isUpright(kind) ? place.height() : place.width()),
        room(isUpright(kind) ? within.height() : within.width()),
        begin(options.fromOutside ? room : 0),
        length(begin - (options.leaves || options.endless ? -picture : room - picture)) {
    if (options.uncovers) length = picture;
  }

  // For down and right the distances count from the far edge: in a room of 100, 0 to 30 becomes 70
  // to 100. The ends are swapped first so that from stays the smaller one.
  RectF between(double from, double to) const {
    if (move == PictureMove::Down || move == PictureMove::Right) {
      std::swap(from, to);
      from = room - from;
      to = room - to;
    }
    return isUpright(move) ? RectF(place.left, area.top + from, place.right, area.top + to)
                           : RectF(area.left + from, place.top, area.left + to, place.bottom);
  }
  RectF at(double offset) const { return between(offset, offset + picture); }
};

}  // namespace

static void paintSlide(Surface& surface, const Image& image, const Slide& slide, const MoveOptions& options, int at,
                       int pass) {
  if (options.uncovers) {
    // The picture lies still at its end, and the visible part grows from the edge of the room by
    // at pixels, until at equals the picture's length.
    const double whole = slide.room - slide.picture;  // where a picture lies that has arrived
    return drawPart(surface, image, slide.at(whole), slide.between(slide.room - at, slide.room));
  }
  const double offset = slide.begin - at;
  if (options.endless) {
    // With a picture of 40, a room of 100 and an offset of -10, copies stand at -10, 30 and 70.
    for (double copy = offset; copy < slide.room; copy += slide.picture) draw(surface, image, slide.at(copy));
    return;
  }
  const bool fills = slide.at(0) == RectF(slide.area);
  if (options.passes < 2 || !fills) return draw(surface, image, slide.at(offset));
  // One strip a pass
  const Rect& area = slide.area;
  // With four passes over a width of 200, the third pass shows strips 0 to 2, that is 0 to 100,
  // already in place, while the strip from 100 to 150 slides in. Strips lie side by side across
  // the way, and pass counts from 1.
  const auto strips = [&](int from, int to) {
    const double width = double(area.width()) / options.passes, height = double(area.height()) / options.passes;
    return isUpright(slide.move) ? RectF(area.left + from * width, area.top, area.left + to * width, area.bottom)
                                 : RectF(area.left, area.top + from * height, area.right, area.top + to * height);
  };
  drawPart(surface, image, RectF(area), strips(0, pass - 1));
  drawPart(surface, image, slide.at(offset), strips(pass - 1, pass));
}

// ---- Boxes and fades

// One picture never shines through the clear parts of the other.
static void paintBox(Surface& surface, const Image& image, const Image& background, const Rect& area, PictureMove move,
                     int at) {
  const RectF place = fitted(image, area);
  const double x = (place.left + place.right) / 2, y = (place.top + place.bottom) / 2;
  const RectF box = move == PictureMove::GrowingBox
                        ? RectF(x - at, y - at, x + at, y + at)
                        : RectF(place.left + at, place.top + at, place.right - at, place.bottom - at);
  const int level = surface.save();
  // The background is kept out of the box, and the picture is then clipped to it. An empty or
  // inverted box, as at the start of growing, excludes nothing.
  if (box.width() > 0 && box.height() > 0) surface.clipRect(box, ClipMode::Exclude);
  draw(surface, background, fitted(background, area));
  surface.restore(level);
  drawPart(surface, image, place, box);
}

// Scales all four bytes of a pixel alike, as premultiplied colors need. Pictures of another depth
// come back unchanged and so appear at once.
static Image withOpacity(Image picture, int percent) {
  for (int y = 0; picture.bits() == 32 && y < picture.height(); ++y) {
    std::uint8_t* row = picture.row(y);
    for (int i = 0; i < picture.stride(); ++i) row[i] = std::uint8_t(row[i] * percent / 100);
  }
  return picture;
}

// ---- What is shown

void MovingPicture::begin(std::vector<PictureFrame> frames, int repeats) {
  // What remains can be measured without a check for null. If nothing remains, paint says that
  // there is no preview and hasArrived is true.
  std::erase_if(frames, [](const PictureFrame& frame) { return frame.image.isNull(); });
  frames_ = std::move(frames);
  repeats_ = frames_.size() > 1 ? repeats : 1;
  frame_ = 0;
  move_.reset();
  begun_ = false;
}

void MovingPicture::show(Image picture) { begin({{std::move(picture)}}, 1); }

void MovingPicture::bring(Image picture, PictureMove move, const MoveOptions& options) {
  show(std::move(picture));
  // Must follow show, since begin clears the move.
  move_ = {move, options};
}

void MovingPicture::play(const Picture& animation) {
  static constexpr int Shortest = 20, Usual = 100;  // milliseconds; what names less is played like this by browsers
  std::vector<PictureFrame> frames = animation.frames;
  for (PictureFrame& frame : frames) {
    if (frame.milliseconds < Shortest) frame.milliseconds = Usual;
  }
  begin(std::move(frames), animation.repeats);
}

// ---- How it goes on

Rect MovingPicture::area() const {
  const Image& picture = frames_[0].image;
  return painted_.empty() ? Rect{0, 0, picture.width(), picture.height()} : painted_;
}

int MovingPicture::moveLength() const {
  const RectF place = fitted(frames_[0].image, area());
  // A growing box is done when it reaches the farther sides, a shrinking one when the nearer sides
  // meet: for a place of 100 x 60 that is after 50 and after 30 pixels.
  switch (move_->kind) {
    case PictureMove::GrowingBox:
      return int(std::ceil(std::max(place.width(), place.height()) / 2));
    case PictureMove::ShrinkingBox:
      return int(std::ceil(std::min(place.width(), place.height()) / 2));
    case PictureMove::Fade:
      return 100;
    default:
      return int(std::ceil(Slide(frames_[0].image, area(), move_->kind, move_->options).length));
  }
}

bool MovingPicture::hasArrived() const {
  if (frames_.empty()) return true;
  // The last frame of the last round stays. With repeats_ at 0 this is never true, so the
  // animation goes on for ever.
  if (!move_) return repeats_ == 1 && frame_ + 1 == frames_.size();
  const MoveOptions& options = move_->options;
  return !options.endless && !options.next && move_->pass >= options.passes && move_->at >= moveLength();
}

void MovingPicture::nextFrame() {
  if (++frame_ < frames_.size()) return;
  frame_ = 0;
  // advance does not come here from the last frame of the last round, so the count cannot fall
  // from 1 to 0, which would mean for ever.
  if (repeats_ > 0) --repeats_;
}

void MovingPicture::moveOn() {
  Move& now = *move_;
  const int length = moveLength();
  if (now.options.endless && isSlide(now.kind)) {
    // From outside, with a room of 100 and a picture of 40, the length is 140. On reaching it at
    // goes back to 100 and not to 0, so the empty start is not seen again.
    now.at += now.options.step;
    // By then the copy behind it stands where it was itself
    if (now.at >= length) now.at -= int(Slide(frames_[0].image, area(), now.kind, now.options).picture);
  } else if (now.at < length) {
    now.at = std::min(now.at + now.options.step, length);
  } else {
    beginPass();
  }
}

void MovingPicture::beginPass() {
  static constexpr PictureMove Opposite[] = {PictureMove::Down, PictureMove::Up, PictureMove::Right, PictureMove::Left};
  Move& now = *move_;
  now.at = 0;
  ++now.pass;
  if (now.options.next) {
    // After growing, the picture hides the background, so the background is exchanged and the box
    // shrinks to reveal it. After shrinking, the picture is gone and is itself exchanged. Either
    // way the new image comes in where it cannot be seen yet.
    const bool grown = now.kind == PictureMove::GrowingBox;
    now.kind = grown ? PictureMove::ShrinkingBox : PictureMove::GrowingBox;
    (grown ? now.options.background : frames_[0].image) = now.options.next();
  } else if (now.options.turns && isSlide(now.kind)) {
    now.kind = Opposite[int(now.kind)];
  }
}

int MovingPicture::advance() {
  // The first call moves nothing and just gives the time of what is already on the screen.
  if (std::exchange(begun_, true) && !hasArrived()) move_ ? moveOn() : nextFrame();
  if (hasArrived()) return 0;
  if (!move_) return frames_[frame_].milliseconds;
  const MoveOptions& options = move_->options;
  // at is 0 at the start of each pass, so the longer or shorter first wait applies to later passes
  // too.
  return move_->at == 0 && options.firstInterval > 0 ? options.firstInterval : options.interval;
}

// ---- How it looks

void MovingPicture::paint(Surface& surface, const Rect& area) const {
  if (frames_.empty()) {
    return surface.label(area, LoadStringRes(StringId::NoPreview), theme()[Role::TextSoft],
                         {.align = LabelAlign::Center});
  }
  // Kept for advance, which has no surface to measure. Before the first painting, area falls back
  // to the size of the picture.
  painted_ = area;
  const Image& picture = frames_[frame_].image;
  if (!move_) return draw(surface, picture, fitted(picture, area));

  const auto& [kind, options, at, pass] = *move_;
  const int level = surface.save();
  surface.clipRect(area);
  if (kind == PictureMove::GrowingBox || kind == PictureMove::ShrinkingBox) {
    paintBox(surface, picture, options.background, area, kind, at);
  } else {
    draw(surface, options.background, fitted(options.background, area));
    if (kind == PictureMove::Fade) {
      draw(surface, withOpacity(picture, at), fitted(picture, area));
    } else {
      paintSlide(surface, picture, Slide(picture, area, kind, options), options, at, pass);
    }
  }
  surface.restore(level);
}

}  // namespace fv
