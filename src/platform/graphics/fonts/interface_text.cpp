/*
 * Draws and measures the labels of the interface with Qt, and can give a label's shape as a path
 * instead of painting it. Drawing, shape and size share fontOf() and flagsOf(), so they agree on
 * font, alignment and line breaks. For the shape, drawInterfaceText() paints on an OutlineDevice,
 * whose engine collects everything in one QPainterPath. The font set by setInterfaceFont() is
 * shared by all calls and read anew in each.
 */
#include "platform/graphics/fonts/interface_text.h"

#include <QFontMetricsF>
#include <QPaintDevice>
#include <QPaintEngine>
#include <QPainter>
#include <cmath>

#include "platform/graphics/pixels/qt_paths.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

// Takes shapes and letters as one outline.
class OutlineEngine final : public QPaintEngine {
 public:
  // Claims all features so that QPainter passes shapes on as they are instead of emulating what an
  // engine lacks.
  OutlineEngine() : QPaintEngine(QPaintEngine::AllFeatures) {}
  QPainterPath outline;

  bool begin(QPaintDevice*) override { return true; }
  bool end() override { return true; }
  Type type() const override { return User; }
  void updateState(const QPaintEngineState& state) override {
    // Qt reports only what changed, so the transform is kept for the shapes that follow.
    if (state.state() & DirtyTransform) transform_ = state.transform();
  }
  void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
  // The other shapes end here too, so the transform is applied once and in one place.
  void drawPath(const QPainterPath& path) override { outline.addPath(transform_.map(path)); }
  void drawRects(const QRectF* rects, int count) override {
    QPainterPath path;
    for (int i = 0; i < count; ++i) path.addRect(rects[i]);
    drawPath(path);
  }
  void drawLines(const QLineF* lines, int count) override {
    QPainterPath path;
    for (int i = 0; i < count; ++i) path.moveTo(lines[i].p1()), path.lineTo(lines[i].p2());
    // A line has no area of its own; the pen's stroke around it becomes the outline, which is how
    // underlines get their thickness.
    QPainterPathStroker stroker(painter()->pen());
    drawPath(stroker.createStroke(path));
  }
  void drawTextItem(const QPointF& at, const QTextItem& item) override {
    QPainterPath path;
    path.addText(at, item.font(), item.text());
    drawPath(path);
  }

 private:
  QTransform transform_;
};

class OutlineDevice final : public QPaintDevice {
 public:
  explicit OutlineDevice(double dotsPerInch) : dotsPerInch_(int(std::lround(dotsPerInch))) {}
  const QPainterPath& outline() const { return engine_.outline; }
  // Qt asks through a const method but paints into the engine. The engine belongs to the device,
  // so the painter must end before the device goes.
  QPaintEngine* paintEngine() const override { return const_cast<OutlineEngine*>(&engine_); }

 protected:
  int metric(PaintDeviceMetric metric) const override {
    switch (metric) {
      case PdmWidth:
      case PdmHeight:
        // 1048576 pixels each way, far more room than a label takes.
        return 1 << 20;
      case PdmDpiX:
      case PdmDpiY:
      case PdmPhysicalDpiX:
      case PdmPhysicalDpiY:
        return dotsPerInch_;
      case PdmDevicePixelRatioScaled:
        // Qt expects the ratio multiplied by this scale, so this stands for a ratio of 1.
        return int(devicePixelRatioFScale());
      case PdmDepth:
        return 32;
      default:
        return 1;
    }
  }

 private:
  OutlineEngine engine_;
  int dotsPerInch_;
};

}  // namespace

static Font interfaceFont;

void setInterfaceFont(const Font& font) { interfaceFont = font; }

static QFont fontOf(const LabelStyle& style, double dotsPerInch) {
  Font font = interfaceFont;
  // The step is added before scaling: size 12 with a step of 1 at 144 dots per inch gives 13 * 144
  // / 96 = 19.5.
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
  // With this flag "&" is not shown but underlines the letter after it; without it "&" is drawn
  // like any other sign.
  if (style.mnemonics) flags |= Qt::TextShowMnemonic;
  return flags;
}

void drawInterfaceText(QPainter& painter, const Rect& rect, std::string_view text, Color color, const LabelStyle& style,
                       double dotsPerInch) {
  const QFont font = fontOf(style, dotsPerInch);
  const int flags = flagsOf(style);
  QString shown = toQt(text);
  // Only a single line is shortened with an ellipsis. The flags go along so that a hidden "&" does
  // not count towards the width.
  if (!style.wrap) shown = QFontMetricsF(font).elidedText(shown, Qt::ElideRight, rect.width(), flags);
  painter.setFont(font);
  painter.setPen(toQt(color));
  painter.drawText(toQt(rect), flags, shown);
}

// Through a device that gathers what the toolkit would paint, so that lines, ellipses and underlines are the same.
Path interfaceTextShape(const Rect& rect, std::string_view text, const LabelStyle& style, double dotsPerInch) {
  OutlineDevice device(dotsPerInch);
  QPainter painter(&device);
  // The colour has no effect, as the engine keeps only geometry.
  drawInterfaceText(painter, rect, text, Black, style, dotsPerInch);
  painter.end();
  return fromQt(device.outline());
}

Size interfaceTextSize(std::string_view text, const LabelStyle& style, int maxWidth, double dotsPerInch) {
  // Without wrapping or a positive maxWidth the room is practically endless, so the text's own
  // extent is measured.
  const QRectF room(0, 0, style.wrap && maxWidth > 0 ? maxWidth : 1e6, 1e6);
  const QRectF box = QFontMetricsF(fontOf(style, dotsPerInch)).boundingRect(room, flagsOf(style), toQt(text));
  const int width = int(std::ceil(box.width()));
  // Rounded up so that the text fits: 240.3 becomes 241. With a maxWidth of 200 the answer is 200,
  // and drawing an unwrapped label at that width shortens it.
  return {maxWidth > 0 ? std::min(width, maxWidth) : width, int(std::ceil(box.height()))};
}

}  // namespace fv
