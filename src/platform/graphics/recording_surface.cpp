#include "platform/graphics/recording_surface.h"

#include "platform/files/code_page.h"
#include "platform/files/decimals.h"

namespace fv {

namespace {

// Joins what a line says with blanks.
class Line {
 public:
  explicit Line(std::string_view call) : text_(call) {}

  Line& word(std::string_view word) {
    text_ += ' ', text_ += word;
    return *this;
  }
  Line& number(double value) { return word(numbers({value})); }
  Line& point(PointF p) { return word(numbers({p.x, p.y})); }
  Line& rect(const RectF& r) { return word(numbers({r.left, r.top, r.right, r.bottom})); }
  Line& color(Color c) { return word(hex(c)); }

  Line& pen(const Pen& pen) {
    constexpr std::string_view Styles[] = {"none", "solid", "dotted", "dashed", "dash-dotted", "dash-double-dotted"};
    if (pen.style == PenStyle::None) return *this;
    word("pen").color(pen.color);
    if (pen.width != 1) number(pen.width);
    if (pen.style != PenStyle::Solid) word(Styles[int(pen.style)]);
    return *this;
  }
  Line& brush(const Brush& brush) {
    constexpr std::string_view Styles[] = {"none",   "solid", "horizontal",    "vertical", "falling",
                                           "rising", "cross", "slanted-cross", "pattern"};
    if (brush.style == BrushStyle::None) return *this;
    word("brush").color(brush.color);
    if (brush.style == BrushStyle::Solid) return *this;
    word(Styles[int(brush.style)]);
    if (brush.style == BrushStyle::Pattern) {
      std::string bits;
      for (const std::uint8_t row : brush.pattern) bits += byteText(row);
      word(bits);
    }
    return brush.background.alpha ? word("on").color(brush.background) : *this;
  }
  Line& outline(const Path& path) {
    constexpr std::string_view Steps[] = {"move", "line", "quad", "cubic", "close"};
    constexpr int Points[] = {1, 1, 2, 3, 0};
    const PointF* p = path.points.data();
    for (const Path::Step step : path.steps) {
      word(Steps[int(step)]);
      for (int i = 0; i < Points[int(step)]; ++i) point(*p++);
    }
    return *this;
  }
  Line& picture(const Image& image) {
    return word(std::to_string(image.width()) + "x" + std::to_string(image.height()) + "x" +
                std::to_string(image.bits()));
  }
  Line& rule(BlitRule rule) {
    return rule == BlitRule::SourceCopy ? *this : word("rule").word("0x" + byteText(std::uint32_t(rule) >> 16 & 255));
  }

  std::string take() { return std::move(text_); }

 private:
  static std::string numbers(std::initializer_list<double> values) {
    std::string text;
    for (const double value : values) {
      if (!text.empty()) text += ',';
      appendNumber(text, value);
    }
    return text;
  }
  static std::string byteText(unsigned byte) {
    constexpr char Digits[] = "0123456789abcdef";
    return {Digits[byte >> 4 & 15], Digits[byte & 15]};
  }
  static std::string hex(Color c) {
    return "#" + byteText(c.red) + byteText(c.green) + byteText(c.blue) + (c.alpha == 255 ? "" : byteText(c.alpha));
  }

