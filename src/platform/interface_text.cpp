/*
 * Draws and measures interface text in the theme's base font. Both ways take font and flags from
 * the same two helpers, so a measured size fits what is drawn later with the same style and
 * resolution.
 */
#include "platform/interface_text.h"

#include <QFontMetricsF>
#include <QPainter>
#include <cmath>

#include "platform/qt_values.h"

namespace fv {

static QFont fontOf(const LabelStyle& style, double dotsPerInch) {
  Font font = theme().font(TypeUse::Base);
  // The step is added before scaling: 12 with a step of 1 at 144 dots per inch gives 19.5 pixels.
  font.size = (font.size + style.sizeStep) * dotsPerInch / 96;
  if (style.bold) font.weight = 600;
  return qtFont(font);
}

static int flagsOf(const LabelStyle& style) {
  int flags = Qt::AlignVCenter;
  flags |= style.align == LabelAlign::Left    ? Qt::AlignLeft
           : style.align == LabelAlign::Right ? Qt::AlignRight
                                              : Qt::AlignHCenter;
  flags |= style.wrap ? Qt::TextWordWrap : Qt::TextSingleLine;
  if (style.mnemonics) flags |= Qt::TextShowMnemonic;
  return flags;
}

void drawInterfaceText(QPainter& painter, const Rect& rect, std::string_view text, Color color, const LabelStyle& style,
                       double dotsPerInch) {
  const QFont font = fontOf(style, dotsPerInch);
  const int flags = flagsOf(style);
  QString shown = toQt(text);
  // The flags go along so that the "&" of a mnemonic isn't measured as a letter.
  if (!style.wrap) shown = QFontMetricsF(font).elidedText(shown, Qt::ElideRight, rect.width(), flags);
  painter.setFont(font);
  painter.setPen(toQt(color));
  painter.drawText(toQt(rect), flags, shown);
}

Size interfaceTextSize(std::string_view text, const LabelStyle& style, int maxWidth, double dotsPerInch) {
  // Only wrapped text is laid out within maxWidth; 0 means no limit.
  const QRectF room(0, 0, style.wrap && maxWidth > 0 ? maxWidth : 1e6, 1e6);
  const QRectF box = QFontMetricsF(fontOf(style, dotsPerInch)).boundingRect(room, flagsOf(style), toQt(text));
  const int width = int(std::ceil(box.width()));
  // Rounded up, so 40.2 asks for 41 and nothing is cut. A single line wider than maxWidth reports
  // maxWidth, and drawing shortens it.
  return {maxWidth > 0 ? std::min(width, maxWidth) : width, int(std::ceil(box.height()))};
}

}  // namespace fv
