#include "platform/graphics/metafiles/metafile_writer.h"

#include <cmath>

#include "platform/files/code_page.h"
#include "platform/graphics/pixels/packed_bitmap.h"

namespace fv {

namespace {

constexpr std::size_t MostObjects = 60'000;

std::uint32_t penStyleOf(PenStyle style) {
  switch (style) {
    case PenStyle::Solid:
      return 0;
    case PenStyle::Dashed:
      return 1;
    case PenStyle::Dotted:
      return 2;
    case PenStyle::DashDotted:
      return 3;
    case PenStyle::DashDoubleDotted:
      return 4;
    case PenStyle::None:
      break;
  }
  return 5;
}

enum BrushKind : std::uint32_t { SolidBrush, NoBrush, HatchedBrush, PatternBrush = 5 };

struct StoredBrush {
  BrushKind kind = SolidBrush;
  std::uint32_t hatch = 0;
  std::vector<std::uint8_t> pattern;  // packed
};

StoredBrush storedBrush(const Brush& brush) {
  StoredBrush stored;
  if (brush.style == BrushStyle::None) stored.kind = NoBrush;
  if (brush.style == BrushStyle::Pattern) {
    IndexedImage cells{{8, 8}, {brush.background, brush.color}, {}};
    for (const std::uint8_t row : brush.pattern) {
      for (int bit = 7; bit >= 0; --bit) cells.numbers.push_back(row >> bit & 1);
    }
    stored.kind = PatternBrush;
    stored.pattern = packBitmap(cells, 1);
  } else if (brush.style > BrushStyle::Solid) {
    stored.kind = HatchedBrush;
    stored.hatch = std::uint32_t(brush.style) - std::uint32_t(BrushStyle::Horizontal);
  }
  return stored;
}

// Points of contours that have lines alone, with whether they are closed.
struct Contour {
  Polygon points;
  bool closed = false;
};

std::vector<Contour> contoursOf(const Path& path) {
  std::vector<Contour> contours;
  const PointF* next = path.points.data();
  for (const Path::Step step : path.steps) {
    if (step == Path::Step::Move || (contours.empty() && step != Path::Step::Close)) contours.emplace_back();
    if (step == Path::Step::Close) {
      if (!contours.empty()) contours.back().closed = true;
    } else {
      contours.back().points.push_back(*next++);
    }
  }
  std::erase_if(contours, [](const Contour& contour) { return contour.points.size() < 2; });
  return contours;
}

class EnhancedWriter final : public MetafileWriter {
 public:
  EnhancedWriter(Size size, double dotsPerInch) : MetafileWriter(MetafileKind::Enhanced) {
    unitsPerPixel_ = 16;
    firstObject_ = 1;
    const auto hundredths = [&](int pixels) { return std::max(1, int(std::lround(pixels * 2540 / dotsPerInch))); };
    metafile_.bounds = {0, 0, size.width - 1, size.height - 1};
    metafile_.frame = {0, 0, hundredths(size.width), hundredths(size.height)};
    // A device on which the frame is exactly as many pixels wide and high as the picture.
    metafile_.device = {size.width * 100, size.height * 100};
    metafile_.deviceMillimeters = {metafile_.frame.right, metafile_.frame.bottom};
    constexpr std::uint32_t Anisotropic = 8;
    put(Emr::SetMapMode, {Anisotropic});
    put(Emr::SetWindowOrgEx, {0, 0});
    put(Emr::SetWindowExtEx, {std::uint32_t(units(size.width)), std::uint32_t(units(size.height))});
    put(Emr::SetViewportOrgEx, {0, 0});
    put(Emr::SetViewportExtEx, {std::uint32_t(size.width), std::uint32_t(size.height)});
  }

  void usePen(const Pen& pen) override {
    ByteWriter fields;
    fields.u32(penStyleOf(pen.style));
    fields.i32(pen.style == PenStyle::None ? 0 : units(std::max(1.0, pen.width)));
    fields.i32(0);
    fields.u32(pen.color.value());
    select(Slot::Pen, std::uint32_t(Emr::CreatePen), fields.bytes);
  }

