/*
 * Measures each letter once at construction, so that drawing hands over the same advances that
 * made up the width.
 */
#include "platform/graphics/fonts/letter_line.h"

#include "platform/files/code_page.h"
#include "platform/graphics/fonts/font_catalog.h"

namespace fv {

LetterLine::LetterLine(std::string_view text, const Font& font) : font_(font), letters_(charactersOfUtf8(text)) {
  const FontFace& face = fontCatalog().match(font.family, font.weight, font.italic);
  for (char32_t& letter : letters_) {
    // Blanked before it is measured, so a tab or line break takes the advance of a blank.
    if (letter < U' ' || letter == 0x7F) letter = U' ';
    advances_.push_back(face.advance(letter) * font.size);
    width_ += advances_.back();
  }
}

void LetterLine::draw(Surface& surface, PointF baseline, Color color) const {
  surface.text(baseline, letters_, advances_, font_, color);
}

}  // namespace fv
