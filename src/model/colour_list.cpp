/*
 * Supplies colour lists with their items in order, and with the text and colour of each. The table
 * comes from the source or, if it has none, from the open publication, so there may be no table at
 * all. NextColourListItem is called first with ColourItem::None and then with its own last result
 * until it returns None again. ColourListItemText can be asked about an item at any time and also
 * gives the colours of items outside the table when the walk looks for the current one.
 */
#include "model/colour_list.h"

#include <algorithm>

#include "model/edit_state.h"
#include "model/publication.h"
#include "shared/attribute_ids.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

// Lists with an order or texts of their own, by the numbers of their controls.
struct ListKind {
  enum {
    AttributeColour = 221,
    OneFirst = 223,
    OneSecond = 224,
    EditColours = 225,
    OwnItems = 226,
    PictureColours = 229,
    MappedColours = 230,
    WithoutRegister = 236,
    SiteFirst = 300,
    SiteLast = 303
  };
};
constexpr int ChangePictureColour = 5980;

bool isSiteList(int kind) { return kind >= ListKind::SiteFirst && kind <= ListKind::SiteLast; }

// A table in the source goes before that of the open publication. Null comes out only if both are
// missing, and callers have to test for it.
const ColorTable* tableOf(const ColourListSource& source) {
  if (source.table) return source.table;
  return openPublication() ? &openPublication()->colours : nullptr;
}

// The current command is tested before the kind, so while it is ChangePictureColour each list that
// gets this far starts with Original.
int firstItem(const ColourListSource& source) {
  const bool original =
      toolState().currentCommandId == ChangePictureColour ||
      (source.kind == ListKind::AttributeColour && source.attribute == int(AttributeId::PictureColor)) ||
      (source.kind == ListKind::EditColours && source.pictureContext);
  if (original) return ColourItem::Original;
  // EditColours starts with white unless it chooses a colour for an object; then it starts with
  // Register.
  const bool withoutRegister = (source.kind == ListKind::EditColours && !source.colourContext) ||
                               isSiteList(source.kind) || source.kind == ListKind::WithoutRegister;
  return withoutRegister ? ColorTable::WhiteEntry : ColorTable::Register;
}

int nextItem(const ColourListSource& source, const ColorTable& table, int previous) {
  // Clear directly follows Register and appears nowhere else in the table's order; EditColours
  // leaves it out.
  if (previous == ColorTable::Register && source.kind != ListKind::EditColours) return ColourItem::Clear;
  if (previous <= ColorTable::Register) return ColorTable::WhiteEntry;
  if (previous == ColorTable::WhiteEntry) return ColorTable::BlackEntry;
  // After black (1) the search must start at 3, because 2 is white and has already been listed.
  for (int entry = std::max(previous + 1, int(ColorTable::WebText)); entry < ColorTable::Size; ++entry) {
    const ColorTableEntry& found = table.entries[entry];
    // Site lists leave out the web text entry as long as it stands for PublicationColor; with a
    // colour of its own it is listed.
    if (entry == ColorTable::WebText && isSiteList(source.kind) && found.colour == PublicationColor) continue;
    if (!found.name.empty()) return entry;
  }
  return ColourItem::None;
}

// Each step looks for the previous number from the front, so a number that occurs twice would lead
// the walk back to its first place.
int nextOwnItem(const ColourListSource& source, int previous) {
  const auto behind =
      previous == ColourItem::None ? source.items.begin() : std::ranges::find(source.items, previous) + 1;
  return behind < source.items.end() ? *behind : ColourItem::None;
}

// Picture colours are numbered from 65, behind the table and the four inks, so item 67 is the
// colour with index 2.
int nextPictureColour(const ColourListSource& source, int previous) {
  const int next = previous == ColourItem::None ? ColourItem::FirstOfPicture : previous + 1;
  return next - ColourItem::FirstOfPicture < int(source.pictureColours.size()) ? next : ColourItem::None;
}

}  // namespace

ColourListStep NextColourListItem(const ColourListSource& source, int previous) {
  const ColorTable* table = tableOf(source);
  const bool first = previous == ColourItem::None;
  // Without a table the walk ends at once, even for lists that bring their own items.
  if (!table) return {};
  if (source.kind == ListKind::OneFirst || source.kind == ListKind::OneSecond) {
    // These lists have a single item, which is marked as current whatever currentColour says.
    return first ? ColourListStep{ColorTable::Register, true} : ColourListStep{};
  }
  const int item = source.kind == ListKind::OwnItems ? nextOwnItem(source, previous)
                   : source.kind == ListKind::PictureColours || source.kind == ListKind::MappedColours
                       ? nextPictureColour(source, previous)
                   : first ? firstItem(source)
                           : nextItem(source, *table, previous);
  if (item == ColourItem::None) return {};
  // Here the entry number decides, so of two entries with the same colour only the chosen one is
  // marked.
  if (source.kind == ListKind::EditColours && !source.colourContext) return {item, item == source.currentEntry};
  const bool isEntry = item >= 0 && item < ColorTable::Size;
  // Entries are compared by their stored colour, so PublicationColor matches only itself and not
  // the colour it is painted in. Inks and picture colours have no entry and take the colour that
  // belongs to their text.
  const ColorValue colour = item == ColourItem::Original ? OwnColors
                            : isEntry                    ? table->entries[item].colour
                            : item == ColourItem::Clear  ? NoColor
                                                         : ColourListItemText(source, item).colour;
  return {item, colour == source.currentColour};
}

// A search result of -1 can be passed in and gives an empty name, as a free entry does.
std::string ColourEntryName(const ColorTable& table, int entry) {
  return entry >= 0 && entry < ColorTable::Size ? table.entries[entry].name : std::string();
}

std::string PublicationColourName(int entry) {
  return openPublication() ? ColourEntryName(openPublication()->colours, entry) : std::string();
}

ColourListText ColourListItemText(const ColourListSource& source, int item) {
  const auto named = [](StringId id, ColorValue colour) {
    return ColourListText{std::string(LoadStringRes(id)), colour};
  };
  const ColorTable* table = tableOf(source);
  switch (item) {
    case ColourItem::Clear:
      return {"[" + std::string(LoadStringRes(StringId::Clear)) + "]", WhiteValue};
    case ColourItem::Original:
      return named(StringId::Original, WhiteValue);
    case ColourItem::Cyan:
      return named(StringId::Cyan, 0xFFFF00);
    case ColourItem::Magenta:
      return named(StringId::Magenta, 0xFF00FF);
    case ColourItem::Yellow:
      return named(StringId::Yellow, 0x00FFFF);
    case ColourItem::Black:
      return named(StringId::Black, BlackValue);
    default:
      break;
  }
  if (item >= ColourItem::FirstOfPicture) {
    const std::size_t index = std::size_t(item - ColourItem::FirstOfPicture);
    if (index >= source.pictureColours.size()) return {};
    const ColourListSource::PictureColour& colour = source.pictureColours[index];
    const bool mapped = source.kind == ListKind::MappedColours && colour.mappedEntry >= 0;
    // With mappedEntry 4 the list shows name and colour of entry 4; a negative one keeps those of
    // the picture.
    return mapped ? ColourListItemText(source, colour.mappedEntry) : ColourListText{colour.name, colour.colour};
  }
  // The fixed items and unmapped picture colours above need no table; only entries do. Items from
  // 61 on have returned by now, so the index stays within 0 to 60.
  if (!table || item < 0) return {};
  const ColorTableEntry& entry = table->entries[item];
  return {entry.name, entry.colour == PublicationColor ? ResolveColour(entry.colour) : entry.colour};
}

}  // namespace fv