  void useBrush(const Brush& brush) override {
    const StoredBrush stored = storedBrush(brush);
    ByteWriter fields;
    if (stored.kind != PatternBrush) {
      for (const std::uint32_t value : {std::uint32_t(stored.kind), brush.color.value(), stored.hatch})
        fields.u32(value);
      return select(Slot::Brush, std::uint32_t(Emr::CreateBrushIndirect), fields.bytes);
    }
    constexpr std::uint32_t Fields = 32;
    const std::uint32_t header = std::uint32_t(readBitmapHeader(stored.pattern)->rowsAt);
    for (const std::uint32_t value :
         {0u, Fields, header, Fields + header, std::uint32_t(stored.pattern.size()) - header}) {
      fields.u32(value);
    }
    fields.append(stored.pattern);
    select(Slot::Brush, std::uint32_t(Emr::CreateDibPatternBrushPt), fields.bytes);
  }

  void useFont(const Font& font, double averageWidth, bool symbol) override {
    ByteWriter fields;
    const int angle = int(std::lround(font.angle * 10));
    for (const int value :
         {-units(font.size), averageWidth == 0 ? 0 : units(averageWidth), angle, angle, font.weight}) {
      fields.i32(value);
    }
    for (const int value : {int(font.italic), 0, 0, symbol ? 2 : 0, 0, 0, 0, 0}) fields.u8(std::uint8_t(value));
    std::u32string family = charactersOfUtf8(font.family).substr(0, 31);
    family.resize(32);
    for (const char32_t letter : family) fields.u16(std::uint16_t(letter));
    fields.bytes.resize(320);
    select(Slot::Font, std::uint32_t(Emr::ExtCreateFontIndirectW), fields.bytes);
  }

  bool takesCurves() const override { return true; }

  void outline(const Path& pixels, bool stroke, bool fill) override {
    const bool curved = std::any_of(pixels.steps.begin(), pixels.steps.end(), [](Path::Step step) {
      return step == Path::Step::Quad || step == Path::Step::Cubic;
    });
    if (curved) {
      putPath(pixels);
      ByteWriter fields;
      putBounds(fields);
      metafile_.append(!fill ? Emr::StrokePath : stroke ? Emr::StrokeAndFillPath : Emr::FillPath, fields.bytes);
      return;
    }
    std::vector<Contour> closed;
    for (Contour& contour : contoursOf(pixels)) {
      if (fill || contour.closed) {
        closed.push_back(std::move(contour));
      } else {
        putPoints(Emr::Polyline, contour.points);
      }
    }
    if (closed.size() == 1) return putPoints(Emr::Polygon, closed[0].points);
    if (closed.empty()) return;
    ByteWriter fields;
    putBounds(fields);
    std::size_t total = 0;
    for (const Contour& contour : closed) total += contour.points.size();
    fields.u32(std::uint32_t(closed.size()));
    fields.u32(std::uint32_t(total));
    for (const Contour& contour : closed) fields.u32(std::uint32_t(contour.points.size()));
    for (const Contour& contour : closed) {
      for (const PointF point : contour.points) putPoint(fields, point);
    }
    metafile_.append(Emr::PolyPolygon, fields.bytes);
  }

  bool takesText(std::u32string_view, bool) const override { return true; }

