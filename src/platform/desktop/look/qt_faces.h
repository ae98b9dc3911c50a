// The shapes that controls and bars are made of, painted with the toolkit's painter in device-independent pixels.
#pragma once

#include <QPainter>

#include "platform/desktop/look/bar_painter.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv::faces {

enum class Arrow { Up, Down, Left, Right };
enum class FieldPlace { Dialog, Bar };

Color mix(Color from, Color to, double part);

// With a border inside the rectangle; an invalid color leaves out the fill or the border.
void box(QPainter& painter, const QRectF& rect, double radius, const QColor& fill, const QColor& border = {},
         double width = 1);
// Between parts, as long as the rectangle and as thick as its thin side.
void line(QPainter& painter, const QRectF& rect, const QColor& color);
void focusRing(QPainter& painter, const QRectF& outside, double radius);
void arrow(QPainter& painter, QPointF center, Arrow to, const QColor& color, double reach = 3.5);
void cross(QPainter& painter, QPointF center, const QColor& color, double reach = 3.5);

// The result is the color of the text on it.
Color pushButton(QPainter& painter, const QRectF& rect, const FaceState& state, bool isDefault);
Color barButton(QPainter& painter, const QRectF& rect, const FaceState& state);
Color field(QPainter& painter, const QRectF& rect, const FaceState& state, FieldPlace place, bool wrong = false);

// Squares of 16; checked is 0 off, 1 on, 2 neither.
void checkBox(QPainter& painter, const QRectF& rect, int checked, const FaceState& state);
void radioButton(QPainter& painter, const QRectF& rect, const FaceState& state);

// At the end of a field: the arrow of a list, the two arrows of a value. Pressed is 1 for up and -1 for down.
void listArrow(QPainter& painter, const QRectF& field, bool enabled);
void stepArrows(QPainter& painter, const QRectF& field, bool enabled, int pressed = 0);

void slider(QPainter& painter, const QRectF& rect, double value, const FaceState& state);
void progress(QPainter& painter, const QRectF& rect, double done);
void scrollHandle(QPainter& painter, const QRectF& handle, const FaceState& state);

// Names of pages in a bar: a track, and on it the current one raised.
void tabTrack(QPainter& painter, const QRectF& rect);
Color trackTab(QPainter& painter, const QRectF& rect, const FaceState& state);

void icon(QPainter& painter, const QRectF& rect, std::string_view name, Color color);

}  // namespace fv::faces