  std::string text_;
};

std::string quoted(std::string_view text) { return "\"" + std::string(text) + "\""; }

std::string_view modeText(ClipMode mode) { return mode == ClipMode::Exclude ? "exclude" : "clip"; }

}  // namespace

RecordingSurface::RecordingSurface(DeviceFacts facts) : facts_(facts) {}

std::string RecordingSurface::takeCalls() {
  std::string text;
  for (const std::string& call : calls_) text += call + '\n';
  calls_.clear();
  return text;
}

void RecordingSurface::write(std::string line) { calls_.push_back(std::move(line)); }

int RecordingSurface::save() {
  write("save");
  return StatefulSurface::save();
}

void RecordingSurface::restore(int level) {
  write(Line("restore").number(level).take());
  StatefulSurface::restore(level);
}

void RecordingSurface::clipRect(const RectF& rect, ClipMode mode) {
  write(Line(modeText(mode)).rect(rect).take());
  StatefulSurface::clipRect(rect, mode);
}

void RecordingSurface::clipPath(const Path& path, FillRule rule, ClipMode mode) {
  write(Line(modeText(mode)).word("path").outline(path).take());
  StatefulSurface::clipPath(path, rule, mode);
}

void RecordingSurface::clipRegion(const Region& region) {
  Line line("clip region");
  for (const Rect& rect : region.rects()) line.rect(rect);
  write(line.take());
  StatefulSurface::clipRegion(region);
}

void RecordingSurface::resetClip(int level) {
  write(Line("clip of").number(level).take());
  StatefulSurface::resetClip(level);
}

void RecordingSurface::setMapping(const Matrix& m) {
  Line line("mapping");
  for (const double v : {m.a, m.b, m.c, m.d, m.dx, m.dy}) line.number(v);
  write(line.take());
  StatefulSurface::setMapping(m);
}

void RecordingSurface::setRule(PenRule rule) {
  if (rule != this->rule()) write(Line("rule").number(int(rule)).take());
  StatefulSurface::setRule(rule);
}

void RecordingSurface::path(const Path& path, const Pen& pen, const Brush& brush, FillRule) {
  write(Line("path").outline(path).pen(pen).brush(brush).take());
}

void RecordingSurface::polygon(std::span<const PointF> points, const Pen& pen, const Brush& brush, FillRule) {
  Line line("polygon");
  for (const PointF& point : points) line.point(point);
  write(line.pen(pen).brush(brush).take());
}

void RecordingSurface::polyline(std::span<const PointF> points, const Pen& pen) {
  Line line("line");
  for (const PointF& point : points) line.point(point);
  write(line.pen(pen).take());
}

void RecordingSurface::rectangle(const RectF& rect, const Pen& pen, const Brush& brush) {
  write(Line("rectangle").rect(rect).pen(pen).brush(brush).take());
}

void RecordingSurface::image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) {
  Line line("image");
  line.rect(target).picture(picture).rect(source).rule(style.rule);
  if (picture.bits() == 1) line.color(style.foreground).color(style.background);
  write(line.take());
}

void RecordingSurface::maskedImage(const RectF& target, const Image& picture, const Image&, const Rect& source) {
  write(Line("masked image").rect(target).picture(picture).rect(source).take());
}

void RecordingSurface::patternBlit(const RectF& target, const Brush& pattern, BlitRule rule) {
  write(Line("blit").rect(target).brush(pattern).rule(rule).take());
}

void RecordingSurface::text(PointF baseline, std::u32string_view characters, std::span<const double> advances,
                            const Font& font, Color color) {
  Line line("text");
  line.point(baseline).word(quoted(utf8OfCharacters(characters))).word(font.family).number(font.size);
  if (font.weight != 400) line.word("weight").number(font.weight);
  if (font.italic) line.word("italic");
  if (font.widthScale != 1) line.word("width").number(font.widthScale);
  if (font.angle != 0) line.word("angle").number(font.angle);
  if (font.slant != 0) line.word("slant").number(font.slant);
  line.color(color).word("advances");
  for (const double advance : advances) line.number(advance);
  write(line.take());
}

void RecordingSurface::label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) {
  Line line("label");
  line.rect(rect).word(quoted(text)).color(color);
  if (style.align != LabelAlign::Left) line.word(style.align == LabelAlign::Center ? "centre" : "right");
  if (style.bold) line.word("bold");
  write(line.take());
}

Size RecordingSurface::labelSize(std::string_view text, const LabelStyle&, int maxWidth) const {
  constexpr int Width = 6, Height = 12;
  int letters = 0;
  for (const char c : text) letters += (std::uint8_t(c) & 0xC0) != 0x80;
  return {maxWidth > 0 ? std::min(letters * Width, maxWidth) : letters * Width, Height};
}

bool RecordingSurface::postScript(std::string_view code) {
  if (!facts_.takesPostScript) return false;
  write("postscript " + quoted(code));
  return true;
}

}  // namespace fv