  void text(PointF baseline, std::u32string_view characters, std::span<const double> advances) override {
    const std::vector<int> widths = steps(advances);
    ByteWriter letters, spacing;
    for (std::size_t i = 0; i < characters.size(); ++i) {
      const char32_t letter = characters[i];
      if (letter > 0xFFFF) {
        letters.u16(std::uint16_t(0xD800 + ((letter - 0x10000) >> 10)));
        letters.u16(std::uint16_t(0xDC00 + ((letter - 0x10000) & 0x3FF)));
        spacing.i32(widths[i]);
        spacing.i32(0);
      } else {
        letters.u16(std::uint16_t(letter));
        spacing.i32(widths[i]);
      }
    }
    const std::uint32_t count = std::uint32_t(letters.bytes.size() / 2);
    letters.pad(4);
    constexpr std::uint32_t Fields = 76, NoBox = 0;
    ByteWriter fields;
    putBounds(fields);
    fields.u32(1);
    for (int i = 0; i < 2; ++i)
      fields.f32(float(100 * metafile_.deviceMillimeters.width / (metafile_.device.width * unitsPerPixel_)));
    putPoint(fields, baseline);
    for (const std::uint32_t value :
         {count, Fields, NoBox, 0u, 0u, ~0u, ~0u, Fields + std::uint32_t(letters.bytes.size())}) {
      fields.u32(value);
    }
    fields.append(letters.bytes);
    fields.append(spacing.bytes);
    metafile_.append(Emr::ExtTextOutW, fields.bytes);
  }

  void bitmap(const RectF& pixels, const std::vector<std::uint8_t>& packed, Size size, BlitRule rule) override {
    constexpr std::uint32_t Fields = 80;
    const std::uint32_t header = std::uint32_t(readBitmapHeader(packed)->rowsAt);
    ByteWriter fields;
    putBounds(fields);
    putPoint(fields, {pixels.left, pixels.top});
    for (const int value : {0, 0, size.width, size.height}) fields.i32(value);
    for (const std::uint32_t value :
         {Fields, header, Fields + header, std::uint32_t(packed.size()) - header, 0u, std::uint32_t(rule)}) {
      fields.u32(value);
    }
    putSize(fields, pixels);
    fields.append(packed);
    metafile_.append(Emr::StretchDibits, fields.bytes);
  }

  void patternBlit(const RectF& pixels, BlitRule rule) override {
    ByteWriter fields;
    putBounds(fields);
    putPoint(fields, {pixels.left, pixels.top});
    putSize(fields, pixels);
    fields.u32(std::uint32_t(rule));
    for (int i = 0; i < 2; ++i) fields.u32(0);
    for (const float value : {1, 0, 0, 1, 0, 0}) fields.f32(value);
    for (int i = 0; i < 6; ++i) fields.u32(0);
    metafile_.append(Emr::BitBlt, fields.bytes);
  }

  void save() override { put(Emr::SaveDc, {}); }

  void clipRect(const Rect& pixels) override {
    ByteWriter fields;
    putPoint(fields, {double(pixels.left), double(pixels.top)});
    putPoint(fields, {double(pixels.right), double(pixels.bottom)});
    metafile_.append(Emr::IntersectClipRect, fields.bytes);
  }

  void clipOutline(const Path& pixels) override {
    constexpr std::uint32_t Intersect = 1;
    set(Setting::FillRule, 1);
    putPath(pixels);
    put(Emr::SelectClipPath, {Intersect});
  }

 protected:
  void putSetting(Setting setting, std::uint32_t value) override {
    constexpr Emr Types[] = {Emr::SetRop2,    Emr::SetPolyFillMode, Emr::SetBkMode,
                             Emr::SetBkColor, Emr::SetTextColor,    Emr::SetTextAlign};
    put(Types[int(setting)], {value});
  }
  void putObject(std::uint32_t type, std::uint16_t number, const std::vector<std::uint8_t>& fields) override {
    ByteWriter all;
    all.u32(number);
    all.append(fields);
    metafile_.append(Emr(type), all.bytes);
  }
  void putSelection(std::uint16_t number) override { put(Emr::SelectObject, {number}); }
  void putRestore() override { put(Emr::RestoreDc, {std::uint32_t(-1)}); }

