/*
 * Shows numbered pictures in a grid of dialog areas, with one of them selected, and lets mouse,
 * wheel and keys move the selection or the rows. Each area gets a canvas whose handlers lead into
 * one shared state; the cells stay where they are, and firstRow decides which picture each one
 * stands for. Scrolling updates the cells and starts a timer on the first of them, whose ticks
 * make the missing pictures one by one, while painting uses what has been made so far. Pictures
 * once made are kept by number until a new set is shown.
 */
#include "frame/dialog_kit/picture_cells.h"

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "platform/desktop/dialogs/tab_stops.h"
#include "platform/desktop/look/theme.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

// The handlers of the canvases hold this by shared pointer, so it can outlive the PictureCells
// object. For the same reason open must run after a shared pointer owns the state, and not from a
// constructor of State.
struct PictureCells::State : std::enable_shared_from_this<State> {
  struct Made {
    Image image;  // none: there is nothing to be seen of it
    bool isOld = false;
  };

  Dialog dialog;
  Place place;
  std::function<void(int)> chosen;
  std::vector<Canvas> cells;
  CellPictures pictures;
  // By number of the picture and not by cell, so that scrolling back finds what was made before.
  std::unordered_map<int, Made> made;
  int selected = 0, firstRow = 0;
  bool takesFocus = false;  // as soon as the dialog is on the screen

  int rowsInSight() const { return place.cells / place.columns; }
  // Rounded up, so that a last row that is not full counts: 10 pictures in 4 columns make 3 rows.
  int rows() const { return (pictures.count + place.columns - 1) / place.columns; }
  int pictureIn(int cell) const {
    const int picture = firstRow * place.columns + cell;
    return picture < pictures.count ? picture : -1;
  }
  // Below 0 or beyond the last cell if the picture is out of sight; callers have to check or
  // scroll first.
  int cellOf(int picture) const { return picture - firstRow * place.columns; }

  void open();
  void makeNext();
  void paint(int cell) const;
  void tellParts();
  void scrollTo(int row);
  void select(int picture);
  void hearMouse(int cell, const MouseEvent& event);
  bool hearKey(const KeyEvent& event);
  bool hearWheel(const WheelEvent& event);
};

namespace {
constexpr int MakeTimer = 1, Gap = 4;

int nameHeight(const Surface& surface) { return surface.labelSize("A").height + Gap; }

Rect roomIn(const Canvas& canvas, bool named) {
  const Rect area = canvas.area();
  return {Gap, Gap, area.right - Gap, area.bottom - Gap - (named ? nameHeight(canvas.surface()) : 0)};
}
}  // namespace

void PictureCells::State::open() {
  for (int cell = 0; cell < place.cells; ++cell) {
    const std::shared_ptr<State> state = shared_from_this();
    // The areas must have consecutive numbers in the dialog, beginning with firstArea.
    cells.push_back(createCanvasIn(dialog, place.firstArea + cell,
                                   {.paint = [state, cell](const PaintRequest&) { state->paint(cell); },
                                    .mouse = [state, cell](const MouseEvent& e) { state->hearMouse(cell, e); },
                                    .wheel = [state](const WheelEvent& e) { return state->hearWheel(e); },
                                    .key = [state](const KeyEvent& e) { return state->hearKey(e); },
                                    .timer = [state](const TimerEvent&) { state->makeNext(); }}));
  }
}

// One at a time, so that the user need not wait for a slow disc.
void PictureCells::State::makeNext() {
  if (std::exchange(takesFocus, false) && pictures.count > 0) select(selected);
  for (int cell = 0; cell < place.cells; ++cell) {
    const int picture = pictureIn(cell);
    const auto known = made.find(picture);
    // An empty cell needs nothing, and a picture that could not be made is known as well, so it is
    // not tried again on each tick.
    if (picture < 0 || (known != made.end() && !known->second.isOld)) continue;
    const Canvas canvas = cells[std::size_t(cell)];
    const Rect room = roomIn(canvas, pictures.showsNames);
    const double fineness = canvas.surface().facts().fineness;
    // Made in the pixels of the screen: a room 100 wide at a fineness of 1.5 asks for 150. paint
    // divides by the same fineness, so the picture keeps its sharpness.
    made[picture] = {pictures.make(picture, {int(room.width() * fineness), int(room.height() * fineness)})};
    return canvas.invalidate();
  }
  // Reached when every cell in sight has what it needs. Until then the timer goes on, one picture
  // a tick.
  cells.front().stopTimer(MakeTimer);
}

