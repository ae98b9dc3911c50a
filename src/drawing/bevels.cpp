#include "drawing/bevels.h"

#include <array>

#include "platform/desktop/theme.h"

namespace fv {

namespace {
enum Edges : unsigned { None = 0, Left = 1, Top = 2, Right = 4, Bottom = 8, All = 15 };
struct Face {
  unsigned edges;
  Role edge;
  Role inside;
};
constexpr std::array<Face, 17> Faces{{
    {None, Role::Line, Role::Surface},
    {All, Role::EdgeSoft, Role::Surface},
    {All, Role::Edge, Role::Surface},
    {All, Role::Line, Role::Surface},
    {All, Role::EdgeSoft, Role::Surface},
    {All, Role::Edge, Role::Surface},
    {All, Role::Edge, Role::Surface},
    {All, Role::Edge, Role::Press},
    {None, Role::Line, Role::Surface},
    {Top | Bottom, Role::Line, Role::Tint},
    {Left | Right, Role::Line, Role::Tint},
    {Left, Role::Line, Role::Surface},
    {Top, Role::Line, Role::Surface},
    {Right, Role::Line, Role::Surface},
    {Bottom, Role::Line, Role::Surface},
    {All, Role::Line, Role::Surface},
    {All, Role::Edge, Role::Field},
}};
}  // namespace

void DrawBevelFrame(Surface& surface, const Rect& rect, Bevel style, bool fill) {
  const Face& face = Faces[std::size_t(style)];
  if (fill) surface.fillRect(rect, Brush::solid(theme()[face.inside]));
  const Brush edge = Brush::solid(theme()[face.edge]);
  if (face.edges & Left) surface.fillRect(RectF(rect.left, rect.top, rect.left + 1, rect.bottom), edge);
  if (face.edges & Top) surface.fillRect(RectF(rect.left, rect.top, rect.right, rect.top + 1), edge);
  if (face.edges & Right) surface.fillRect(RectF(rect.right - 1, rect.top, rect.right, rect.bottom), edge);
  if (face.edges & Bottom) surface.fillRect(RectF(rect.left, rect.bottom - 1, rect.right, rect.bottom), edge);
}

}  // namespace fv
