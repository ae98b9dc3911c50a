#include "drawing/letters/character_colors.h"

#include "drawing/drawing_state.h"
#include "model/colors/color_table.h"
#include "model/objects/object_lists.h"
#include "model/publication.h"
#include "model/view_words.h"

namespace fv {

bool showsAsHyperlink(const PageObject& text, const TextAttributes& attributes) {
  Publication* publication = viewWords().webPublishing() ? publicationOf(&text) : nullptr;
  if (!publication || !publication->web) return false;
  HyperlinkTable& links = publication->hyperlinks;
  return isLink(FindHyperlink(links, attributes.hyperlink)) || isLink(FindHyperlink(links, text.hyperlinkId));
}

// A screen has no thinner lines than a pixel, which would fill small letters up; paler ones leave them open. A width of
// whole pixels would be laid on them, beside the letter's edge.
static void fitToPixels(Pen& pen) {
  constexpr double Palest = 0.4, NotWhole = 0.001;
  pen.color.alpha = std::uint8_t(255 * std::clamp(pen.width, Palest, 1.0));
  pen.width = std::max(pen.width, 1.0) + NotWhole;
}

LetterPaint SelectCharacterColors(const DrawContext& context, const PageObject& text, const TextAttributes& a) {
  constexpr int OutlinesOfAnEm = 50;
  const bool outlined = a.style & TextStyleFlags::Outline;
  PatternCode pattern = PatternCode(a.pattern);
  ColorValue color = a.color;
  if (showsAsHyperlink(text, a)) {
    color = publicationOf(&text)->web->linkColor;
    if (pattern == PatternCode::White) pattern = PatternCode::Solid;
  }
  if (pattern != PatternCode::White && resolvedColor(context, color) == WhiteValue) pattern = PatternCode::White;
  // White letters are seen under the pointer only where they are dark.
  if (text.state == ObjectState::Dragged && pattern == PatternCode::White && !outlined) {
    pattern = PatternCode::Solid;
    color = BlackValue;
  }

  LetterPaint paint;
  const bool hollow = outlined && pattern == PatternCode::Solid && a.tint == 100;
  paint.fill = patternBrush(context, hollow ? PatternCode::White : pattern, a.tint, color);
  paint.bars = outlined ? patternBrush(context, PatternCode::Solid, 100, color) : paint.fill;
  if (!outlined) return paint;
  if (const std::optional<Color> line = drawnColor(context, color)) {
    paint.outline = {PenStyle::Solid, *line, a.size * context.mapping.scaleY() / OutlinesOfAnEm};
    paint.outline.join = PenJoin::Round;
    if (context.target != DrawTarget::Paper) fitToPixels(paint.outline);
  }
  return paint;
}

}  // namespace fv