void PictureCells::State::paint(int cell) const {
  const Canvas& canvas = cells[std::size_t(cell)];
  Surface& surface = canvas.surface();
  const Rect area = canvas.area(), room = roomIn(canvas, pictures.showsNames);
  surface.fillRect(area, Brush::solid(theme()[Role::Field]));
  const int picture = pictureIn(cell);
  if (picture < 0) return;
  const auto known = made.find(picture);
  // Three cases: a null image was tried and failed, another image is drawn, and one that is not
  // known yet leaves the field bare until the timer has made it.
  if (known != made.end() && known->second.image.isNull()) {
    surface.label(room, LoadStringRes(StringId::NoPreview), theme()[Role::TextSoft], {.align = LabelAlign::Center});
  } else if (known != made.end()) {
    surface.fillRect(room, Brush::solid(White));  // as paper is, in the dark too
    const Image& image = known->second.image;
    const double fineness = surface.facts().fineness, width = image.width() / fineness,
                 height = image.height() / fineness;
    const int left = room.left + int(room.width() - width) / 2, top = room.top + int(room.height() - height) / 2;
    surface.image({double(left), double(top), left + width, top + height}, image,
                  {0, 0, image.width(), image.height()});
  }
  if (pictures.showsNames) {
    surface.label({room.left, room.bottom, room.right, area.bottom - Gap}, pictures.name(picture), theme()[Role::Text],
                  {.align = LabelAlign::Center});
  }
  if (picture == selected) surface.rectangle(RectF(area), {.color = theme()[Role::Accent], .width = 2}, Brush::none());
}

void PictureCells::State::tellParts() {
  // One cell of the grid is a tab stop: that of the selected picture, or the first one if the
  // selection has been scrolled out of sight.
  const int last = cellOf(selected), stop = last >= 0 && last < place.cells ? last : 0;
  for (int cell = 0; cell < place.cells; ++cell) {
    const Canvas& canvas = cells[std::size_t(cell)];
    const int picture = pictureIn(cell);
    setTabStop(canvas, cell == stop);  // from there the arrows lead on
    canvas.setName(picture < 0 ? std::string() : pictures.name(picture));
    std::vector<CanvasPart> parts;
    if (picture >= 0) {
      parts.push_back({.area = canvas.area(),
                       .name = pictures.name(picture),
                       .description = {},
                       .checked = picture == selected,
                       .press = [state = weak_from_this(), picture] {
                         if (const auto live = state.lock()) live->select(picture);
                       }});
    }
    canvas.setParts(std::move(parts));
    canvas.invalidate();
  }
}

void PictureCells::State::scrollTo(int row) {
  // With a scroll bar the last rows fill the grid, without one a page may begin at any row and end
  // in empty cells. Of 5 rows with 2 in sight, the last first row is 3 or 4.
  const int last = place.scrollBar ? rows() - rowsInSight() : rows() - 1;
  firstRow = std::clamp(row, 0, std::max(last, 0));
  const Control bar = dialog.item(place.scrollBar);
  bar.setRange(0, std::max(last, 0), rowsInSight());
  bar.setPosition(firstRow);
  bar.show(last > 0);
  dialog.item(place.previous).enable(firstRow > 0);
  dialog.item(place.behind).enable(firstRow + rowsInSight() < rows());
  tellParts();
  // The rows now in sight may hold pictures that were not made yet or have become old.
  cells.front().startTimer(MakeTimer, 0);
}

