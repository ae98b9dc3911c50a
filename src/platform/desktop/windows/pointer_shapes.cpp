#include <QGuiApplication>
#include <QPainter>
#include <QPixmap>
#include <cmath>
#include <map>

#include "platform/desktop/look/icons.h"
#include "platform/desktop/windows/qt_pointer.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

struct DesktopShape {
  PointerShape shape;
  Qt::CursorShape desktop;
};

constexpr DesktopShape desktopShapes[] = {
    {PointerShape::Arrow, Qt::ArrowCursor},
    {PointerShape::Wait, Qt::WaitCursor},
    {PointerShape::LeftRight, Qt::SizeHorCursor},
    {PointerShape::UpDown, Qt::SizeVerCursor},
    {PointerShape::Move, Qt::SizeAllCursor},
    {PointerShape::LineEndRising, Qt::SizeBDiagCursor},
    {PointerShape::LineEndFalling, Qt::SizeFDiagCursor},
    {PointerShape::FallingDiagonal, Qt::SizeFDiagCursor},
    {PointerShape::RisingDiagonal, Qt::SizeBDiagCursor},
    {PointerShape::Text, Qt::IBeamCursor},
    {PointerShape::Hand, Qt::OpenHandCursor},
    {PointerShape::Link, Qt::PointingHandCursor},
    {PointerShape::Forbidden, Qt::ForbiddenCursor},
    {PointerShape::Copy, Qt::DragCopyCursor},
};

struct OwnShape {
  PointerShape shape;
  std::string_view drawing;
  Point active;
};

constexpr OwnShape ownShapes[] = {
    {PointerShape::CrossWithObject, "pointer-cross", {11, 11}},
    {PointerShape::Cross, "pointer-cross", {11, 11}},
    {PointerShape::NewText, "pointer-new-text", {9, 12}},
    {PointerShape::Rotate, "rotate", {12, 12}},
    {PointerShape::Crop, "crop", {12, 12}},
    {PointerShape::Zoom, "zoom", {10, 10}},
    {PointerShape::PlacePicture, "pointer-place-picture", {3, 3}},
    {PointerShape::PlaceText, "pointer-place-text", {3, 3}},
    {PointerShape::LinkFrames, "pointer-link", {3, 3}},
};

constexpr int Side = 24;

// Black lines inside a white seam, to be seen on any picture.
QCursor drawn(const OwnShape& own) {
  const double scale = qApp->devicePixelRatio();  // of the finest screen
  const int seam = int(std::lround(scale));
  const Image& lines = iconImage(own.drawing, Side, Black, scale);
  Image picture(lines.width() + 2 * seam, lines.height() + 2 * seam, 32);
  for (int y = 0; y < lines.height(); ++y)
    for (int x = 0; x < lines.width(); ++x)
      if (lines.color(x, y).alpha > 64)
        for (int down = 0; down <= 2 * seam; ++down)
          std::fill_n(picture.pixels(y + down) + x, 2 * seam + 1, pixelOf(White));
  QImage view = viewOf(picture);
  QPainter(&view).drawImage(seam, seam, viewOf(lines));
  QPixmap pixels = QPixmap::fromImage(view.copy());
  pixels.setDevicePixelRatio(scale);
  // X11 takes the active point in pixels of the picture, others in ours.
  const double perPixel = QGuiApplication::platformName() == "xcb" ? scale : 1;
  return QCursor(pixels, int((own.active.x + 1) * perPixel), int((own.active.y + 1) * perPixel));
}

QCursor made(PointerShape shape) {
  for (const DesktopShape& known : desktopShapes)
    if (known.shape == shape) return known.desktop;
  for (const OwnShape& own : ownShapes)
    if (own.shape == shape) return drawn(own);
  return Qt::ArrowCursor;
}

}  // namespace

const QCursor& cursorOf(PointerShape shape) {
  static std::map<PointerShape, QCursor> shapes;
  const auto known = shapes.find(shape);
  return known != shapes.end() ? known->second : shapes.emplace(shape, made(shape)).first->second;
}

}  // namespace fv
