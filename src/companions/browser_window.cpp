#include "companions/browser_window.h"

#include <charconv>
#include <optional>

#include "companions/browser_commands.h"
#include "companions/browser_menus.h"
#include "companions/browser_state.h"
#include "companions/category_list.h"
#include "companions/embedded_item.h"
#include "companions/gallery.h"
#include "companions/gallery_documents.h"
#include "companions/hand_over.h"
#include "companions/status_line.h"
#include "companions/thumbnail_view.h"
#include "companions/tool_buttons.h"
#include "platform/desktop/look/pictures.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv::companions {

namespace {

struct BrowserParts {
  Canvas buttons, categories, pictures, status;
  std::optional<int> options;
};
BrowserParts& parts() { return session().part<BrowserParts>(); }

constexpr int CategoriesWidth = 212;
constexpr int FirstColumns = 3, FirstRows = 2;

int& options() {
  std::optional<int>& word = parts().options;
  if (!word) {
    const std::string text = preference("Options");
    word = 0;
    std::from_chars(text.data(), text.data() + text.size(), *word);
  }
  return *word;
}

// What the content takes beside the cards.
Size aroundCards() {
  const CellMetrics cells;
  Size size{2 * cells.margin - cells.gap.width, 2 * cells.margin - cells.gap.height + 1};
  if (hasOption(Option::Categories)) size.width += CategoriesWidth + 1;
  if (hasOption(Option::Toolbar)) size.height += toolBarHeight();
  if (hasOption(Option::StatusBar)) size.height += theme().measures.statusLine;
  return size;
}

Size contentFor(int columns, int rows) {
  const Size around = aroundCards(), step = CellMetrics().step();
  return {around.width + columns * step.width, around.height + rows * step.height};
}

Rect placeAtStart() {
  int numbers[4] = {};
  const std::string stored = preference("WindowSize");
  std::string_view text = stored;
  for (int& number : numbers) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(std::min<std::size_t>(text.size(), std::size_t(end - text.data()) + 1));
  }
  const Rect kept{numbers[0], numbers[1], numbers[2], numbers[3]};
  if (!kept.empty() && IsRectOnScreen(kept)) return kept;
  const Rect screen = GetFullScreenArea();
  const Size size = contentFor(FirstColumns, FirstRows);
  const int height = size.height + theme().measures.menuBar;
  const int x = screen.left + (screen.width() - size.width) / 2, y = screen.top + (screen.height() - height) / 2;
  return {x, y, x + size.width, y + height};
}

void layOut() {
  const BrowserParts& now = parts();
  const Canvas content = browserState().window.content();
  Rect area = content.area();
  const auto place = [](const Canvas& part, bool shown, const Rect& rect) {
    if (shown) part.setPlace(rect);
    part.show(shown);
  };
  const bool buttons = hasOption(Option::Toolbar), status = hasOption(Option::StatusBar);
  const bool categories = hasOption(Option::Categories);
  place(now.buttons, buttons, {0, 0, area.right, toolBarHeight()});
  if (buttons) area.top = toolBarHeight();
  ++area.top;  // the line below
  const int statusTop = area.bottom - theme().measures.statusLine;
  place(now.status, status, {0, statusTop, area.right, area.bottom});
  if (status) area.bottom = statusTop;
  place(now.categories, categories, {0, area.top, CategoriesWidth, area.bottom});
  if (categories) area.left = CategoriesWidth + 1;
  now.pictures.setPlace(area);
  content.invalidate();
  fitWindowToCells();
}

// All that is seen of the content are lines between its parts.
void paintLines() {
  const Canvas content = browserState().window.content();
  content.surface().fillRect(content.area(), Brush::solid(theme()[Role::Line]));
}

void showTitle() {
  browserState().window.setTitle(galleryName() + " - " + std::string(LoadStringRes(StringId::ClipProgram)));
}

void setIcon() {
  std::vector<Image> sizes;
  for (const int side : {16, 24, 32, 48, 64, 128})
    sizes.push_back(pictureImage("clipvane", double(side) / pictureSize("clipvane").width));
  browserState().window.setIcon(sizes);
}

bool handleClosing() {
  if (!mayCloseEmbeddedItem() || !mayCloseGallery()) return false;
  rememberPlace();
  endEmbeddedItem();
  quitEventLoop(0);
  return true;
}

}  // namespace

// ---- Options

bool hasOption(Option option) { return (options() & int(option)) != 0; }

void setOption(Option option, bool on) {
  options() = on ? options() | int(option) : options() & ~int(option);
  setPreference("Options", std::to_string(options()));
  if (option == Option::AlwaysOnTop) browserState().window.keepAbove(on);
  layOut();
}

void rememberPlace() {
  const Window& window = browserState().window;
  const bool maximized = window.showState() == ShowState::Maximized;
  if (maximized != hasOption(Option::Maximized)) {
    options() ^= int(Option::Maximized);
    setPreference("Options", std::to_string(options()));
  }
  const Rect place = window.place();
  if (!maximized)
    setPreference("WindowSize", fillPattern("%d,%d,%d,%d", {place.left, place.top, place.right, place.bottom}));
}

// ---- The window

bool createBrowserWindow() {
  WindowHandlers handlers;
  handlers.closing = handleClosing;
  handlers.focused = [] { parts().pictures.focus(); };
  handlers.message = takeMessage;
  Window& window = browserState().window;
  window = Window::create(LoadStringRes(StringId::ClipProgram), placeAtStart(), std::move(handlers));
  if (!window) return false;
  giveMenus(window);
  const Canvas content = window.content();
  CanvasHandlers frame;
  frame.paint = [](const PaintRequest&) { paintLines(); };
  frame.resized = [](const ResizeEvent&) { layOut(); };
  content.setHandlers(std::move(frame));
  BrowserParts& now = parts();
  now.buttons = createToolButtons(content);
  now.categories = createCategoryList(content);
  now.pictures = createThumbnailView(content);
  now.status = createStatusLine(content);
  layOut();
  whenGalleryChanges(showGallery);
  showGallery();
  setEventFilter([](const Event& event, const EventTarget& target) {
    const auto* key = std::get_if<KeyEvent>(&event);
    if (!key || target.modal) return false;
    if (key->key != Key::F10 || key->modifiers.shift) return runShortcut(*key);
    if (key->down) openMenus();
    return true;
  });
  window.setMinimumSize({contentFor(2, 2).width, contentFor(2, 2).height + theme().measures.menuBar});
  window.show(hasOption(Option::Maximized) ? ShowState::Maximized : ShowState::Normal);
  if (hasOption(Option::AlwaysOnTop)) window.keepAbove(true);
  fitWindowToCells();
  parts().pictures.focus();
  post(setIcon);  // the window is seen without it
  return true;
}

void closeBrowser() { browserState().window.close(); }

void showGallery() {
  showTitle();
  showCategories();
  layOutPictures();
  showCommandStates();
  showSelection();
}

void showCommandStates() { parts().buttons.invalidate(); }

void fitWindowToCells() {
  const bool cards = gallery().mode == ViewMode::SmallPictures;
  browserState().window.setSizeSteps(cards ? aroundCards() : Size{}, cards ? CellMetrics().step() : Size{});
}

}  // namespace fv::companions
