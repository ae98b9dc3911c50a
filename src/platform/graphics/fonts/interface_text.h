// Interface text as the toolkit sets it: the theme's font, scripts of all kinds, an ellipsis where room is short.
#pragma once

#include "platform/graphics/surface.h"

class QPainter;

namespace fv {

// The font of all interface text from now on; its size is for 96 dots an inch.
void setInterfaceFont(const Font& font);

void drawInterfaceText(QPainter& painter, const Rect& rect, std::string_view text, Color color, const LabelStyle& style,
                       double dotsPerInch);
// The same as an outline, to be filled by the winding rule.
Path interfaceTextShape(const Rect& rect, std::string_view text, const LabelStyle& style, double dotsPerInch);
Size interfaceTextSize(std::string_view text, const LabelStyle& style, int maxWidth, double dotsPerInch);

}  // namespace fv
