/*
 * Fills lists and combos with colors, fonts or alignments and gives them painters that draw each
 * entry by its meaning. The number stored behind an entry is the link between the two halves:
 * filling puts it there, and the painters and watchers read it back to find the swatch, the face
 * or the style. The painters run long after the filling has returned, so they hold copies of what
 * they need.
 */
#include "frame/dialog_kit/list_items.h"

#include <algorithm>
#include <vector>

#include "model/doors.h"
#include "platform/desktop/dialogs/font_chooser.h"
#include "platform/desktop/look/bar_painter.h"
#include "platform/desktop/look/theme.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/fonts/font_table.h"
#include "text/stories/text_state.h"

namespace fv {

// The sample stands before the text, in the middle of the line.
static Rect sampleRect(const Rect& entry, Size sample) {
  // An entry from 10 to 30 and a sample 14 high give (10 + 30 - 14) / 2 = 13, so the sample
  // reaches from 13 to 27.
  const int top = (entry.top + entry.bottom - sample.height) / 2;
  return {entry.left, top, entry.left + sample.width, top + sample.height};
}

static Rect besideSample(const Rect& entry, const Rect& sample) {
  return {sample.right + theme().measures.rowGap, entry.top, entry.right, entry.bottom};
}

// ---- Colors

void listColors(const Control& control, const ColorListSource& source, bool selectCurrent) {
  control.clear();
  int current = -1;
  ColorListStep step = NextColorListItem(source, ColorItem::None);
  for (; step.item != ColorItem::None; step = NextColorListItem(source, step.item)) {
    const int index = control.add(ColorListItemText(source, step.item).text, step.item);
    if (step.current && current < 0) current = index;
  }
  // What the source points to may be gone when the list is seen.
  std::vector<Color> colors;
  // Read back from the control and not collected while adding, so that colors[i] belongs to entry
  // i wherever the control has put it.
  for (int i = 0; i < control.count(); ++i) {
    colors.push_back(Color::fromValue(ColorListItemText(source, int(control.data(i))).color));
  }
  control.setEntryPainter([control, colors](Surface& surface, const EntryPaint& entry) {
    // Entries that were added after the filling have no color here and are not painted.
    if (entry.index < 0 || entry.index >= int(colors.size())) return;
    const Measures& measures = theme().measures;
    const Rect swatch = sampleRect(entry.rect, {measures.swatchWidth, measures.swatchHeight});
    const std::int64_t item = control.data(entry.index);
    const SwatchKind kind = item == ColorItem::Clear      ? SwatchKind::None
                            : item == ColorItem::Original ? SwatchKind::Mixed
                                                          : SwatchKind::Color;
    paintSwatch(surface, swatch, kind, colors[entry.index], {.enabled = entry.enabled});
    surface.label(besideSample(entry.rect, swatch), control.entry(entry.index), entry.text);
  });
  if (selectCurrent && current >= 0) control.select(current);
}

// ---- Fonts

// Of two fonts with one name, that of the system stays beside one of a printer, and one that is there beside one that
// is missing.
static bool replaces(const FontEntry& later, const FontEntry& earlier) {
  // A printer's font gives way to any later one that is not missing, another font gives way just
  // when it is missing itself. So a system font that is there keeps its place whatever follows.
  if (earlier.flags & FontFlags::DeviceFont) return !(later.flags & FontFlags::Missing);
  return earlier.flags & FontFlags::Missing;
}

void listFonts(const Control& control, FontsListed which) {
  std::vector<const FontEntry*> fonts;
  for (const FontEntry& font : fontTable().entries) {
    if (which == FontsListed::OfPrinters ? font.device != 0 : font.available()) fonts.push_back(&font);
  }
  // Sorting brings equal names together, so the loop below need compare each font with the one
  // kept last. Being stable, it leaves fonts of one name in the order of the table, which decides
  // who is earlier in replaces.
  std::ranges::stable_sort(fonts, sortsBefore, &FontEntry::name);
  control.clear();
  const FontEntry* kept = nullptr;
  for (const FontEntry* font : fonts) {
    if (kept && sameText(kept->name, font->name)) {
      if (!replaces(*font, *kept)) continue;
      // The entry to be replaced is the last one, as nothing has been added since it was kept.
      control.remove(control.count() - 1);
    }
    kept = font;
    control.add(font->flags & FontFlags::Missing ? "?" + font->name : font->name, font->faceNumber);
  }
  control.setEntryPainter([control](Surface& surface, const EntryPaint& entry) {
    if (entry.index < 0) return;
    const std::string name = control.entry(entry.index);
    const bool isFont = control.data(entry.index) >= 0;  // else a word such as "Auto"
    isFont ? paintFontName(surface, entry.rect, name, entry.text) : surface.label(entry.rect, name, entry.text);
  });
  // Whole and in plain letters, whatever the font makes of its name.
  control.watchEntries([control](int index) {
    const std::int64_t face = index < 0 ? -1 : control.data(index);
    face < 0 ? SetStatusPrompt(IdlePrompt) : SetStatusPrompt(FontPrompt, int(face));
  });
}

// ---- Alignments and styles

void listAlignments(const Control& control) {
  // The order in which they are seen. The value itself goes behind each entry, so this order can
  // change without changing what a choice means.
  static constexpr TextAlignment Order[] = {TextAlignment::Left, TextAlignment::Right, TextAlignment::Centered,
                                            TextAlignment::JustifiedLeft, TextAlignment::Spread};
  control.clear();
  for (const TextAlignment alignment : Order) {
    // The strings must follow ForceJustify in the order of the TextAlignment values, as the value
    // is added to its number.
    control.add(LoadStringRes(numberOf(StringId::ForceJustify) + int(alignment)), int(alignment));
  }
  control.setEntryPainter([control](Surface& surface, const EntryPaint& entry) {
    if (entry.index >= 0) surface.label(entry.rect, control.entry(entry.index), entry.text);
  });
}

// Sets the painter and nothing else: the caller adds the entries, with the number of the style
// behind each, as that is what the sample is given.
void showStyleSamples(const Control& control, StyleSample sample, Size size) {
  control.setEntryPainter([control, sample = std::move(sample), size](Surface& surface, const EntryPaint& entry) {
    if (entry.index < 0) return;
    const Rect place = sampleRect(entry.rect, size);
    sample(surface, place, int(control.data(entry.index)), entry.text);
    surface.label(besideSample(entry.rect, place), control.entry(entry.index), entry.text);
  });
}

}  // namespace fv
