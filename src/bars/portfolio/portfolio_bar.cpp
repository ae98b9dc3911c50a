/*
 * Paints the Portfolio's designs as a scrolled grid of cards and lets mouse and keys choose one,
 * drag it to the page or place it there. The session's one PortfolioBar holds the canvas, the list
 * as last read, the previews drawn so far, the choice and the drag. showDesigns() renews the list
 * from the publication; painting, dragging and placing go through it first, since a design points
 * to its object. Choices by mouse, key or name run through chooseDesign(), which scrolls, repaints
 * and marks the bars as old, so that the list of names follows.
 */
#include "bars/portfolio/portfolio_bar.h"

#include <algorithm>
#include <cstdlib>
#include <map>

#include "bars/bar.h"
#include "bars/bar_fields.h"
#include "bars/drag_picture.h"
#include "bars/portfolio/portfolio_designs.h"
#include "docfile/files/portfolio_file.h"
#include "drawing/view/spread_layout.h"
#include "drawing/view/view_area.h"
#include "drawing/view/view_mapping.h"
#include "exchange/pictures/shown_objects.h"
#include "frame/commands/menu_tree.h"
#include "frame/window/main_window.h"
#include "frame/window/status_line.h"
#include "model/objects/object_geometry.h"
#include "platform/desktop/look/bar_painter.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/canvas_text.h"
#include "platform/desktop/windows/menu.h"
#include "platform/desktop/windows/pointer.h"
#include "platform/graphics/image_surface.h"
#include "shared/bar_host.h"
#include "shared/command_ids.h"
#include "shared/inches.h"
#include "shared/item_types.h"
#include "shared/program_hub.h"
#include "shared/program_state.h"
#include "text/lines/line_records.h"

