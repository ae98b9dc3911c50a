#include "docfile/records/object_records.h"

#include <algorithm>

#include "docfile/records/record_upgrades.h"
#include "model/pages/facing_order.h"
#include "shared/record_layout.h"

namespace fv {

namespace {

// ---- The header of every object

constexpr std::uint16_t StyleMark = 0x8000;  // in the word that names the kind

// Other programs may have something else there, which stays as it is.
int levelIn(const std::uint8_t* bytes) {
  const auto level = stored::loadNumber<std::int32_t>(bytes);
  return level > 0 && level < PageLevels ? level : 0;
}
constexpr auto storedLevel =
    stored::Field{113, 4, [](const std::uint8_t* from, PageObject& object) { setLevel(object, levelIn(from)); },
                  [](std::uint8_t* to, const PageObject& object) {
                    if (levelIn(to) != levelOf(object)) stored::storeNumber<std::int32_t>(to, levelOf(object));
                  }};
constexpr auto headerLayout = layout<PageObject>(
    119, field(0, &PageObject::id), written<std::uint32_t>(4, 0), written<std::uint32_t>(8, 0),
    written<std::uint32_t>(12, 0),
    told<std::uint16_t>(16,
                        [](const PageObject& object) { return int(object.kind) | (object.isStyle ? StyleMark : 0); }),
    written(18, std::int16_t(ObjectState::Live)), written<std::int16_t>(20, 1), text(22, 25, &PageObject::name),
    written<std::int16_t>(47, 0), field(49, &PageObject::bounds), written<std::uint32_t>(65, 1),
    written<std::uint32_t>(69, 0), written<std::uint32_t>(73, 1), written<std::uint32_t>(77, 0),
    written<std::uint32_t>(81, 0), written<std::uint32_t>(85, 0), written<std::uint32_t>(89, 0),
    field(93, &PageObject::objectFlags), field(95, &PageObject::viewFlags), field(97, &PageObject::groupId),
    field(105, &PageObject::oldPageLink), field(107, &PageObject::hyperlinkId), field(109, &PageObject::overlapGroup),
    field(111, &PageObject::portfolioNumber), storedLevel);
constexpr RecordGrowth headerGrowth[] = {{71, 14}};

// ---- What all attributes begin with, and numbers that many have

template <class Style, class... Fields>
consteval auto styleLayout(std::size_t size, Fields... fields) {
  return layout<Style>(size, ranged(0, &Style::drawMode, DrawMode::Inverting, DrawMode::InverseCopy),
                       ranged(2, &Style::backgroundMode, BackgroundMode::Opaque, BackgroundMode::Transparent),
                       oneOf<WrapMode::Off, WrapMode::Outside, WrapMode::Inside>(4, &Style::wrapMode), fields...);
}
constexpr std::size_t NewWord = 6;  // of the attributes: 1 in a new object, kept in one that was read

template <class Member>
constexpr auto pattern(std::size_t offset, Member member) {
  return oneOf<PatternCode::Solid, PatternCode::Horizontal, PatternCode::Vertical, PatternCode::Falling,
               PatternCode::Rising, PatternCode::Cross, PatternCode::SlantedCross, PatternCode::None,
               PatternCode::White>(offset, member);
}
// Only frames proper hold texts and are shown by boxes.
template <class Member>
constexpr auto frameId(std::size_t offset, Member member) {
  return stored::Field{
      offset, 4,
      [member](const std::uint8_t* from, auto& record) {
        const auto id = stored::Form<FramePageId>::load(from);
        record.*member = isFrame(id) ? id : NoFramePage;
      },
      [member](std::uint8_t* to, const auto& record) { stored::Form<FramePageId>::store(to, record.*member); }};
}
template <class Member>
constexpr auto tint(std::size_t offset, Member member) {
  return ranged(offset, member, 0, 100);
}
template <class Member>
constexpr auto lineKind(std::size_t offset, Member member) {
  return ranged(offset, member, 0, 10);
}
template <class Member>
constexpr auto placement(std::size_t offset, Member member) {
  return ranged(offset, member, LinePlacement::Inside, LinePlacement::Outside);
}

// ---- Lines

constexpr auto lineGeometryLayout =
    layout<LineGeometry>(16, field(0, &LineGeometry::start), field(8, &LineGeometry::end));
constexpr auto lineStyleLayout = styleLayout<LineStyle>(
    36, field(8, &LineStyle::color), pattern(12, &LineStyle::pattern), tint(14, &LineStyle::tint),
    lineKind(16, &LineStyle::lineKind), placement(18, &LineStyle::placement), ranged(20, &LineStyle::width, 0, 32767),
    field(24, &LineStyle::rotation));
constexpr auto lineLayout =
    layout<LineData>(52, part(0, lineGeometryLayout, &LineData::geometry), part(16, lineStyleLayout, &LineData::style));

// ---- Boxes, rounded boxes and ovals

constexpr auto shapeGeometryLayout = layout<ShapeGeometry>(
    86, field(0, &ShapeGeometry::shapeRect), field(16, &ShapeGeometry::visibleRect), field(32, &ShapeGeometry::corners),
    frameId(64, &ShapeGeometry::framePageId), field(68, &ShapeGeometry::linkedObjectId),
    told<std::uint32_t>(74, [](const ShapeGeometry& shape) { return bool(shape.linkedObjectId); }));
constexpr auto cornerLayout =
    layout<CornerRecord>(10, ranged(0, &CornerRecord::cornerKind, CornerKind::Round, CornerKind::StraightEdged),
                         ranged(2, &CornerRecord::radiusX, 0, stored::LengthLimit),
                         ranged(6, &CornerRecord::radiusY, 0, stored::LengthLimit));
constexpr auto shapeStyleLayout = styleLayout<ShapeStyle>(
    102, ranged(8, &ShapeStyle::lineWidth, 0, 32767), placement(10, &ShapeStyle::linePlacement),
    lineKind(12, &ShapeStyle::lineKind), pattern(14, &ShapeStyle::linePattern), tint(16, &ShapeStyle::lineTint),
    field(18, &ShapeStyle::lineColor), pattern(22, &ShapeStyle::fillPattern), tint(24, &ShapeStyle::fillTint),
    field(26, &ShapeStyle::fillColor), part(30, cornerLayout, &ShapeStyle::corners), field(86, &ShapeStyle::rotation));
constexpr auto shapeLayout = layout<ShapeData>(188, part(0, shapeGeometryLayout, &ShapeData::geometry),
                                               part(86, shapeStyleLayout, &ShapeData::style));

// ---- Pictures

constexpr auto pictureGeometryLayout = layout<PictureGeometry>(
    102, field(0, &PictureGeometry::position), length(8, &PictureGeometry::width), length(12, &PictureGeometry::height),
    field(16, &PictureGeometry::corners), length(48, &PictureGeometry::cropLeft), length(52, &PictureGeometry::cropTop),
    length(56, &PictureGeometry::extentRight), length(60, &PictureGeometry::extentBottom),
    written<std::uint32_t>(82, 0), written<std::uint32_t>(86, 0), field(90, &PictureGeometry::plainPlacement),
    field(92, &PictureGeometry::brightness), field(94, &PictureGeometry::contrast), written<std::uint32_t>(96, 0),
    ranged(100, &PictureGeometry::pictureEntry, -1, 32767));
constexpr auto pictureStyleLayout = styleLayout<PictureStyle>(
    44, field(8, &PictureStyle::color), field(12, &PictureStyle::rotation), field(24, &PictureStyle::flipHorizontal),
    field(25, &PictureStyle::flipVertical), field(28, &PictureStyle::usesTransformedFile),
    field(32, &PictureStyle::attributeObjectId), tint(36, &PictureStyle::tint),
    ranged(38, &PictureStyle::borderPercent, 0, 20));
constexpr auto pictureLayout = layout<PictureData>(146, part(0, pictureGeometryLayout, &PictureData::geometry),
                                                   part(102, pictureStyleLayout, &PictureData::style));

// ---- Embedded objects

// A color map is there when both the mark and the size say so.
constexpr auto colorMapMark = stored::Field{70, 4,
                                            [](const std::uint8_t* from, OleObjectRecord& record) {
                                              if (stored::loadNumber<std::uint32_t>(from) == 0) record.colorMapSize = 0;
                                            },
                                            [](std::uint8_t* to, const OleObjectRecord& record) {
                                              stored::storeNumber<std::uint32_t>(to, record.colorMapSize ? 1 : 0);
                                            }};
constexpr auto oleRecordLayout = layout<OleObjectRecord>(
    124, written<std::uint32_t>(0, 0), field(4, &OleObjectRecord::frameRect), field(20, &OleObjectRecord::visibleRect),
    field(36, &OleObjectRecord::flip1), field(37, &OleObjectRecord::flip2), field(42, &OleObjectRecord::cacheFlags),
    written<std::uint64_t>(46, 0), written<std::uint64_t>(54, 0), field(62, &OleObjectRecord::cacheSize1),
    field(66, &OleObjectRecord::cacheSize2), field(74, &OleObjectRecord::colorMapSize), colorMapMark,
    written<std::uint16_t>(78, 0), written<std::uint64_t>(80, 0), written<std::uint64_t>(88, 0),
    written<std::uint64_t>(96, 0), ranged(104, &OleObjectRecord::linkKind, 1, 2),
    field(106, &OleObjectRecord::linkSourceAvailable), ranged(108, &OleObjectRecord::storageNumber, -1, 32767),
    field(110, &OleObjectRecord::resourceNumber));
constexpr auto oleStyleLayout =
    styleLayout<OleStyle>(46, field(8, &OleStyle::color), field(12, &OleStyle::placed),
                          written<std::int16_t>(12, 1),  // what is stored stands on a page
                          field(14, &OleStyle::attributeObjectId), ranged(18, &OleStyle::borderPercent, 0, 20),
                          tint(20, &OleStyle::tint), field(22, &OleStyle::rotation));
constexpr auto oleLayout =
    layout<OleData>(170, part(0, oleRecordLayout, &OleData::geometry), part(124, oleStyleLayout, &OleData::style));

// ---- Groups. Multiple selections are never written.

constexpr auto groupGeometryLayout = layout<GroupGeometry>(
    54, field(0, &GroupGeometry::groupRect), field(16, &GroupGeometry::corners), written<std::int32_t>(48, 1));
constexpr auto groupStyleLayout = styleLayout<GroupStyle>(46, field(22, &GroupStyle::rotation));
constexpr auto groupLayout = layout<GroupData>(100, part(0, groupGeometryLayout, &GroupData::geometry),
                                               part(54, groupStyleLayout, &GroupData::style));

// ---- Texts: attributes first, then places and counts

constexpr std::size_t TextStyleSize = 74;
constexpr std::size_t LineAboveAt = TextStyleSize + 94, LineBelowAt = TextStyleSize + 98;
constexpr std::size_t RetryCountAt = TextStyleSize + 110, RetriesAt = TextStyleSize + 112;
constexpr std::size_t WordCountAt = TextStyleSize + 42;

constexpr auto wordCount = [](const TextData& text) { return text.words.size(); };
constexpr auto hasRetries = [](const TextData& text) { return !text.retries.empty(); };

// The low byte is the wrap mode of other kinds.
constexpr auto wrapWord =
    stored::Field{4, 2,
                  [](const std::uint8_t* from, TextData& text) {
                    const auto mode = WrapMode(from[0]);
                    const bool known = mode == WrapMode::Outside || mode == WrapMode::Inside;
                    text.wrapWord = std::uint16_t(from[1] << 8 | int(known ? mode : WrapMode::Off));
                  },
                  [](std::uint8_t* to, const TextData& text) { stored::storeNumber(to, text.wrapWord); }};

constexpr auto textLayout = layout<TextData>(
    TextStyleSize + 120, ranged(0, &TextData::drawMode, DrawMode::Inverting, DrawMode::InverseCopy),
    ranged(2, &TextData::backgroundMode, BackgroundMode::Opaque, BackgroundMode::Transparent), wrapWord,
    field(8, &TextData::contentsLevel), written<std::uint64_t>(10, 0), field(18, &TextData::lineMark),
    written<std::int16_t>(20, 0), written<std::int32_t>(22, 0), length(26, &TextData::spaceAbove),
    field(34, &TextData::spaceAbovePercent), ranged(36, &TextData::spaceAboveMode, 0, 1), field(46, &TextData::color),
    pattern(50, &TextData::pattern), tint(52, &TextData::tint), field(54, &TextData::nextFrame),
    field(58, &TextData::previousFrame), frameId(64, &TextData::framePageId), field(68, &TextData::frameFlags),
    field(TextStyleSize, &TextData::origin), field(TextStyleSize + 8, &TextData::corners),
    told<std::int16_t>(TextStyleSize + 40, wordCount), told<std::int16_t>(WordCountAt, wordCount),
    written<std::uint32_t>(TextStyleSize + 44, 1), written<std::uint32_t>(TextStyleSize + 48, 0),
    field(TextStyleSize + 52, &TextData::fullRect), field(TextStyleSize + 68, &TextData::visibleRect),
    field(TextStyleSize + 84, &TextData::endSize1), field(TextStyleSize + 86, &TextData::endSize2),
    field(TextStyleSize + 88, &TextData::endWidth), field(TextStyleSize + 90, &TextData::dropLines),
    field(TextStyleSize + 92, &TextData::dropFlags),
    told<std::uint32_t>(LineAboveAt, [](const TextData& text) { return bool(text.lineAbove); }),
    told<std::uint32_t>(LineBelowAt, [](const TextData& text) { return bool(text.lineBelow); }),
    told<std::uint16_t>(RetryCountAt, [](const TextData& text) { return text.retries.size(); }),
    told<std::uint32_t>(RetriesAt, hasRetries));

constexpr auto paragraphLineLayout = layout<ParagraphLineBlock>(
    42, part(0, lineStyleLayout, &ParagraphLineBlock::line),
    ranged(36, &ParagraphLineBlock::extent, ParagraphLineExtent::None, ParagraphLineExtent::Right),
    field(38, &ParagraphLineBlock::length), field(40, &ParagraphLineBlock::gap));

// ---- Outlines

constexpr std::size_t OutlineGeometrySize = 46;
constexpr std::size_t PointsAt = 38;     // whether points follow the block
constexpr std::size_t PointsSize = 808;  // room for all of them, then an old address and their count

constexpr auto outlinePlace =
    stored::Field{0, 16, [](const std::uint8_t*, OutlineData&) {},
                  [](std::uint8_t* to, const OutlineData& outline) {
                    Rect place;
                    if (!outline.points.empty()) {
                      const auto [left, right] = std::ranges::minmax(outline.points, {}, &Point::x);
                      const auto [top, bottom] = std::ranges::minmax(outline.points, {}, &Point::y);
                      place = {left.x, top.y, right.x - left.x, bottom.y - top.y};
                    }
                    stored::Form<Rect>::store(to, place);
                  }};
constexpr auto outlineLayout = layout<OutlineData>(
    OutlineGeometrySize + 20, outlinePlace, field(24, &OutlineData::rotation),
    told<std::int16_t>(36, [](const OutlineData& outline) { return outline.points.size(); }),
    told<std::uint32_t>(PointsAt, [](const OutlineData& outline) { return !outline.points.empty(); }),
    written<std::uint32_t>(42, 0), field(OutlineGeometrySize, &OutlineData::ownerId),
    written<std::uint32_t>(OutlineGeometrySize + 4, 1),
    ranged(OutlineGeometrySize + 8, &OutlineData::shape, OutlineShape::Square, OutlineShape::Irregular),
    reached<std::int16_t>(
        OutlineGeometrySize + 10, [](auto& outline) -> auto& { return outline.standoffs.top; }),
    reached<std::int16_t>(
        OutlineGeometrySize + 12, [](auto& outline) -> auto& { return outline.standoffs.bottom; }),
    reached<std::int16_t>(
        OutlineGeometrySize + 14, [](auto& outline) -> auto& { return outline.standoffs.left; }),
    reached<std::int16_t>(
        OutlineGeometrySize + 16, [](auto& outline) -> auto& { return outline.standoffs.right; }));

// ---- By kind

// Each block may grow at its end, as publication records do.
struct NeverGrew {
  static constexpr std::array<RecordGrowth, 0> growth{};
};
template <class Data>
struct Block;
template <>
struct Block<LineData> : NeverGrew {
  static constexpr auto& layout = lineLayout;
  static constexpr std::size_t newWord = 16 + NewWord;
};
template <>
struct Block<ShapeData> : NeverGrew {
  static constexpr auto& layout = shapeLayout;
  static constexpr std::size_t newWord = 86 + NewWord;
};
template <>
struct Block<PictureData> : NeverGrew {
  static constexpr auto& layout = pictureLayout;
  static constexpr std::size_t newWord = 102 + NewWord;
};
template <>
struct Block<OleData> : NeverGrew {
  static constexpr auto& layout = oleLayout;
  static constexpr std::size_t newWord = 124 + NewWord;
};
template <>
struct Block<GroupData> : NeverGrew {
  static constexpr auto& layout = groupLayout;
  static constexpr std::size_t newWord = 54 + NewWord;
};
template <>
struct Block<TextData> : NeverGrew {
  static constexpr auto& layout = textLayout;
  static constexpr std::size_t newWord = NewWord;
};
template <>
struct Block<OutlineData> : NeverGrew {
  static constexpr auto& layout = outlineLayout;
  static constexpr std::size_t newWord = 0;  // none
};

constexpr std::size_t HeaderSize = headerLayout.size;

template <class Data>
constexpr std::size_t BlockSize = HeaderSize + Block<Data>::layout.size;

// What an older file does not have is that of a new object.
template <class Layout>
void appendRecord(RecordImage& image, Bytes bytes, const Layout& layout, const typename Layout::Record& fresh) {
  image.insert(image.end(), bytes.begin(), bytes.end());
  if (bytes.size() == layout.size) return;
  const RecordImage whole = layout.image(fresh);
  image.insert(image.end(), whole.begin() + std::ptrdiff_t(bytes.size()), whole.end());
}

template <class Number>
Number keptNumber(const PageObject& object, std::size_t offset) {
  return object.image ? stored::loadNumber<Number>(object.image->data() + HeaderSize + offset) : Number();
}

}  // namespace

std::size_t objectBlockSize(ObjectKindCode kind) {
  switch (kind) {
    case ObjectKindCode::Line:
      return BlockSize<LineData>;
    case ObjectKindCode::Box:
    case ObjectKindCode::RoundedBox:
    case ObjectKindCode::Oval:
      return BlockSize<ShapeData>;
    case ObjectKindCode::Outline:
      return BlockSize<OutlineData>;
    case ObjectKindCode::Ole:
      return BlockSize<OleData>;
    case ObjectKindCode::Text:
      return BlockSize<TextData>;
    case ObjectKindCode::Picture:
      return BlockSize<PictureData>;
    case ObjectKindCode::Group:
      return BlockSize<GroupData>;
    case ObjectKindCode::None:
    case ObjectKindCode::Frame:
      break;
  }
  return 0;
}

// Only its bounds tell it.
static bool isCropped(const LineData& line, const Rect& part) {
  const auto holds = [&part](Point p) {
    return p.x >= part.left && p.x <= part.right && p.y >= part.top && p.y <= part.bottom;
  };
  return !holds(line.geometry.start) || !holds(line.geometry.end);
}

OwnedObject readObjectBlock(ByteReader& from, int version) {
  const std::size_t headerSize = RecordSize(headerLayout, headerGrowth, version);
  const Bytes header = from.take(headerSize);
  if (header.size() < headerSize) return nullptr;
  const auto kindWord = stored::loadNumber<std::uint16_t>(header.data() + 16);
  const auto kind = ObjectKindCode(kindWord & ~StyleMark);
  const std::size_t size = objectBlockSize(kind);
  if (size == 0) return nullptr;

  auto object = std::make_unique<PageObject>(kind);
  auto image = std::make_shared<RecordImage>();
  image->reserve(size);
  appendRecord(*image, header, headerLayout, *object);
  headerLayout.read(*image, *object);
  object->isStyle = kindWord & StyleMark;
  const auto readData = [&](auto& record) {
    using Form = Block<std::remove_cvref_t<decltype(record)>>;
    const std::size_t dataSize = RecordSize(Form::layout, Form::growth, version);
    const Bytes data = from.take(dataSize);
    if (data.size() < dataSize) return false;
    appendRecord(*image, data, Form::layout, record);
    return Form::layout.read(Bytes(*image).subspan(HeaderSize), record);
  };
  if (!std::visit(readData, object->data)) return nullptr;
  if (GroupData* group = object->as<GroupData>()) group->geometry.grouped = true;
  if (LineData* line = object->as<LineData>()) line->cropped = isCropped(*line, object->bounds);
  object->image = std::move(image);
  return object;
}

void writeObjectBlock(ByteWriter& to, const PageObject& object) {
  const std::size_t start = to.bytes.size(), size = objectBlockSize(object.kind);
  const bool kept = object.image && object.image->size() >= size;
  if (kept) to.append(Bytes(*object.image).first(size));
  to.bytes.resize(start + size);
  const std::span<std::uint8_t> block = std::span(to.bytes).subspan(start);
  headerLayout.patch(block, object);
  std::visit(
      [&](const auto& record) {
        using Form = Block<std::remove_cvref_t<decltype(record)>>;
        if (!kept && Form::newWord) stored::storeNumber<std::int16_t>(&block[HeaderSize + Form::newWord], 1);
        Form::layout.patch(block.subspan(HeaderSize), record);
      },
      object.data);
}

TextTail readTextTail(const PageObject& text) {
  TextTail tail;
  tail.lineAbove = keptNumber<std::uint32_t>(text, LineAboveAt) != 0;
  tail.lineBelow = keptNumber<std::uint32_t>(text, LineBelowAt) != 0;
  tail.retryCount = keptNumber<std::uint32_t>(text, RetriesAt) ? keptNumber<std::uint16_t>(text, RetryCountAt) : 0;
  tail.wordCount = keptNumber<std::int16_t>(text, WordCountAt);
  return tail;
}

bool readParagraphLine(ByteReader& from, ParagraphLine& line) {
  ParagraphLineBlock block;
  constexpr std::array<RecordGrowth, 0> never{};
  if (!readKept(from, paragraphLineLayout, never, CurrentFileVersion, block, block.image)) return false;
  line = std::make_shared<const ParagraphLineBlock>(std::move(block));
  return true;
}

void writeParagraphLine(ByteWriter& to, const ParagraphLineBlock& line) {
  const std::size_t start = to.bytes.size();
  writeKept(to, paragraphLineLayout, line, line.image);
  if (!line.image) to.set<std::int16_t>(start + NewWord, 1);
}

bool hasOutlinePoints(const PageObject& outline) { return keptNumber<std::uint32_t>(outline, PointsAt) != 0; }

bool readOutlinePoints(ByteReader& from, PageObject& outline) {
  const Bytes bytes = from.take(PointsSize);
  if (bytes.size() < PointsSize) return false;
  auto whole = std::make_shared<RecordImage>(*outline.image);
  whole->insert(whole->end(), bytes.begin(), bytes.end());
  outline.image = std::move(whole);

  const auto count = stored::loadNumber<std::int32_t>(bytes.data() + PointsSize - 4);
  std::vector<Point>& points = outline.as<OutlineData>()->points;
  points.resize(std::size_t(std::clamp(count, 0, OutlineData::MaxPoints)));
  for (std::size_t i = 0; i < points.size(); ++i) points[i] = stored::Form<Point>::load(bytes.data() + 8 * i);
  return true;
}

void writeOutlinePoints(ByteWriter& to, const PageObject& outline) {
  constexpr std::size_t before = BlockSize<OutlineData>;
  const std::size_t start = to.bytes.size();
  if (outline.image && outline.image->size() == before + PointsSize) to.append(Bytes(*outline.image).subspan(before));
  to.bytes.resize(start + PointsSize);
  std::size_t place = start;
  for (const Point& point : outline.as<OutlineData>()->points) {
    stored::Form<Point>::store(&to.bytes[place], point);
    place += 8;
  }
  to.set<std::uint32_t>(start + PointsSize - 8, 0);
  to.set<std::int32_t>(start + PointsSize - 4, std::int32_t(outline.as<OutlineData>()->points.size()));
}

}  // namespace fv
