// The toolkit's style class behind control_style.h. What it doesn't paint itself comes from the plainest style that the
// toolkit has.
#pragma once

#include <QProxyStyle>

#include "platform/desktop/look/qt_faces.h"

namespace fv {

// Names of the dynamic properties behind qt_control_style.h.
inline constexpr char BarProperty[] = "fvBar";
inline constexpr char IconProperty[] = "fvIcon";
inline constexpr char WrongProperty[] = "fvWrong";
inline constexpr char TrackProperty[] = "fvTrack";
// The icon of a menu item that is seen in place of its text.
inline constexpr QLatin1String MenuFaceIcon("fvMenuFace");

class ControlStyle : public QProxyStyle {
 public:
  ControlStyle() : QProxyStyle("fusion") {}

  using QProxyStyle::polish;
  void polish(QPalette& palette) override;
  void polish(QWidget* widget) override;
  using QProxyStyle::unpolish;
  void polish(QApplication* application) override;
  void unpolish(QApplication* application) override;
  bool eventFilter(QObject* object, QEvent* event) override;

  int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override;
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* data) const override;
  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                         const QWidget* widget) const override;
  QRect subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const override;
  QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                       const QWidget* widget) const override;

  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override;
  void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                          const QWidget* widget) const override;

 private:
  bool altDown_ = false;
};

// Room inside a field before its text; more in a bar than in a dialog, and a value field begins with its icon.
int fieldPadding(const QWidget* widget);
FaceState stateOf(const QStyleOption& option);
QFont buttonFont(const QWidget* widget, const QFont& font, bool isDefault);

}  // namespace fv