 private:
  void put(Emr type, std::initializer_list<std::uint32_t> values) {
    ByteWriter fields;
    for (const std::uint32_t value : values) fields.u32(value);
    metafile_.append(type, fields.bytes);
  }
  void putPoint(ByteWriter& fields, PointF point) const {
    fields.i32(units(point.x));
    fields.i32(units(point.y));
  }
  void putSize(ByteWriter& fields, const RectF& pixels) const {
    fields.i32(units(pixels.right) - units(pixels.left));
    fields.i32(units(pixels.bottom) - units(pixels.top));
  }
  void putBounds(ByteWriter& fields) const {
    const Rect& box = metafile_.bounds;
    for (const int side : {box.left, box.top, box.right, box.bottom}) fields.i32(side);
  }
  void putPoints(Emr type, const Polygon& points) {
    ByteWriter fields;
    putBounds(fields);
    fields.u32(std::uint32_t(points.size()));
    for (const PointF point : points) putPoint(fields, point);
    metafile_.append(type, fields.bytes);
  }

  void putPath(const Path& pixels) {
    put(Emr::BeginPath, {});
    const PointF* next = pixels.points.data();
    PointF last;
    for (const Path::Step step : pixels.steps) {
      if (step == Path::Step::Close) {
        put(Emr::CloseFigure, {});
      } else if (step == Path::Step::Move || step == Path::Step::Line) {
        ByteWriter fields;
        putPoint(fields, last = *next++);
        metafile_.append(step == Path::Step::Move ? Emr::MoveToEx : Emr::LineTo, fields.bytes);
      } else if (step == Path::Step::Quad) {
        const PointF control = next[0], end = next[1];
        const auto toward = [&](PointF p) {
          return PointF{p.x + (control.x - p.x) * 2 / 3, p.y + (control.y - p.y) * 2 / 3};
        };
        putPoints(Emr::PolyBezierTo, {toward(last), toward(end), end});
        last = end;
        next += 2;
      } else {
        putPoints(Emr::PolyBezierTo, {next[0], next[1], next[2]});
        last = next[2];
        next += 3;
      }
    }
    put(Emr::EndPath, {});
  }
};

class WindowsWriter final : public MetafileWriter {
 public:
  WindowsWriter(MetafileKind kind, Size size, double dotsPerInch) : MetafileWriter(kind) {
    // Room is left beside the picture for what reaches beyond it.
    constexpr double Largest = 16'000, Finest = 16;
    const double fits = Largest / std::max({size.width, size.height, 1});
    unitsPerPixel_ = fits >= 1 ? std::floor(std::min(fits, Finest)) : fits;
    metafile_.bounds = {0, 0, units(size.width), units(size.height)};
    metafile_.unitsPerInch = std::clamp(int(std::lround(dotsPerInch * unitsPerPixel_)), 1, 0xFFFF);
    constexpr int Anisotropic = 8;
    put(Wmf::SetMapMode, {Anisotropic});
    put(Wmf::SetWindowOrg, {0, 0});
    put(Wmf::SetWindowExt, {metafile_.bounds.bottom, metafile_.bounds.right});
  }

  void usePen(const Pen& pen) override {
    ByteWriter fields;
    fields.u16(std::uint16_t(penStyleOf(pen.style)));
    fields.i16(pen.style == PenStyle::None ? 0 : small(std::max(1.0, pen.width)));
    fields.i16(0);
    fields.u32(pen.color.value());
    select(Slot::Pen, std::uint32_t(Wmf::CreatePenIndirect), fields.bytes);
  }

  void useBrush(const Brush& brush) override {
    const StoredBrush stored = storedBrush(brush);
    ByteWriter fields;
    fields.u16(std::uint16_t(stored.kind));
    if (stored.kind == PatternBrush) {
      fields.u16(0);
      fields.append(stored.pattern);
      return select(Slot::Brush, std::uint32_t(Wmf::DibCreatePatternBrush), fields.bytes);
    }
    fields.u32(brush.color.value());
    fields.u16(std::uint16_t(stored.hatch));
    select(Slot::Brush, std::uint32_t(Wmf::CreateBrushIndirect), fields.bytes);
  }