namespace fv {

namespace {

// The object is kept beside the picture because a number can be given out again after its design
// was deleted, and the picture would then show something else.
struct Preview {
  ObjectId object;
  Image picture;
};

struct PortfolioBar {
  Canvas canvas;  // with the previews
  std::vector<Design> designs;
  std::map<int, Preview> previews;  // drawn once for each design
  // A design's number and not its place, so it outlasts a new order of the list; 0 stands for
  // none.
  int chosen = 0;
  int top = 0;  // pixels that are scrolled away
  // Where the button went down, in the canvas's coordinates. It is set from the press until the
  // release or the loss of capture.
  std::optional<Point> pressed;
  // Exists only once the pointer has gone beyond the threshold, which is how a release tells a
  // drop from a click.
  std::unique_ptr<DragPicture> dragged;
};
PortfolioBar& portfolioBar() { return session().part<PortfolioBar>(); }

// ---- Pictures

// A short text does not fill its column.
void fitToLines(PageObject& text, Rect& area) {
  // Line ends can be read only after breaking, so text whose lines are not complete is broken
  // first.
  if (!textLines(&text).complete) BreakLines(&text);
  const std::vector<LineRecord>& lines = textLines(&text).lines;
  if (lines.empty() || IsObjectRotated(&text)) return;
  auto [left, right] = lines.front().textEnds();
  for (const LineRecord& line : lines) {
    left = std::min(left, line.textEnds().first);
    right = std::max(right, line.textEnds().second);
  }
  // Line ends count from the text's origin: with an origin of 1000 and ends of 0 and 1500 the area
  // runs from 1000 to 2500.
  const int column = text.as<TextData>()->origin.x;
  area.left = column + left;
  area.right = column + right;
}

// Picks the resolution at which the object just fills the room. An object of 2880 by 1440 twips in
// a room of 100 by 60 at scale 2 gives min(200 / 2880, 120 / 1440) * 1440, about 100 dots per
// inch, and so a picture of about 200 by 100 pixels.
Image drawPreview(PageObject& object, Size room, double scale) {
  ShownObjects shown(withBelongings(object));
  if (object.isText()) fitToLines(object, shown.area);
  const double width = std::max(shown.area.width(), 1), height = std::max(shown.area.height(), 1);
  const double dots = std::min(room.width * scale / width, room.height * scale / height) * TwipsPerInch;
  // At the upper limit a small object stays smaller than the room; the lower one keeps a huge
  // object from getting no dots at all.
  const int dotsPerInch = std::clamp(int(dots), 1, 300);
  const Size size = shown.size(dotsPerInch);
  Image picture = Image::create(size.width, size.height, 32);
  if (picture.isNull()) return picture;
  const auto surface = makeImageSurface(picture, {.dotsPerInch = double(dotsPerInch), .touched = {}});
  surface->fillRect(Rect{0, 0, picture.width(), picture.height()}, Brush::solid(White));
  shown.draw(*surface, dotsPerInch);
  return picture;
}

// A kept picture is drawn again only when its number has passed to another object. A new room
// alone does not renew it, as paintDesign() fits it to the card. A null picture is kept too and
// not tried again.
const Image& previewOf(const Design& design, Size room, double scale) {
  Preview& kept = portfolioBar().previews[design.number];
  if (kept.object != design.object->id) kept = {design.object->id, drawPreview(*design.object, room, scale)};
  return kept.picture;
}

// ---- Places

Size cellSize() {
  // With a button of 24 a cell is 120 wide and 108 high.
  const int height = theme().measures.button * 9 / 2, width = theme().measures.button * 5;
  return {width, height};
}

// At least one, even when the canvas is narrower than a cell, because cellOf() and
// updateScrolling() divide by it.
int columns() { return std::max(1, portfolioBar().canvas.size().width / cellSize().width); }

// Columns share the whole width. A canvas 400 wide with cells of 120 by 108 has 3 columns of 133,
// so place 4 is column 1 of row 1: from 133 to 266, with its top at 108 less what is scrolled
// away.
Rect cellOf(std::size_t place) {
  const int column = int(place) % columns(), row = int(place) / columns();
  const int width = portfolioBar().canvas.size().width / columns(), height = cellSize().height;
  const int top = row * height - portfolioBar().top;
  return {column * width, top, (column + 1) * width, top + height};
}

// The result points into the bar's list and holds only until showDesigns() replaces that; it is
// null beside the cells.
const Design* designAt(Point point) {
  const PortfolioBar& bar = portfolioBar();
  for (std::size_t i = 0; i < bar.designs.size(); ++i) {
    if (cellOf(i).contains(point)) return &bar.designs[i];
  }
  return nullptr;
}

// Rows are rounded up: 7 designs in 3 columns take (7 + 2) / 3 = 3 rows, 324 pixels at 108 each.
// In a canvas 200 high, top may then go from 0 to 124. When all fits, the range shrinks to 0 and
// the bar is hidden.
void updateScrolling() {
  PortfolioBar& bar = portfolioBar();
  const int rows = (int(bar.designs.size()) + columns() - 1) / columns(), all = rows * cellSize().height;
  const int page = bar.canvas.size().height;
  bar.top = std::clamp(bar.top, 0, std::max(0, all - page));
  if (all <= page) return bar.canvas.hideScrollBar(false);
  bar.canvas.setScrollBar(false, {0, all, page, cellSize().height / 4}, bar.top);
}

// ---- Painting

void paintDesign(Surface& surface, const Rect& cell, const Design& design, bool chosen) {
  const Measures& m = theme().measures;
  const int gap = m.unit, name = m.groupLabel;
  const Rect card{cell.left + gap, cell.top + gap, cell.right - gap, cell.bottom - gap - name};
  Path face;
  face.addRoundRect(RectF(card), m.fieldRadius, m.fieldRadius);
  const Pen edge{.color = theme()[chosen ? Role::Accent : Role::EdgeSoft], .width = chosen ? 2.0 : 1.0};
  surface.path(face, edge, Brush::solid(White));
  const Size room{card.width() - 4 * gap, card.height() - 4 * gap};
  const double scale = surface.facts().interfaceScale();
  const Image& picture = previewOf(design, room, scale);
  if (!picture.isNull()) {
    // The picture has device pixels, so 1 / scale is its natural size and it is never drawn
    // larger. At scale 2, one of 200 by 100 in a room of 100 by 60 gets min(0.5, 0.5, 0.6) and is
    // drawn as 100 by 50.
    const double shrink =
        std::min({1 / scale, double(room.width) / picture.width(), double(room.height) / picture.height()});
    const double width = picture.width() * shrink, height = picture.height() * shrink;
    const double left = (card.left + card.right - width) / 2, top = (card.top + card.bottom - height) / 2;
    surface.image({left, top, left + width, top + height}, picture, {0, 0, picture.width(), picture.height()});
  }
  surface.label({cell.left + gap, card.bottom, cell.right - gap, card.bottom + name}, design.name, theme()[Role::Text],
                {.align = LabelAlign::Center, .sizeStep = -1});
}

void paintPreviews() {
  showDesigns();  // their publication may have been closed since
  const PortfolioBar& bar = portfolioBar();
  Surface& surface = bar.canvas.surface();
  surface.fillRect(bar.canvas.area(), Brush::solid(theme()[Role::Field]));
  std::vector<CanvasPart> parts;
  std::optional<std::size_t> chosen;
  for (std::size_t i = 0; i < bar.designs.size(); ++i) {
    const Rect cell = cellOf(i);
    if (!cell.intersects(bar.canvas.area())) continue;
    const Design& design = bar.designs[i];
    paintDesign(surface, cell, design, design.number == bar.chosen);
    // The index is that among the parts, which differs from the design's place once cells above
    // are scrolled out of sight.
    if (design.number == bar.chosen) chosen = parts.size();
    // The part keeps the number and no pointer, because the list may have been replaced by the
    // time it is pressed.
    parts.push_back(
        {.area = cell, .name = design.name, .checked = design.number == bar.chosen, .press = [number = design.number] {
           chooseDesign(number);
         }});
  }
  if (bar.designs.empty()) {
    const int side = theme().measures.columnGap / 4;
    const Rect area = bar.canvas.area();
    surface.label({area.left + side, area.top, area.right - side, area.bottom},
                  GetBarItemText(ItemType::Previews, ItemText::Description), theme()[Role::TextSoft],
                  {.align = LabelAlign::Center, .wrap = true});
  }
  bar.canvas.setParts(std::move(parts));
  focusCanvasPart(bar.canvas, bar.canvas.hasFocus() ? chosen : std::nullopt);
}

// ---- The mouse

void openMenu(Point screen) {
  const MenuItems items = menuItems(MenuId::Portfolio, menuFacts());
  if (const int item = runPopupMenu(mainWindowParts().window, items, screen, showItemPrompt)) runMenuItem(item);
}

// Reads the list anew before searching it, so the design's object is a current one. The pointer
// holds until the list changes again.
const Design* chosenOne() {
  showDesigns();
  const PortfolioBar& bar = portfolioBar();
  const auto design = std::ranges::find(bar.designs, bar.chosen, &Design::number);
  return design == bar.designs.end() ? nullptr : &*design;
}

// Where the chosen design comes to stand, with its middle under the pointer, as its picture is. It has to lie on a
// page, and only one that is too large for that may reach beyond.
std::optional<Point> landingAt(Point screen) {
  const Canvas& view = programState().pageView;
  const Point at = view.fromScreen(screen);
  const Design* design = chosenOne();
  // The point may lie within the view's area and still be over another canvas that covers it; that
  // is no landing.
  if (!design || !view.area().contains(at) || canvasUnderPointer() != view) return std::nullopt;
  const Rect size = GetObjectOuterRect(design->object, true), pages = GetSpreadBounds();
  const Point middle = ScreenToDocPoint(at);
  const Point corner{middle.x - size.width() / 2, middle.y - size.height() / 2};
  const bool fits = size.width() <= pages.width() && size.height() <= pages.height();
  // A design that fits is tested at two opposite corners: 2000 by 1000 with its middle at (5000,
  // 4000) is tested at (4000, 3500) and (6000, 4500). For one that is too large both points are
  // the middle, yet the corner is what is returned.
  const Point first = fits ? corner : middle, last{first.x + fits * size.width(), first.y + fits * size.height()};
  return IsPointOnPage(DocToScreenPoint(first)) && IsPointOnPage(DocToScreenPoint(last)) ? std::optional(corner)
                                                                                         : std::nullopt;
}

void showDragged(Point screen) {
  PortfolioBar& bar = portfolioBar();
  const Design* design = chosenOne();
  if (!design) return;
  if (!bar.dragged) bar.dragged = std::make_unique<DragPicture>();
  const Size size = cellSize();
  const Rect place{screen.x - size.width / 2, screen.y - size.height / 2, screen.x + size.width / 2,
                   screen.y + size.height / 2};
  // The design is copied into the painter, as the bar's list can change while the picture is still
  // shown.
  bar.dragged->show(mainWindowParts().window, place, [design = *design](Surface& surface, const Rect& face) {
    paintDesign(surface, face, design, false);
  });
  bar.canvas.setPointer(landingAt(screen) ? PointerShape::Copy : PointerShape::Forbidden);
}

void drop(Point screen) {
  portfolioBar().dragged.reset();
  // The same test that chose the pointer's shape is made again at the point of release; where it
  // fails, nothing is copied.
  if (const std::optional<Point> corner = landingAt(screen)) {
    copyFromPortfolio(chosenDesign(), *corner);
    programState().pageView.focus();
  }
}

void handleMouse(const MouseEvent& event) {
  static constexpr int Threshold = 4;
  PortfolioBar& bar = portfolioBar();
  const Point screen = bar.canvas.toScreen(event.position);
  const bool pressed = event.action == MouseAction::Press || event.action == MouseAction::DoubleClick;
  if (pressed) {
    const Design* design = designAt(event.position);
    // A press beside the designs chooses 0, which takes the choice away.
    chooseDesign(design ? design->number : 0);
    // Comes before the test for a design, so the menu opens on empty space as well, by then with
    // the new choice in force.
    if (event.button == MouseButton::Right) return openMenu(screen);
    if (!design) return;
    if (event.action == MouseAction::DoubleClick) return void(DispatchMenuCommand(CommandId::RenameDesign));
    bar.pressed = event.position;
    bar.canvas.capture();
  } else if (event.action == MouseAction::Release && bar.pressed) {
    bar.pressed.reset();
    bar.canvas.releaseCapture();
    bar.canvas.setPointer(PointerShape::Arrow);
    if (bar.dragged) drop(screen);
  } else if (bar.pressed) {
    const Point way{event.position.x - bar.pressed->x, event.position.y - bar.pressed->y};
    // A move of (3, 1) adds up to 4 and is still a click; (3, 2) starts a drag. Once started, the
    // drag goes on even when the pointer comes back near the press.
    if (bar.dragged || std::abs(way.x) + std::abs(way.y) > Threshold) showDragged(screen);
  }
}

// ---- Keys

void chooseNeighbor(int way) {
  const PortfolioBar& bar = portfolioBar();
  if (bar.designs.empty()) return;
  const auto chosen = std::ranges::find(bar.designs, bar.chosen, &Design::number);
  const int last = int(bar.designs.size()) - 1;
  // Without a choice each key leads to the first design. Otherwise steps end at the edges of the
  // list: with 7 designs in 3 columns, Down from place 5 asks for 8 and gets 6.
  const int place = chosen == bar.designs.end() ? 0 : std::clamp(int(chosen - bar.designs.begin()) + way, 0, last);
  chooseDesign(bar.designs[std::size_t(place)].number);
}

// Into the middle of what is seen of the page.
void placeChosen() {
  const Design* design = chosenOne();
  if (!design || !shownList()) return;
  const Rect size = GetObjectOuterRect(design->object, true), page = pageInSpread(shownPage().number);
  // When nothing of the page is in sight, the whole page serves instead.
  const Rect seen = ScreenToDocRect(GetVisibleArea()).intersected(page), room = seen.empty() ? page : seen;
  const auto start = [](int middle, int length, int from, int to) {
    // Centers, then keeps the design on the page. On a page from 0 to 12000, a length of 2000
    // around 500 would start at -500 and starts at 0; one longer than the page starts at its edge.
    return std::clamp(middle - length / 2, from, std::max(from, to - length));
  };
  copyFromPortfolio(design->number, {start((room.left + room.right) / 2, size.width(), page.left, page.right),
                                     start((room.top + room.bottom) / 2, size.height(), page.top, page.bottom)});
  programState().pageView.focus();
}

// Tab and Escape are those of the bar.
bool handleKey(const KeyEvent& event) {
  // True means that the key was used up, also when the choice could not move or nothing was chosen
  // to place.
  if (!event.down) return false;
  switch (event.key) {
    case Key::Left:
      return chooseNeighbor(-1), true;
    case Key::Right:
      return chooseNeighbor(1), true;
    case Key::Up:
      return chooseNeighbor(-columns()), true;
    case Key::Down:
      return chooseNeighbor(columns()), true;
    case Key::Enter:
      return placeChosen(), true;
    default:
      return false;
  }
}

// Runs when the capture is lost: the drag is given up and nothing is dropped.
void endDragging() {
  portfolioBar().pressed.reset();
  portfolioBar().dragged.reset();
  portfolioBar().canvas.setPointer(PointerShape::Arrow);
}

// ---- Names

class DesignNames : public BarField {
 public:
  ControlDescription describe(const FieldPlace& place) const override {
    return {.kind = ControlKind::List, .id = place.its().type};
  }
  void show(const FieldPlace& place, bool) const override {
    const Control& list = place.control();
    const std::vector<Design> designs = portfolioDesigns();
    // Entries stand in the order of portfolioDesigns(), so a place in one is a place in the other.
    // The list is filled again only when a name or the count differs.
    const auto shows = [&](std::size_t i) { return list.entry(int(i)) == designs[i].name; };
    bool same = list.count() == int(designs.size());
    for (std::size_t i = 0; same && i < designs.size(); ++i) same = shows(i);
    if (!same) {
      list.clear();
      // The number goes in as the entry's data, from which select() reads it back.
      for (const Design& design : designs) list.add(design.name, design.number);
    }
    const auto chosen = std::ranges::find(designs, chosenDesign(), &Design::number);
    const int entry = chosen == designs.end() ? -1 : int(chosen - designs.begin());
    if (list.selected() != entry) list.select(entry);
  }
  void select(const FieldPlace& place) const override {
    chooseDesign(int(place.control().data(place.control().selected())));
  }
  void choose(const FieldPlace&) const override { DispatchMenuCommand(CommandId::RenameDesign); }
  bool menu(const FieldPlace&, Point screen) const override {
    openMenu(screen);
    return true;
  }
};

}  // namespace

Canvas createPreviews(const Canvas& bar) {
  const Canvas canvas = Canvas::create(bar, {}, {});
  canvas.setHandlers({.paint = [](const PaintRequest&) { paintPreviews(); },
                      .mouse = handleMouse,
                      .key = handleKey,
                      .focus =
                          [](const FocusEvent& event) {
                            // A step of 0 keeps the present choice and takes the first design when
                            // there is none, so that keys have a place to start from.
                            if (event.gained) chooseNeighbor(0);
                          },
                      .resized = [](const ResizeEvent&) { updateScrolling(); },
                      .scrolled =
                          [canvas](const ScrollEvent& event) {
                            portfolioBar().top = event.position;
                            canvas.invalidate();
                          },
                      .captureLost = endDragging});
  // Has to be set before showDesigns(), which measures and invalidates this canvas.
  portfolioBar().canvas = canvas;
  showDesigns();
  return canvas;
}

const BarField& designNames() {
  static const DesignNames kind;
  return kind;
}

int chosenDesign() { return portfolioBar().chosen; }

void chooseDesign(int number) {
  PortfolioBar& bar = portfolioBar();
  // An unchanged number ends here, so choosing it again neither scrolls nor refreshes the bars.
  if (std::exchange(bar.chosen, number) == number) return;
  const auto design = std::ranges::find(bar.designs, number, &Design::number);
  if (design != bar.designs.end()) {
    const Rect cell = cellOf(std::size_t(design - bar.designs.begin()));
    // Scrolls just far enough to show the whole cell: with a canvas 200 high, a cell ending at 230
    // adds 30 to top, and one starting at -20 takes 20 away. updateScrolling() then brings top
    // into its range.
    if (cell.top < 0) bar.top += cell.top;
    if (cell.bottom > bar.canvas.size().height) bar.top += cell.bottom - bar.canvas.size().height;
  }
  updateScrolling();
  bar.canvas.invalidate();
  barHost().updateStates(ItemType::DesignNames);
}

void showDesigns() {
  PortfolioBar& bar = portfolioBar();
  // While they are read, their fonts and pictures are not there yet.
  std::vector<Design> designs = portfolioState().merging ? std::vector<Design>() : portfolioDesigns();
  const auto same = [](const Design& a, const Design& b) {
    return a.name == b.name && a.number == b.number && a.object == b.object;
  };
  // Painting calls this function too; without the early return each painting would ask for the
  // next.
  if (std::ranges::equal(designs, bar.designs, same)) return;
  bar.designs = std::move(designs);
  // A choice whose design is gone falls back to none.
  if (std::ranges::find(bar.designs, bar.chosen, &Design::number) == bar.designs.end()) bar.chosen = 0;
  updateScrolling();
  bar.canvas.invalidate();
}

// Gives the value of an item of the bar itself, so a caller changes the setting by writing to it.
// Without the bar or the item it gives a shared spare that is set to 0 at each such call, and what
// is written there is lost.
int& portfolioChoice(PortfolioChoice choice) {
  static int none = 0;
  const int type = choice == PortfolioChoice::PromptsForName ? ItemType::Previews : ItemType::DesignNames;
  const BarRef bar = barOf(BarSlot::Portfolio);
  if (!bar) return none = 0;
  const auto item = std::ranges::find(bar->items(), type, &BarItem::type);
  return item == bar->items().end() ? none = 0 : item->value;
}

bool isPointerOverPortfolio() {
  const BarRef bar = barOf(BarSlot::Portfolio);
  const Canvas under = canvasUnderPointer();
  // Counts the bar's own canvas and those directly in it, such as the previews.
  return bar && under && (under == bar->canvas || under.parent() == bar->canvas);
}

void dropOnPortfolio(bool copy) {
  const int number = addToPortfolio(copy ? KeepDesign::Copy : KeepDesign::Move);
  if (!number) return;
  // The list must know the new design before it is chosen, or chooseDesign() would find no cell to
  // scroll to.
  showDesigns();
  chooseDesign(number);
  if (portfolioChoice(PortfolioChoice::PromptsForName)) DispatchMenuCommand(CommandId::RenameDesign);
}

}  // namespace fv