void PictureCells::State::select(int picture) {
  // Callers rely on this: empty cells give -1, and steps of the keys may lead beyond either end.
  // The selection then stays as it is.
  if (picture < 0 || picture >= pictures.count) return;
  selected = picture;
  const int row = picture / place.columns, inSight = rowsInSight();
  if (row >= firstRow && row < firstRow + inSight) {
    tellParts();
  } else if (place.scrollBar) {
    // Scrolls no farther than needed. With 3 rows in sight from row 0 on, row 7 becomes the last
    // one seen and row 5 the first; without a bar, below, the page from row 6 on is shown.
    scrollTo(row < firstRow ? row : row - inSight + 1);
  } else {
    scrollTo(row / inSight * inSight);
  }
  // After the scrolling, because the cell of a picture depends on firstRow.
  cells[std::size_t(cellOf(picture))].focus();
}

// The button may go down on one cell and move over others.
void PictureCells::State::hearMouse(int cell, const MouseEvent& event) {
  if (event.action == MouseAction::DoubleClick && pictureIn(cell) >= 0) return chosen(pictureIn(cell));
  if (event.action != MouseAction::Press && !event.isDown(MouseButton::Left)) return;
  // The position is relative to the cell that got the event, even when the pointer is over
  // another. Adding the cell's corner makes it comparable with the places of all cells in the
  // dialog.
  const Rect from = dialog.item(place.firstArea + cell).rect();
  const Point point{from.left + event.position.x, from.top + event.position.y};
  for (int other = 0; other < place.cells; ++other) {
    if (!dialog.item(place.firstArea + other).rect().contains(point)) continue;
    // A press selects even what is selected already, which brings the focus back; a move within
    // the same picture is not repeated.
    if (event.action == MouseAction::Press || pictureIn(other) != selected) select(pictureIn(other));
    return;
  }
}

bool PictureCells::State::hearKey(const KeyEvent& event) {
  const auto steps = [&]() -> int {
    switch (event.key) {
      case Key::Left:
        return -1;
      case Key::Right:
        return 1;
      case Key::Up:
        return -place.columns;
      case Key::Down:
        return place.columns;
      case Key::PageUp:
        return -place.cells;
      case Key::PageDown:
        return place.cells;
      default:
        return 0;
    }
  }();
  // Steps count pictures, so left from the start of a row leads to the end of the one above. A
  // step beyond the ends is ignored and not shortened, but the key still counts as handled.
  if (event.down && steps != 0) select(selected + steps);
  return steps != 0;
}

bool PictureCells::State::hearWheel(const WheelEvent& event) {
  if (!place.scrollBar || event.y == 0) return false;
  // Moves the rows and leaves the selection alone, which may go out of sight.
  scrollTo(firstRow + (event.y < 0 ? 1 : -1));
  return true;
}

PictureCells::PictureCells(const Dialog& dialog, const Place& place, std::function<void(int picture)> chosen)
    : state_(std::make_shared<State>()) {
  state_->dialog = dialog;
  state_->place = place;
  state_->chosen = std::move(chosen);
  state_->open();
}

void PictureCells::show(CellPictures pictures, int selected) {
  state_->pictures = std::move(pictures);
  state_->made.clear();
  // An empty set gives 0, which pictureIn and select then treat as no picture.
  state_->selected = std::clamp(selected, 0, std::max(state_->pictures.count - 1, 0));
  state_->takesFocus = true;
  const int row = state_->selected / state_->place.columns, inSight = state_->rowsInSight();
  // A picture on the first page leaves the grid at its top; otherwise its row comes first, as far
  // as scrollTo allows.
  state_->scrollTo(row < inSight ? 0 : row);
}

void PictureCells::makeAgain() {
  // Old pictures stay visible until their successors are made, and those out of sight wait until
  // they are scrolled to.
  for (auto& [picture, made] : state_->made) made.isOld = true;
  state_->cells.front().startTimer(MakeTimer, 0);
}

int PictureCells::selected() const { return state_->selected; }
void PictureCells::scrollTo(int row) { state_->scrollTo(row); }

void PictureCells::turn(int times) {
  const int wanted = state_->selected + times * state_->place.cells;
  // Forward it stops at the last picture: from 5 with 6 cells and 10 pictures, 11 becomes 9.
  // Backward beyond the first one, select ignores the negative number.
  state_->select(std::min(wanted, state_->pictures.count - 1));
}

}  // namespace fv
