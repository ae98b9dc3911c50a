#include "drawing/pictures/metafile_colors.h"

#include <algorithm>

#include "drawing/pictures/picture_colors.h"
#include "model/colors/color_queries.h"
#include "model/doors.h"
#include "model/publication.h"
#include "platform/files/code_page.h"
#include "platform/graphics/metafiles/metafile_player.h"
#include "shared/session.h"
#include "text/fonts/font_table.h"

namespace fv {

template <class Look>
static void forEachRecord(const Metafile& metafile, const Look& look) {
  const Metafile enhanced = metafile.kind == MetafileKind::Enhanced ? metafile : enhancedMetafile(metafile);
  std::size_t position = 0;
  while (const std::optional<MetafileRecord> record = enhanced.next(position)) look(*record);
}

// ---- Colors

std::vector<MetafileColorEntry>& metafileColors() {
  struct Found {
    std::vector<MetafileColorEntry> colors;
  };
  return session().part<Found>().colors;
}

static std::optional<ColorValue> colorAt(const MetafileRecord& record, std::size_t place) {
  static constexpr std::uint32_t NumberInPalette = 0x01000000;
  ByteReader reader(record.bytes, place);
  const std::uint32_t color = reader.u32();
  if (!reader.good() || (color & NumberInPalette)) return std::nullopt;
  return color & WhiteValue;
}

// Pens and brushes that need not be made.
static std::optional<ColorValue> stockColor(std::uint32_t object) {
  static constexpr std::uint32_t Stock = 0x80000000;
  static constexpr std::array<ColorValue, 5> Brushes{WhiteValue, 0xC0C0C0, 0x808080, 0x404040, BlackValue};
  static constexpr std::uint32_t WhitePen = 6, BlackPen = 7;
  if (!(object & Stock)) return std::nullopt;
  const std::uint32_t number = object & ~Stock;
  if (number < Brushes.size()) return Brushes[number];
  if (number == WhitePen) return WhiteValue;
  return number == BlackPen ? std::optional(BlackValue) : std::nullopt;
}

static std::optional<ColorValue> colorOf(const MetafileRecord& record) {
  switch (Emr(record.type)) {
    case Emr::SetTextColor:
    case Emr::SetBkColor:
      return colorAt(record, 8);
    case Emr::SetPixelV:
    case Emr::ExtFloodFill:
    case Emr::CreateBrushIndirect:
      return colorAt(record, 16);
    case Emr::CreatePen:
      return colorAt(record, 24);
    case Emr::ExtCreatePen:
      return colorAt(record, 40);
    case Emr::SelectObject:
      return stockColor(ByteReader(record.bytes, 8).u32());
    case Emr::BitBlt:
    case Emr::StretchBlt:
    case Emr::MaskBlt:
    case Emr::PlgBlt:
    case Emr::SetDibitsToDevice:
    case Emr::StretchDibits:
    case Emr::CreateDibPatternBrushPt:
    case Emr::AlphaBlend:
    case Emr::TransparentBlt:
      return BlackValue;  // a bitmap prints with the black plate
    default:
      return std::nullopt;
  }
}

static constexpr std::size_t LongestName = 29;

// "logo" gives "logo_1"; a working file's "~abcdef" gives "ABC-def_1". The number always fits.
static std::string nameOfColor(const std::string& fileName, int number) {
  std::u32string name = charactersOfUtf8(fileName);
  if (name.starts_with(U'~')) {
    name.erase(0, 1);
    const std::size_t letters = std::min<std::size_t>(3, name.size());
    for (std::size_t i = 0; i < letters; ++i) {
      if (const auto code = codeOfCharacter(name[i])) name[i] = characterOfCode(upperCase(*code));
    }
    name.insert(letters, 1, U'-');
  }
  const std::string ending = "_" + std::to_string(number);
  name.resize(std::min(name.size(), LongestName - ending.size()));
  return utf8OfCharacters(name) + ending;
}

const MetafileColorEntry* FindMetafileColor(ColorValue color) {
  const std::vector<MetafileColorEntry>& colors = metafileColors();
  const auto found = std::ranges::find(colors, color, &MetafileColorEntry::color);
  return found == colors.end() ? nullptr : &*found;
}

void CollectMetafileColors(const Metafile& metafile, const MetafileUse& use) {
  const ExchangedColors exchanged = exchangedColors(use.exchangedColors);
  int number = 1;
  const auto add = [&](ColorValue color) {
    if (FindMetafileColor(color)) return;
    const int known = FindColorTableEntry(color);
    const bool named = known >= 0 && !IsPantoneLibrary293(color);
    std::string name = named ? openPublication()->colors.entries[known].name : nameOfColor(use.fileName, number++);
    metafileColors().push_back({std::move(name), color, use.page, use.object, true, known, true});
  };
  forEachRecord(metafile, [&](const MetafileRecord& record) {
    const std::optional<ColorValue> color = colorOf(record);
    if (!color) return;
    const auto other = exchanged.find(*color);
    add(other == exchanged.end() ? *color : other->second);
  });
  if (!metafileColors().empty()) return;
  add(WhiteValue);
  add(BlackValue);
}

// ---- Fonts and words

static std::string wideText(Bytes bytes) {
  std::u32string characters;
  for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
    const char32_t character = bytes[i] | char32_t(bytes[i + 1]) << 8;
    if (character == 0) break;
    characters += character;
  }
  return utf8OfCharacters(characters);
}

static bool sameLetters(std::string_view a, std::string_view b) {
  return std::ranges::equal(
      a, b, {}, [](char c) { return lowerCase(std::uint8_t(c)); }, [](char c) { return lowerCase(std::uint8_t(c)); });
}

std::vector<int> CollectMetafileFonts(const Metafile& metafile) {
  static constexpr std::size_t FaceNameAt = 40, FaceNameSize = 64;
  std::vector<int> fonts;
  const std::vector<FontEntry>& table = fontTable().entries;
  forEachRecord(metafile, [&](const MetafileRecord& record) {
    if (Emr(record.type) != Emr::ExtCreateFontIndirectW) return;
    const std::string face = wideText(ByteReader(record.bytes, FaceNameAt).take(FaceNameSize));
    const auto found = std::ranges::find_if(table, [&](const FontEntry& font) { return sameLetters(font.name, face); });
    const int place = int(found - table.begin());
    if (found != table.end() && std::ranges::find(fonts, place) == fonts.end()) fonts.push_back(place);
  });
  return fonts;
}

}  // namespace fv