  void useFont(const Font& font, double averageWidth, bool symbol) override {
    ByteWriter fields;
    const std::int16_t angle = std::int16_t(std::lround(font.angle * 10));
    fields.i16(std::int16_t(-small(font.size)));
    fields.i16(averageWidth == 0 ? 0 : small(averageWidth));
    for (const int value : {int(angle), int(angle), font.weight}) fields.i16(std::int16_t(value));
    for (const int value : {int(font.italic), 0, 0, symbol ? 2 : 0, 0, 0, 0, 0}) fields.u8(std::uint8_t(value));
    std::u32string family = charactersOfUtf8(font.family).substr(0, 31);
    family.push_back(0);
    for (const char32_t letter : family) fields.u8(codeOfCharacter(letter).value_or('?'));
    fields.pad(2);
    select(Slot::Font, std::uint32_t(Wmf::CreateFontIndirect), fields.bytes);
  }

  bool takesCurves() const override { return false; }

  void outline(const Path& pixels, bool, bool fill) override {
    std::vector<Contour> closed;
    for (Contour& contour : contoursOf(pixels)) {
      if (fill || contour.closed) {
        closed.push_back(std::move(contour));
      } else {
        putPoints(Wmf::Polyline, contour.points);
      }
    }
    if (closed.size() == 1) return putPoints(Wmf::Polygon, closed[0].points);
    if (closed.empty() || closed.size() > 0x7FFF) return;
    ByteWriter fields;
    fields.u16(std::uint16_t(closed.size()));
    for (const Contour& contour : closed)
      fields.u16(std::uint16_t(std::min<std::size_t>(contour.points.size(), 0x7FFF)));
    for (Contour& contour : closed) {
      if (contour.points.size() > 0x7FFF) contour.points.resize(0x7FFF);
      for (const PointF point : contour.points) putPoint(fields, point);
    }
    metafile_.append(Wmf::PolyPolygon, fields.bytes);
  }

  bool takesText(std::u32string_view characters, bool symbol) const override {
    return std::all_of(characters.begin(), characters.end(), [&](char32_t letter) {
      return symbol ? letter < 256 || letter >> 8 == 0xF0 : codeOfCharacter(letter).has_value();
    });
  }

  void text(PointF baseline, std::u32string_view characters, std::span<const double> advances) override {
    ByteWriter fields;
    fields.i16(small(baseline.y));
    fields.i16(small(baseline.x));
    fields.u16(std::uint16_t(characters.size()));
    fields.u16(0);
    for (const char32_t letter : characters) fields.u8(codeOfCharacter(letter).value_or(std::uint8_t(letter)));
    fields.pad(2);
    for (const int step : steps(advances)) fields.i16(std::int16_t(std::clamp(step, -0x7FFF, 0x7FFF)));
    metafile_.append(Wmf::ExtTextOut, fields.bytes);
  }

  void bitmap(const RectF& pixels, const std::vector<std::uint8_t>& packed, Size size, BlitRule rule) override {
    ByteWriter fields;
    fields.u32(std::uint32_t(rule));
    for (const int value : {0, size.height, size.width, 0, 0}) fields.u16(std::uint16_t(value));
    putPlace(fields, pixels);
    fields.append(packed);
    metafile_.append(Wmf::StretchDib, fields.bytes);
  }

  void patternBlit(const RectF& pixels, BlitRule rule) override {
    ByteWriter fields;
    fields.u32(std::uint32_t(rule));
    putPlace(fields, pixels);
    metafile_.append(Wmf::PatBlt, fields.bytes);
  }

  void save() override { put(Wmf::SaveDc, {}); }
  void clipRect(const Rect& pixels) override {
    put(Wmf::IntersectClipRect, {small(pixels.bottom), small(pixels.right), small(pixels.top), small(pixels.left)});
  }
  void clipOutline(const Path&) override {}

