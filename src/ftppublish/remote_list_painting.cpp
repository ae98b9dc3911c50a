// How the items of the remote list look in its four views.
#include "ftppublish/remote_file_list.h"
#include "ftppublish/resource_library.h"
#include "platform/desktop/dialogs/file_kinds.h"
#include "platform/desktop/look/theme.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

constexpr int Padding = 8;

constexpr StringId ColumnNames[ItemColumns] = {StringId::FtpNameColumn, StringId::FtpSizeColumn,
                                               StringId::FtpTypeColumn, StringId::FtpModifiedColumn};

void paintIcon(Surface& surface, const RemoteItem& item, Point corner, int side) {
  const Image& icon = fileKindIcon(item.name, item.folder, side, surface.facts().interfaceScale());
  surface.image(Rect{corner.x, corner.y, corner.x + side, corner.y + side}, icon, {0, 0, icon.width(), icon.height()});
}

void paintSortArrow(Surface& surface, const Rect& place, bool ascending) {
  const double x = place.right - 12, y = (place.top + place.bottom) / 2.0, reach = ascending ? 2 : -2;
  const std::array<PointF, 3> points = {PointF{x - 4, y + reach}, {x, y - reach}, {x + 4, y + reach}};
  surface.polyline(points, Pen{.color = theme()[Role::TextSoft], .width = 1.5});
}

}  // namespace

void RemoteFileList::paint(const PaintRequest& request) {
  Surface& surface = canvas_.surface();
  surface.fillRect(canvas_.area(), Brush::solid(theme()[Role::Field]));
  const Rect wanted = request.region.bounds();
  for (int i = 0; i < count(); ++i) {
    const Rect place = onCanvas(layout_.placeOf(i));
    if (place.top > canvas_.size().height && !(layout_.view == ItemView::List)) break;
    if (place.intersects(wanted)) paintItem(surface, i);
  }
  if (layout_.headerHeight() > 0) paintHeader(surface);
  if (drag_ == Drag::Items) paintDragged(surface);
}

void RemoteFileList::paintHeader(Surface& surface) const {
  const Theme& look = theme();
  const Rect area{0, 0, canvas_.size().width, layout_.headerHeight()};
  surface.fillRect(area, Brush::solid(look[Role::Surface]));
  surface.fillRect(Rect{0, area.bottom - 1, area.right, area.bottom}, Brush::solid(look[Role::Line]));
  for (int i = 0; i < ItemColumns; ++i) {
    Rect place = layout_.columnPlace(ItemColumn(i));
    place.left -= scroll_.x;
    place.right -= scroll_.x;
    surface.fillRect(Rect{place.right - 1, place.top + 6, place.right, place.bottom - 6},
                     Brush::solid(look[Role::Line]));
    const bool sorts = order_.column == ItemColumn(i);
    if (sorts) paintSortArrow(surface, place, order_.ascending);
    const Rect words{place.left + Padding, place.top, place.right - (sorts ? 20 : Padding), place.bottom};
    const LabelAlign align = ItemColumn(i) == ItemColumn::Size ? LabelAlign::Right : LabelAlign::Left;
    surface.label(words, textOf(ColumnNames[i]), look[Role::TextSoft], {.align = align});
  }
}

void RemoteFileList::paintItem(Surface& surface, int index) const {
  const Theme& look = theme();
  const RemoteItem& item = items_[std::size_t(index)];
  const Rect place = onCanvas(layout_.placeOf(index));
  const bool selected = selected_.contains(item.number);
  const bool target = drag_ == Drag::Items && item.folder && !selected && place.contains(pointer_);
  const int unit = look.measures.unit, radius = look.measures.fieldRadius;
  const Rect face{place.left + unit / 2, place.top + 1, place.right - unit / 2, place.bottom - 1};
  const bool focus = index == current_ && canvas_.hasFocus();
  if (selected || target || focus) {
    Path shape;
    shape.addRoundRect(face, radius, radius);
    const Brush ground = target     ? Brush::solid(look[Role::TintStrong])
                         : selected ? Brush::solid(look[Role::Tint])
                                    : Brush::none();
    surface.path(shape, focus || target ? Pen{.color = look[Role::Accent], .width = 1} : Pen::none(), ground);
  }
  const Color text = look[selected || target ? Role::OnTint : Role::Text];

  if (layout_.view == ItemView::LargeIcons) {
    const int left = place.left + (place.width() - LargeIcon) / 2;
    paintIcon(surface, item, {left, place.top + 2 * unit}, LargeIcon);
    const Rect words{face.left + unit, place.top + LargeIcon + 2 * unit, face.right - unit, face.bottom - unit / 2};
    surface.label(words, item.name, text, {.align = LabelAlign::Center});
    return;
  }
  const int side = look.measures.icon;
  paintIcon(surface, item, {place.left + Padding, place.top + (place.height() - side) / 2}, side);
  const int begin = place.left + Padding + side + unit;
  if (layout_.view != ItemView::Details)
    return surface.label({begin, place.top, place.right - Padding, place.bottom}, item.name, text);
  for (int i = 0; i < ItemColumns; ++i) {
    const Rect column = layout_.columnPlace(ItemColumn(i));
    const Rect words{i == 0 ? begin : column.left + place.left + Padding, place.top,
                     column.right + place.left - Padding, place.bottom};
    const LabelAlign align = ItemColumn(i) == ItemColumn::Size ? LabelAlign::Right : LabelAlign::Left;
    const Color ink = i == 0 || selected || target ? text : look[Role::TextSoft];
    surface.label(words, itemText(item, ItemColumn(i)), ink, {.align = align});
  }
}

// What is dragged follows the pointer, named after the item that was pressed.
void RemoteFileList::paintDragged(Surface& surface) const {
  const Theme& look = theme();
  const RemoteItem& item = items_[std::size_t(current_)];
  const int side = look.measures.icon, unit = look.measures.unit;
  const int width = side + 3 * unit + std::min(surface.labelSize(item.name).width + unit, 240);
  const Rect place{pointer_.x + 8, pointer_.y + 8, pointer_.x + 8 + width, pointer_.y + 8 + side + 2 * unit};
  Path shape;
  shape.addRoundRect(place, look.measures.panelRadius, look.measures.panelRadius);
  surface.path(shape, Pen{.color = look[Role::EdgeSoft], .width = 1}, Brush::solid(look[Role::Panel]));
  paintIcon(surface, item, {place.left + unit, place.top + unit}, side);
  surface.label({place.left + side + 2 * unit, place.top, place.right - unit, place.bottom}, item.name,
                look[Role::Text]);
}

}  // namespace fv::ftppublish
