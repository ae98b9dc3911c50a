/*
 * Shows the categories as a scrolling column of rows and lets the user choose one by mouse, keys
 * or a typed letter. These events end in choose(), which changes the gallery; the list itself
 * keeps just its canvas, the row under the mouse and the first row in view. Rows are placed and
 * hit relative to that first row, which scrollTo() sets. Names and the current category are read
 * from the gallery at each painting, so showCategories() has to follow a change there.
 */
#include "companions/category_list.h"

#include <algorithm>
#include <vector>

#include "companions/browser_state.h"
#include "companions/gallery.h"
#include "companions/thumbnail_view.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::companions {

namespace {

struct CategoryList {
  Canvas canvas;
  int hover = -1;
  int first = 0;  // in view
};
CategoryList& list() { return session().part<CategoryList>(); }

constexpr int RowHeight = 28, Top = 6, Side = 8, Padding = 6;

int count() { return int(gallery().categories.size()); }
// Whole rows only: a height of 300 gives 294 / 28 = 10. At least one, so the ranges for scrolling
// stay valid while the canvas is tiny.
int rowsInView() { return std::max(1, (list().canvas.size().height - Top) / RowHeight); }

Rect rowAt(int place) {
  const int y = Top + (place - list().first) * RowHeight;
  return {Side, y, list().canvas.size().width - Side, y + RowHeight};
}

int categoryAt(Point point) {
  const int place = list().first + (point.y - Top) / RowHeight;
  // The upper edge is tested because division rounds towards zero: y = 3 gives -3 / 28 = 0 and
  // would hit the first row in view.
  return point.y >= Top && place < count() ? place : -1;
}

void paint() {
  const CategoryList& now = list();
  Surface& surface = now.canvas.surface();
  const Theme& look = theme();
  surface.fillRect(now.canvas.area(), Brush::solid(look[Role::Surface]));
  std::vector<CanvasPart> parts;
  // One row more than fits, for the one that is cut off at the lower edge.
  for (int place = now.first; place < std::min(count(), now.first + rowsInView() + 1); ++place) {
    const std::string& name = gallery().categories[std::size_t(place)].name;
    const Rect row = rowAt(place);
    const bool current = place == gallery().category;
    if (current || place == now.hover) {
      Path face;
      face.addRoundRect({double(row.left), row.top + 1., double(row.right), row.bottom - 1.},
                        look.measures.buttonRadius, look.measures.buttonRadius);
      const Role role = !current ? Role::Hover : place == now.hover ? Role::TintStrong : Role::Tint;
      const bool hasKeys = current && now.canvas.hasFocus();
      const Pen ring{.color = look[Role::Accent], .width = double(look.measures.focusRing)};
      surface.path(face, hasKeys ? ring : Pen::none(), Brush::solid(look[role]));
    }
    surface.label({row.left + Padding, row.top, row.right - Padding, row.bottom}, name,
                  look[current ? Role::OnTint : Role::Text]);
    // A part calls selectCategory() directly, so Control and Shift do nothing here, unlike in
    // choose().
    parts.push_back({.area = row, .name = name, .checked = current, .press = [place] { selectCategory(place); }});
  }
  now.canvas.setParts(std::move(parts));
}

void scrollTo(int first) {
  CategoryList& now = list();
  // With 12 categories and 10 rows the first row is at most 2. The inner max keeps the upper bound
  // from falling below 0, which std::clamp does not allow.
  now.first = std::clamp(first, 0, std::max(0, count() - rowsInView()));
  if (count() > rowsInView()) {
    now.canvas.setScrollBar(false, {0, count(), rowsInView(), 1}, now.first);
  } else {
    now.canvas.hideScrollBar(false);
  }
  now.canvas.invalidate();
}

void choose(int place) {
  const int before = gallery().category;
  if (place < 0 || place == before) return;
  // Asked for here, so held keys count for clicks, arrow keys and typed letters alike.
  const Modifiers keys = modifiersNow();
  // Those who make the reference catalogue sort pictures with these two keys.
  if (browserState().referencePrint && keys.control) return movePicture(gallery().picture, place);
  selectCategory(place);
  // The category has to be selected first, as the list holds the pictures of the current one. The
  // loop relies on removePicture() shortening that list.
  if (browserState().referencePrint && keys.shift)
    while (!gallery().pictures.empty()) removePicture(int(gallery().pictures.size()) - 1);
}

void handleMouse(const MouseEvent& event) {
  CategoryList& now = list();
  const int place = event.action == MouseAction::Leave ? -1 : categoryAt(event.position);
  if (place != now.hover) {
    now.hover = place;
    now.canvas.invalidate();
  }
  if (event.button != MouseButton::Left || event.action != MouseAction::Press) return;
  now.canvas.focus();
  choose(place);
}

bool handleKey(const KeyEvent& key) {
  if (key.down && key.key == Key::Tab) {
    thumbnailView().focus();
    return true;
  }
  if (!key.down || count() == 0) return false;
  const int now = gallery().category;
  int place = now;
  if (key.key == Key::Up) place = now - 1;
  if (key.key == Key::Down) place = now + 1;
  if (key.key == Key::Home) place = 0;
  if (key.key == Key::End) place = count() - 1;
  if (key.key == Key::PageUp) place = now - rowsInView();
  if (key.key == Key::PageDown) place = now + rowsInView();
  if (place == now) return false;
  // Up on the first row gives -1, which is brought back to 0; choose() then does nothing, but the
  // key counts as handled.
  choose(std::clamp(place, 0, count() - 1));
  return true;
}

// The next category that begins with the letter.
bool handleCharacter(const CharacterEvent& typed) {
  if (typed.character <= ' ' || typed.character >= 0x7F) return false;
  const std::string letter(1, char(typed.character));
  // Begins behind the current category and comes to it last: with 5 categories and 3 current the
  // order is 4, 0, 1, 2, 3. Typing a letter again thus goes round its categories.
  for (int step = 1; step <= count(); ++step) {
    const int place = (std::max(gallery().category, 0) + step) % count();
    if (!sameText(gallery().categories[std::size_t(place)].name.substr(0, 1), letter)) continue;
    choose(place);
    return true;
  }
  return false;
}

}  // namespace

Canvas createCategoryList(const Canvas& parent) {
  CanvasHandlers handlers;
  handlers.paint = [](const PaintRequest&) { paint(); };
  handlers.mouse = handleMouse;
  handlers.key = handleKey;
  handlers.character = handleCharacter;
  handlers.focus = [](const FocusEvent&) { list().canvas.invalidate(); };
  handlers.resized = [](const ResizeEvent&) { showCategories(); };
  handlers.scrolled = [](const ScrollEvent& event) { scrollTo(event.position); };
  list().canvas = Canvas::create(parent, {0, 0, 1, 1}, std::move(handlers));
  list().canvas.setName(LoadStringRes(StringId::ClipCategoriesBar));
  return list().canvas;
}

void focusCategories() { list().canvas.focus(); }

void showCategories() {
  const int current = gallery().category, first = list().first;
  // Scrolls no further than the current row needs: with 10 rows in view and the first at 0,
  // category 14 gives 5; with the first at 5, category 2 gives 2.
  scrollTo(current < 0 ? first : std::clamp(first, current - rowsInView() + 1, std::max(current, 0)));
}

}  // namespace fv::companions