 protected:
  void putSetting(Setting setting, std::uint32_t value) override {
    constexpr Wmf Types[] = {Wmf::SetRop2,    Wmf::SetPolyFillMode, Wmf::SetBkMode,
                             Wmf::SetBkColor, Wmf::SetTextColor,    Wmf::SetTextAlign};
    ByteWriter fields;
    const bool color = setting == Setting::BackColor || setting == Setting::TextColor;
    color ? fields.u32(value) : fields.u16(std::uint16_t(value));
    metafile_.append(Types[int(setting)], fields.bytes);
  }
  void putObject(std::uint32_t type, std::uint16_t, const std::vector<std::uint8_t>& fields) override {
    metafile_.append(Wmf(type), fields);  // it takes the next number by itself
  }
  void putSelection(std::uint16_t number) override { put(Wmf::SelectObject, {number}); }
  void putRestore() override { put(Wmf::RestoreDc, {-1}); }

 private:
  std::int16_t small(double pixels) const { return std::int16_t(std::clamp(units(pixels), -0x7FFF, 0x7FFF)); }
  void put(Wmf type, std::initializer_list<int> values) {
    ByteWriter fields;
    for (const int value : values) fields.i16(std::int16_t(value));
    metafile_.append(type, fields.bytes);
  }
  void putPoint(ByteWriter& fields, PointF point) const {
    fields.i16(small(point.x));
    fields.i16(small(point.y));
  }
  void putPlace(ByteWriter& fields, const RectF& pixels) const {
    fields.i16(std::int16_t(small(pixels.bottom) - small(pixels.top)));
    fields.i16(std::int16_t(small(pixels.right) - small(pixels.left)));
    fields.i16(small(pixels.top));
    fields.i16(small(pixels.left));
  }
  void putPoints(Wmf type, const Polygon& points) {
    const std::size_t count = std::min<std::size_t>(points.size(), 0x7FFF);
    ByteWriter fields;
    fields.u16(std::uint16_t(count));
    for (std::size_t i = 0; i < count; ++i) putPoint(fields, points[i]);
    metafile_.append(type, fields.bytes);
  }
};

}  // namespace

std::unique_ptr<MetafileWriter> MetafileWriter::create(MetafileKind kind, Size size, double dotsPerInch) {
  if (kind == MetafileKind::Enhanced) return std::make_unique<EnhancedWriter>(size, dotsPerInch);
  return std::make_unique<WindowsWriter>(kind, size, dotsPerInch);
}

int MetafileWriter::units(double pixels) const {
  return int(std::lround(std::clamp(pixels * unitsPerPixel_, -1e9, 1e9)));
}

std::vector<int> MetafileWriter::steps(std::span<const double> advances) const {
  std::vector<int> steps;
  double total = 0;
  for (const double advance : advances) {
    steps.push_back(units(total + advance) - units(total));
    total += advance;
  }
  return steps;
}

void MetafileWriter::set(Setting setting, std::uint32_t value) {
  const auto [found, isNew] = settings_.try_emplace(setting, value);
  if (!isNew && found->second == value) return;
  found->second = value;
  putSetting(setting, value);
}

void MetafileWriter::select(Slot slot, std::uint32_t createRecord, const std::vector<std::uint8_t>& fields) {
  const auto known = objects_.find({createRecord, fields});
  std::uint16_t number;
  if (known != objects_.end()) {
    number = known->second;
  } else {
    if (objects_.size() == MostObjects) return;  // what is selected goes on
    number = std::uint16_t(firstObject_ + int(objects_.size()));
    objects_.emplace(std::pair(createRecord, fields), number);
    putObject(createRecord, number, fields);
    metafile_.handles = std::uint16_t(number + 1);
  }
  const auto selected = selected_.find(slot);
  if (selected != selected_.end() && selected->second == number) return;
  selected_[slot] = number;
  putSelection(number);
}

void MetafileWriter::restore() {
  putRestore();
  settings_.clear();
  selected_.clear();
}

// Through the file's form, so that header and last record are there as in every other one.
Metafile MetafileWriter::finish() {
  std::optional<Metafile> whole = readMetafile(writeMetafile(metafile_));
  return whole ? std::move(*whole) : Metafile();
}

}  // namespace fv
