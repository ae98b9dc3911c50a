/*
 * Fills a dialog's two lists, families and the styles of the chosen family, and keeps the chosen
 * face as a pointer into the font catalog. Opening fills the families and then the styles; later
 * events come in through the command method, which turns typed or chosen text into an entry and
 * refills the styles when the family changes. Family names are painted in their own font if it has
 * glyphs for all their letters.
 */
#include "platform/desktop/dialogs/font_chooser.h"

#include <algorithm>
#include <vector>

#include "platform/desktop/look/theme.h"
#include "platform/graphics/fonts/font_catalog.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

std::string styleName(const FontFace& face) {
  // The numbers are upper limits that are themselves excluded, tried in rising order: 400 is below
  // 450 and adds no word, 700 is below 750 and gives "Bold".
  constexpr std::pair<int, const char*> weights[] = {{150, "Thin"}, {250, "Extra Light"}, {350, "Light"},
                                                     {450, ""},     {550, "Medium"},      {650, "Semibold"},
                                                     {750, "Bold"}, {850, "Extra Bold"},  {2000, "Black"}};
  std::string name;
  for (const auto& [below, word] : weights)
    if (face.weight() < below) {
      name = word;
      break;
    }
  if (face.italic()) name += name.empty() ? "Italic" : " Italic";
  return name.empty() ? "Regular" : name;
}

void paintFontName(Surface& surface, const Rect& rect, std::string_view family, Color color) {
  const FontFace& face = fontCatalog().match(family);
  const std::u32string letters = toQt(family).toStdU32String();
  const bool readable = face.characterSet() != CharacterSet::Symbol &&
                        std::ranges::all_of(letters, [&](char32_t c) { return face.glyph(c) != 0; });
  if (!readable) return surface.label(rect, family, color);

  const double size = theme().fontSize + 2;  // most text faces look smaller than the interface font
  std::vector<double> advances;
  double width = 0;
  for (const char32_t letter : letters) {
    advances.push_back(face.advance(letter) * size);
    width += advances.back();
  }
  const FontMetrics& m = face.metrics();
  // Centers the span from ascent to descent. With a rect from 0 to 24, size 15, ascent 900,
  // descent 300 and an em of 1000 the baseline is (24 + 9) / 2 = 16.5, and the letters reach from
  // 3 to 21.
  const double baseline = (rect.top + rect.bottom + size * (m.ascent - m.descent) / m.emHeight) / 2;
  const int level = surface.save();
  surface.clipRect(rect);
  // A name 200 wide in a rect of 150 gets 0.75, applied to glyphs and advances alike. The lower
  // limit of 1 avoids a division by zero for an empty name.
  const double narrow = std::min(1., rect.width() / std::max(1., width));
  for (double& advance : advances) advance *= narrow;
  surface.text({double(rect.left), baseline}, letters, advances,
               {.family = std::string(family), .size = size, .widthScale = narrow}, color);
  surface.restore(level);
}

void FontChooser::opening(Dialog dialog, std::string_view family, int weight, bool italic) {
  const Control fonts = dialog.item(Fonts);
  fonts.clear();
  for (const std::string& name : fontCatalog().families()) fonts.add(name);
  fonts.setEntryPainter([fonts](Surface& surface, const EntryPaint& place) {
    if (place.index >= 0) paintFontName(surface, place.rect, fonts.entry(place.index), place.text);
  });
  const int index = fonts.find(family);
  fonts.select(index);
  if (index < 0) fonts.setText(family);
  showStyles(dialog, family, weight, italic);
}

void FontChooser::showStyles(Dialog dialog, std::string_view family, int weight, bool italic) {
  const std::vector<const FontFace*> faces = fontCatalog().faces(family);
  const Control styles = dialog.item(Styles);
  styles.clear();
  for (const FontFace* face : faces) styles.add(styleName(*face));
  face_ = faces.empty() ? nullptr : &fontCatalog().match(family, weight, italic);
  // A face that isn't among the listed ones is found at the end: with four faces 4 % 4 selects the
  // first. The divisor is at least 1 for a family without faces.
  styles.select(int(std::ranges::find(faces, face_) - faces.begin()) % std::max(1, int(faces.size())));
}

// A few letters name an entry: "tim" is Times New Roman.
static int entryMeant(const Control& list) {
  const std::string typed = list.text();
  const int index = list.find(typed);
  return index >= 0 || typed.empty() ? index : list.findPrefix(typed);
}

bool FontChooser::command(Dialog dialog, int id, int notification) {
  if (id != Fonts && id != Styles) return false;
  const Control list = dialog.item(id);
  const int meant = entryMeant(list);
  if (notification == FocusLost && meant >= 0) list.select(meant);
  if (notification != Chosen && notification != Changed) return false;

  const FontFace* before = face_;
  if (id == Fonts) {
    // The style stays where the other family has it.
    showStyles(dialog, meant < 0 ? list.text() : list.entry(meant), before ? before->weight() : 400,
               before && before->italic());
  } else {
    const std::vector<const FontFace*> faces = fontCatalog().faces(dialog.item(Fonts).text());
    // Without a match, -1 becomes a huge unsigned number, fails this test and leaves the face as
    // it was.
    if (std::size_t(meant) < faces.size()) face_ = faces[std::size_t(meant)];
  }
  return face_ != before;
}

}  // namespace fv
