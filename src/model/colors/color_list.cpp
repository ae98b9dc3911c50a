/*
 * Walks through the items of a color list one step at a time and gives the text and color of an
 * item. A caller starts NextColorListItem with ColorItem::None and hands each returned item back
 * until None comes out. The kind in the source decides whether the items come from the color
 * table, from the list's own numbers or from the colors of a picture. No position is kept between
 * calls, so source and table must stay unchanged during a walk.
 */
#include "model/colors/color_list.h"

#include <algorithm>

#include "model/publication.h"
#include "model/tool_state.h"
#include "shared/attribute_ids.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

// Lists with an order or texts of their own, by the numbers of their controls.
struct ListKind {
  enum {
    AttributeColor = 221,
    OneFirst = 223,
    OneSecond = 224,
    EditColors = 225,
    OwnItems = 226,
    PictureColors = 229,
    MappedColors = 230,
    WithoutRegister = 236,
    SiteFirst = 300,
    SiteLast = 303
  };
};
constexpr int ChangePictureColor = 5980;

bool isSiteList(int kind) { return kind >= ListKind::SiteFirst && kind <= ListKind::SiteLast; }

const ColorTable& tableOf(const Publication& publication, const ColorListSource& source) {
  return source.table ? *source.table : publication.colors;
}

// A list that starts with Original or WhiteEntry shows neither Register nor Clear, because
// nextItem reaches Clear only from Register.
int firstItem(const ColorListSource& source) {
  const bool original =
      toolState().currentCommandId == ChangePictureColor ||
      (source.kind == ListKind::AttributeColor && source.attribute == int(AttributeId::PictureColor)) ||
      (source.kind == ListKind::EditColors && source.pictureContext);
  if (original) return ColorItem::Original;
  const bool withoutRegister = (source.kind == ListKind::EditColors && !source.colorContext) ||
                               isSiteList(source.kind) || source.kind == ListKind::WithoutRegister;
  return withoutRegister ? ColorTable::WhiteEntry : ColorTable::Register;
}

// White is listed before black although its number is higher, so a full list runs 0, -1, 2, 1, 3
// and upwards. EditColors goes from 0 straight to 2.
int nextItem(const ColorListSource& source, const ColorTable& table, int previous) {
  if (previous == ColorTable::Register && source.kind != ListKind::EditColors) return ColorItem::Clear;
  // Clear (-1) and Original (-3) lie below Register and also lead to white here.
  if (previous <= ColorTable::Register) return ColorTable::WhiteEntry;
  if (previous == ColorTable::WhiteEntry) return ColorTable::BlackEntry;
  // Behind black, previous + 1 would be 2 and give white again, so max lifts the start to 3.
  // Entries without a name are free and are passed over.
  for (int entry = std::max(previous + 1, int(ColorTable::WebText)); entry < ColorTable::Size; ++entry) {
    const ColorTableEntry& found = table.entries[entry];
    if (entry == ColorTable::WebText && isSiteList(source.kind) && found.color == PublicationColor) continue;
    if (!found.name.empty()) return entry;
  }
  return ColorItem::None;
}

// The place is found again by value, so the items must differ: 5, 7, 5 would run 5, 7, 5, 7
// without end.
int nextOwnItem(const ColorListSource& source, int previous) {
  const auto behind =
      previous == ColorItem::None ? source.items.begin() : std::ranges::find(source.items, previous) + 1;
  return behind < source.items.end() ? *behind : ColorItem::None;
}

// Two picture colors give items 65 and 66; for 67 the index 2 is no longer below the size, and the
// walk ends.
int nextPictureColor(const ColorListSource& source, int previous) {
  const int next = previous == ColorItem::None ? ColorItem::FirstOfPicture : previous + 1;
  return next - ColorItem::FirstOfPicture < int(source.pictureColors.size()) ? next : ColorItem::None;
}

}  // namespace

ColorListStep NextColorListItem(const Publication& publication, const ColorListSource& source, int previous) {
  const ColorTable& table = tableOf(publication, source);
  const bool first = previous == ColorItem::None;
  if (source.kind == ListKind::OneFirst || source.kind == ListKind::OneSecond) {
    return first ? ColorListStep{ColorTable::Register, true} : ColorListStep{};
  }
  const int item = source.kind == ListKind::OwnItems ? nextOwnItem(source, previous)
                   : source.kind == ListKind::PictureColors || source.kind == ListKind::MappedColors
                       ? nextPictureColor(source, previous)
                   : first ? firstItem(source)
                           : nextItem(source, table, previous);
  if (item == ColorItem::None) return {};
  // Marked by entry number, since two names may share one color and a match by color would mark
  // both.
  if (source.kind == ListKind::EditColors && !source.colorContext) return {item, item == source.currentEntry};
  const bool isEntry = item >= 0 && item < ColorTable::Size;
  // The mark compares unresolved values: Clear counts as NoColor and Original as OwnColors, though
  // ColorListItemText gives white for both.
  const ColorValue color = item == ColorItem::Original ? OwnColors
                           : isEntry                   ? table.entries[item].color
                           : item == ColorItem::Clear  ? NoColor
                                                       : ColorListItemText(publication, source, item).color;
  return {item, color == source.currentColor};
}

std::string ColorEntryName(const ColorTable& table, int entry) {
  return entry >= 0 && entry < ColorTable::Size ? table.entries[entry].name : std::string();
}

ColorListText ColorListItemText(const Publication& publication, const ColorListSource& source, int item) {
  const auto named = [](StringId id, ColorValue color) { return ColorListText{std::string(LoadStringRes(id)), color}; };
  switch (item) {
    case ColorItem::Clear:
      return {"[" + std::string(LoadStringRes(StringId::Clear)) + "]", WhiteValue};
    case ColorItem::Original:
      return named(StringId::Original, WhiteValue);
    case ColorItem::Cyan:
      // Red is the lowest byte, so 0xFFFF00 is full blue and green without red.
      return named(StringId::Cyan, 0xFFFF00);
    case ColorItem::Magenta:
      return named(StringId::Magenta, 0xFF00FF);
    case ColorItem::Yellow:
      return named(StringId::Yellow, 0x00FFFF);
    case ColorItem::Black:
      return named(StringId::Black, BlackValue);
    default:
      break;
  }
  if (item >= ColorItem::FirstOfPicture) {
    const std::size_t index = std::size_t(item - ColorItem::FirstOfPicture);
    if (index >= source.pictureColors.size()) return {};
    const ColorListSource::PictureColor& color = source.pictureColors[index];
    const bool mapped = source.kind == ListKind::MappedColors && color.mappedEntry >= 0;
    return mapped ? ColorListItemText(publication, source, color.mappedEntry) : ColorListText{color.name, color.color};
  }
  if (item < 0) return {};
  // Items 61 to 64 return in the switch and those from 65 on just above, so only 0 to 60 arrive
  // here, which fits the table.
  const ColorTableEntry& entry = tableOf(publication, source).entries[item];
  return {entry.name, entry.color == PublicationColor ? ResolveColor(publication, entry.color) : entry.color};
}

}  // namespace fv
