// What stands behind a Canvas handle.
#pragma once

#include <QWidget>
#include <array>
#include <memory>

#include "platform/canvas.h"
#include "platform/qt_windows.h"

class QPainter;
class QScrollBar;

namespace fv {

class CanvasWidget;

// The two pictures of a canvas and what of them the screen does not show yet.
struct CanvasPictures {
  explicit CanvasPictures(QWidget& widget) : widget(widget) {}

  Surface& surface();
  Surface& marks();
  void setSize(Size newSize, bool keep);  // keep: the old pixels stay around the same centre
  void scroll(int dx, int dy);
  void clearMarks(const Region& region);
  void touched(const Rect& rect);
  void show();  // on the screen when the call returns
  void compose(QPainter& painter, const QRect& part);

  QWidget& widget;
  Size size{1, 1};
  Image page;
  Image marksPage;
  std::unique_ptr<Surface> pageSurface;
  std::unique_ptr<Surface> marksSurface;
  Rect marked;   // all marks lie in it
  Rect unshown;  // drawn since the last copy to the screen
};

struct CanvasState {
  explicit CanvasState(CanvasWidget& widget);
  ~CanvasState();
  CanvasState(const CanvasState&) = delete;
  CanvasState& operator=(const CanvasState&) = delete;

  static std::shared_ptr<CanvasState> of(const Canvas& canvas);

  std::int64_t hear(const Event& event);  // 0: nobody did anything with it
  void destroy();
  void followWidget();  // after a change of its size or of its scroll bars
  void invalidate(const Region& region);
  bool canPaint() const;
  void paint(bool whole);
  void loseCapture();

  CanvasWidget* widget;  // none when it is gone
  std::shared_ptr<const CanvasHandlers> handlers = std::make_shared<CanvasHandlers>();
  CanvasPictures pictures;
  Region invalid;
  CanvasPaint painting = CanvasPaint::Soon;
  bool keepsPicture = false;
  bool redraw = true;
  bool isPainting = false;
  bool dead = false;
  std::array<QScrollBar*, 2> scrollBars{};  // vertical, horizontal
};

class CanvasWidget : public QWidget {
 public:
  CanvasWidget(QWidget* parent, Qt::WindowFlags flags);
  ~CanvasWidget() override;

  const std::shared_ptr<CanvasState> state;

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  void changeEvent(QEvent* event) override;
  bool focusNextPrevChild(bool) override { return false; }  // Tab is a key like others
  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

 private:
  void drop(QEvent& event);
};

inline constexpr Qt::WindowFlags FloatingFlags =
    Qt::Tool | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus | Qt::NoDropShadowWindowHint;

// The canvas that this widget is; none for a control.
std::shared_ptr<CanvasState> canvasStateOf(const QWidget* widget);

// One paint of a canvas that needs it; false when none does. Those that paint only when asked take part in waits.
bool paintNextCanvas(bool reluctantToo);

// Where the focus goes although its window never takes it by itself.
void giveFocus(QWidget& widget);

}  // namespace fv
