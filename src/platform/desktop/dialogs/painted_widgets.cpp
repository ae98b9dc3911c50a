#include <QLabel>
#include <QMouseEvent>
#include <QPainter>

#include "platform/desktop/dialogs/qt_control_widgets.h"
#include "platform/desktop/look/icons.h"
#include "platform/desktop/look/pictures.h"
#include "platform/desktop/look/qt_faces.h"
#include "platform/desktop/look/qt_screen_picture.h"
#include "platform/desktop/look/qt_theme.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

void paintThrough(QPainter& painter, const QRect& place, const std::function<void(Surface&)>& paint) {
  if (place.isEmpty()) return;
  const double scale = painter.device()->devicePixelRatioF();
  ScreenPicture picture;
  picture.create(fromQt(place.size()), scale);
  paint(picture.surface);
  painter.drawImage(place.topLeft(), viewOf(picture.pixels, scale));
}

QRect insideOf(const ControlState& area) {
  const int edge = area.about.bare ? 0 : 1;
  return area.widget->rect().adjusted(edge, edge, -edge, -edge);
}

namespace {

// Words and pictures may stand for another control.
class Words : public QLabel {
 public:
  Words(ControlState& control, QWidget* parent) : QLabel(parent), control_(control) {}

 protected:
  void mousePressEvent(QMouseEvent* event) override {
    if (control_.about.labelOf != 0 && event->button() == Qt::LeftButton)
      control_.host->clickOn(control_.about.labelOf);
    else
      event->ignore();  // the dialog looks after it
  }

  ControlState& control_;
};

// What the program paints itself.
class AreaBox : public QWidget {
 public:
  AreaBox(ControlState& control, QWidget* parent) : QWidget(parent), control_(control) { setMouseTracking(true); }

 protected:
  // A dialog or canvas in it fills it.
  void resizeEvent(QResizeEvent*) override {
    for (QObject* child : children())
      if (child->isWidgetType()) static_cast<QWidget*>(child)->setGeometry(insideOf(control_));
  }
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    const QRect inside = insideOf(control_);
    if (!control_.about.bare) {
      faces::box(painter, rect(), 0, Qt::white, qtColor(Role::Edge));  // paper
    }
    paintThrough(painter, inside, [&](Surface& surface) { control_.host->paintArea(control_, surface); });
  }

 private:
  ControlState& control_;
};

// An icon or a larger drawing by its name, or what the program shows in its place. It follows the theme and the screen.
class PictureBox : public Words {
 public:
  PictureBox(ControlState& control, QWidget* parent)
      : Words(control, parent), drawn_(toQt(pictureSize(control.about.picture))) {}

  QSize sizeHint() const override {
    if (!pixmap().isNull()) return pixmap().deviceIndependentSize().toSize();
    return drawn_.isEmpty() ? QSize(1, 1) * theme().measures.icon : drawn_;
  }

 protected:
  void paintEvent(QPaintEvent* event) override {
    if (!pixmap().isNull()) return QLabel::paintEvent(event);
    QPainter painter(this);
    const std::string& name = control_.about.picture;
    const double scale = devicePixelRatioF();
    if (drawn_.isEmpty()) {
      const int side = theme().measures.icon;
      const Image& icon = iconImage(name, side, theme()[isEnabled() ? Role::Text : Role::TextOff], scale);
      painter.drawImage(QRect(0, (height() - side) / 2, side, side), viewOf(icon));
      return;
    }
    if (control_.about.stretch) {  // the panel of a wizard page
      QLinearGradient ground(0, 0, 0, height());
      ground.setColorAt(0, qtColor(Role::Tint));
      ground.setColorAt(1, qtColor(Role::TintStrong));
      painter.fillRect(rect(), ground);
    }
    // In a wizard it keeps its share of the page when type is large.
    const double growth = control_.about.stretch ? double(theme().measures.row) / Measures().row : 1;
    const Image picture = pictureImage(name, scale * growth);
    QRect place({}, drawn_ * growth);
    place.moveCenter(rect().center());
    painter.drawImage(place, viewOf(picture));
  }

 private:
  QSize drawn_;  // of a larger drawing
};

// A tinted field behind other controls.
class PanelBox : public QWidget {
 public:
  using QWidget::QWidget;

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(qtColor(Role::Hover));
    painter.drawRoundedRect(rect(), theme().measures.panelRadius, theme().measures.panelRadius);
  }
};

}  // namespace

QWidget* makeWords(ControlState& control, QWidget* parent) { return new Words(control, parent); }
QWidget* makePicture(ControlState& control, QWidget* parent) { return new PictureBox(control, parent); }
QWidget* makeArea(ControlState& control, QWidget* parent) { return new AreaBox(control, parent); }
QWidget* makePanel(QWidget* parent) { return new PanelBox(parent); }

}  // namespace fv
