#include "drawing/pages/page_hints.h"

#include <string_view>

#include "drawing/page_marks.h"
#include "platform/desktop/look/icons.h"

namespace fv {

static constexpr int Side = 28;

Rect pageHintRect(const ViewMapping& mapping, const PostItEntry& hint) {
  const Point middle = mapping.toDevice(hint.position);
  return {middle.x - Side / 2, middle.y - Side / 2, middle.x + Side / 2, middle.y + Side / 2};
}

static void drawHint(Surface& surface, const Rect& rect, unsigned iconKind) {
  static constexpr std::string_view Icons[] = {"page-hint", "page-hint-important", "page-hint-question",
                                               "page-hint-idea"};
  static constexpr int IconSide = 24, Inset = (Side - IconSide) / 2;
  surface.rectangle(rect, {PenStyle::Solid, pageMarks.hintEdge}, Brush::solid(pageMarks.hint));
  if (iconKind >= std::size(Icons)) return;
  const Image& icon = iconImage(Icons[iconKind], IconSide, pageMarks.hintText, surface.facts().interfaceScale());
  const Rect place{rect.left + Inset, rect.top + Inset, rect.right - Inset, rect.bottom - Inset};
  surface.image(place, icon, {0, 0, icon.width(), icon.height()});
}

void DrawObjectListMarks(const DrawContext& context, const ObjectList& list) {
  for (const PostItEntry& hint : list.notes) {
    const Rect rect = pageHintRect(context.mapping, hint);
    if (context.surface.isVisible(rect)) drawHint(context.surface, rect, hint.iconKind);
  }
}

}  // namespace fv
