/*
 * Keeps the table of named colors and finds or exchanges a color in the objects of a publication.
 * An empty name marks a free entry, and the lookups, the count and the adding of colors all rely
 * on that. Objects hold color values and not entry numbers, so a changed color has to be replaced
 * object by object; ReplaceColorEverywhere does this for standard objects, overflow texts and
 * pages. It leaves the table itself as it is. ResolveColor turns the special values into one that
 * can be painted.
 */
#include "model/colors/color_table.h"

#include <algorithm>
#include <utility>

#include "model/hooks.h"
#include "model/objects/object_kinds.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "platform/files/trimmed.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static constexpr std::size_t MaxColorName = 29;

static ColorTableEntry fixedEntry(StringId name, ColorValue color) {
  return {.name = std::string(LoadStringRes(name)), .color = color};
}

// WebText stays free here until AddWebTextColor fills it.
ColorTable::ColorTable() {
  entries[Register] = fixedEntry(StringId::RegisterEntry, RegistrationColor);
  entries[BlackEntry] = fixedEntry(StringId::BlackEntry, BlackValue);
  entries[WhiteEntry] = fixedEntry(StringId::WhiteEntry, WhiteValue);
}

int ColorTable::usedCount() const {
  return int(std::ranges::count_if(entries, [](const ColorTableEntry& entry) { return !entry.name.empty(); }));
}

// The search starts at 4, so a user's color never takes the WebText entry even while that is free.
// With 61 entries this leaves room for 57 colors.
int ColorTable::freeEntry() const {
  for (int i = FirstUserEntry; i < Size; ++i) {
    if (entries[i].name.empty()) return i;
  }
  return -1;
}

// Free entries hold black by default, so without the name test black could match one of them.
// Where several entries share a color, the lowest number wins.
int FindColorEntry(const ColorTable& table, ColorValue color) {
  const auto found = std::ranges::find_if(
      table.entries, [color](const ColorTableEntry& entry) { return !entry.name.empty() && entry.color == color; });
  return found == table.entries.end() ? -1 : int(found - table.entries.begin());
}

// Trims the caller's string in place and returns the entry that already has the name. The result
// -1 means either an unused name or an empty one, so a caller must also test for empty, which
// would otherwise match a free entry.
int FormatColorEntryName(const ColorTable& table, std::string& name) {
  name = trimmed(std::move(name));
  if (name.empty()) return -1;
  const auto found =
      std::ranges::find_if(table.entries, [&](const ColorTableEntry& entry) { return sameText(entry.name, name); });
  return found == table.entries.end() ? -1 : int(found - table.entries.begin());
}

// A taken or empty name or a full table leaves the table unchanged and announces nothing. A color
// that is already there under another name is accepted.
bool AddColorEntry(ColorTable& table, ColorValue color, const std::string& name) {
  std::string trimmed = name;
  const bool taken = FormatColorEntryName(table, trimmed) >= 0;
  const int entry = table.freeEntry();
  if (taken || trimmed.empty() || entry < 0) return false;
  table.entries[entry] = {.name = trimmed.substr(0, MaxColorName), .color = color};
  announce(ModelEvent::ColorTableChanged);
  return true;
}

void AddWebTextColor(ColorTable& table) {
  ColorTableEntry& entry = table.entries[ColorTable::WebText];
  // An entry that already has a name and PublicationColor keeps its name, so repeated calls change
  // nothing; another color in this place is overwritten.
  if (entry.color != PublicationColor || entry.name.empty()) entry = fixedEntry(StringId::WebText, PublicationColor);
}

void addFirstColors(ColorTable& table) {
  static constexpr std::pair<StringId, const char*> Colors[] = {
      {StringId::ColorRed, "C8102E"},   {StringId::ColorOrange, "FF8A00"}, {StringId::ColorYellow, "FFD100"},
      {StringId::ColorGreen, "7AB800"}, {StringId::ColorTeal, "009B77"},   {StringId::ColorLightBlue, "00A3E0"},
      {StringId::ColorBlue, "0057B8"},  {StringId::ColorPurple, "5F259F"}, {StringId::ColorPink, "C6007E"},
      {StringId::ColorBrown, "8C6239"}, {StringId::ColorGray, "5B6770"},
  };
  // In a new table the eleven colors land in entries 4 to 14. A name that is already taken is
  // skipped.
  for (const auto& [name, color] : Colors)
    AddColorEntry(table, HexTextToColor(color), std::string(LoadStringRes(name)));
}

namespace {

// Looks for a color, or puts another one in its place, through everything that an object is drawn with.
class ColorSearch {
 public:
  ColorSearch(ColorValue color, const ColorValue* replacement) : color_(color), replacement_(replacement) {}

  bool visit(PageObject& object) {
    // One search serves many objects, so the result of the previous one must be cleared first.
    found_ = false;
    if (LineData* line = object.as<LineData>()) check(line->style.color);
    if (ShapeData* shape = object.as<ShapeData>()) {
      check(shape->style.lineColor);
      check(shape->style.fillColor);
    }
    if (PictureData* picture = object.as<PictureData>()) check(picture->style.color);
    if (OleData* ole = object.as<OleData>()) check(ole->style.color);
    if (TextData* text = object.as<TextData>()) {
      check(text->color);
      check(text->lineAbove);
      check(text->lineBelow);
      check(text->words);
    }
    return found_;
  }

 private:
  void check(ColorValue& color) {
    if (color != color_) return;
    found_ = true;
    if (replacement_) color = *replacement_;
  }
  void check(ParagraphLine& line) {
    if (!line || line->line.color != color_) return;
    found_ = true;
    if (!replacement_) return;
    // The block is const and may be shared, so a changed copy takes its place and other holders of
    // the old block keep their color.
    ParagraphLineBlock changed = *line;
    changed.line.color = *replacement_;
    line = std::make_shared<const ParagraphLineBlock>(changed);
  }
  // Codes 101 and 104 have a color behind them, high half first.
  void check(StoryWords& words) {
    // Steps by whole items, so that the words behind a code are not read as codes themselves. The
    // limit leaves room for the two halves of a color: 0x002E10C8 is 0x002E, then 0x10C8.
    for (int i = 0; i + 2 < words.size(); i += itemLength(words[i])) {
      const int code = isCodeWord(words[i]) ? codeNumber(words[i]) : 0;
      if ((code != 101 && code != 104) || codeArguments(words[i]) < 2) continue;
      if ((ColorValue(words[i + 1]) << 16 | words[i + 2]) != color_) continue;
      found_ = true;
      if (!replacement_) continue;
      words.set(i + 1, StoryWord(*replacement_ >> 16));
      words.set(i + 2, StoryWord(*replacement_));
    }
  }

  ColorValue color_;
  const ColorValue* replacement_;
  bool found_ = false;
};

}  // namespace

bool ReplaceColorInObjects(ColorValue color, const ColorValue* replacement, ObjectChain& objects) {
  // The first search only looks, so that an object can be kept for undo before the second one
  // alters it. Objects without the color are neither kept nor redrawn.
  ColorSearch search(color, nullptr), exchange(color, replacement);
  bool any = false;
  for (PageObject& object : objects) {
    if (!search.visit(object)) continue;
    any = true;
    // For a mere question the first hit is enough.
    if (!replacement) break;
    if (objects.page()) modelHooks().keepForUndo(object);
    exchange.visit(object);
    DiscardObjectCache(&object);
    modelHooks().invalidateObject(&object);
  }
  return any;
}

bool ReplaceColorEverywhere(Publication& publication, ColorValue color, const ColorValue* replacement) {
  bool any = ReplaceColorInObjects(color, replacement, publication.standardObjects);
  // The |= still runs the call after an earlier hit, so a replacement reaches the overflow texts
  // too; the page loop stops early only when there is no replacement.
  any |= ReplaceColorInObjects(color, replacement, publication.overflowTexts);
  for (PageNumber page(1); IsPageInRange(publication.pages, page) && (replacement || !any); ++page) {
    ObjectList* list = GetPageObjects(publication, page);
    if (!list || !ReplaceColorInObjects(color, replacement, list->objects)) continue;
    any = true;
    if (replacement) PageTableFlag(publication.pages, page, PageFlags::Modified, FlagOp::Set);
  }
  if (any && replacement) MarkModified(publication);
  return any;
}

// PublicationColor becomes the web text color only in a web publication that has web data,
// otherwise black.
ColorValue ResolveColor(const Publication& publication, ColorValue color) {
  if (color == RegistrationColor) return BlackValue;
  if (color != PublicationColor) return color;
  return publication.isWeb() && publication.web ? publication.web->textColor : BlackValue;
}

ColorValue HexTextToColor(const std::string& text) {
  static constexpr std::string_view Digits = "0123456789abcdef";
  ColorValue color = 0;
  // Only the last six characters count, so a leading # drops off. Shorter text fills the low
  // digits, and a character that is no hex digit counts as 0.
  const std::size_t length = std::min<std::size_t>(6, text.size());
  for (char letter : text.substr(text.size() - length)) {
    const std::size_t digit = Digits.find(letter >= 'A' && letter <= 'F' ? char(letter - 'A' + 'a') : letter);
    color = color << 4 | ColorValue(digit == std::string_view::npos ? 0 : digit);
  }
  // "FF8A00" is read as 0xFF8A00 and returned as 0x008AFF.
  return (color & 0xFF) << 16 | (color & 0xFF00) | color >> 16;  // red comes first in the text, and lowest here
}

}  // namespace fv
