/*
 * Draws a row of command buttons and runs the command of the one that is clicked. The table of
 * slots is the backbone: its index is what places, buttonAt, hover and pressed have in common.
 * Mouse events change hover and pressed and ask for a repaint, and paint turns them, with the
 * state of each command, into faces and screen reader parts. Positions are computed anew at each
 * use, so drawing, clicking and tips follow the same options and theme.
 */
#include "companions/tool_buttons.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "companions/browser_commands.h"
#include "companions/browser_window.h"
#include "companions/status_line.h"
#include "platform/desktop/look/bar_painter.h"
#include "platform/desktop/look/icons.h"
#include "platform/desktop/look/theme.h"
#include "shared/session.h"

namespace fv::companions {

namespace {

// An empty icon is what marks a separator; painting, measuring and hit testing all go by it and
// don't look at the command.
struct Slot {
  Command command{};  // none: a line between groups
  std::string_view icon;
};

constexpr Slot Slots[] = {
    {Command::New, "document-new"},
    {Command::Open, "document-open"},
    {Command::Save, "document-save"},
    {},
    {Command::Print, "document-print"},
    {},
    {Command::Cut, "edit-cut"},
    {Command::Copy, "edit-copy"},
    {},
    {Command::SmallPictures, "view-list-icons"},
    {Command::PictureDetails, "view-list-details"},
    {},
    {Command::FitToWindow, "zoom-fit-best"},
    {},
    {Command::NewCategory, "folder-new"},
    {Command::AddPictures, "insert-image"},
    {},
    {Command::Help, "help-contents"},
};

struct ToolButtons {
  Canvas canvas;
  // Indices into Slots, -1 for none. A pressed button stays noted while the pointer is elsewhere,
  // until the left button is released.
  int hover = -1, pressed = -1;
};
ToolButtons& bar() { return session().part<ToolButtons>(); }

int buttonSize() {
  const Measures& measures = theme().measures;
  return hasOption(Option::LargeButtons) ? measures.largeButton : measures.button;
}

// One rectangle for each slot, separators included, so that indices match the table. With a gap of
// 4, buttons of 24 and separators of 8, the first three buttons start at 4, 28 and 52, the
// separator at 76 and the next button at 84.
std::vector<Rect> places() {
  const Measures& measures = theme().measures;
  std::vector<Rect> rects;
  int x = measures.dockGapAlong;
  for (const Slot& slot : Slots) {
    const int width = slot.icon.empty() ? measures.separator : buttonSize();
    rects.push_back({x, measures.dockGapAcross, x + width, measures.dockGapAcross + buttonSize()});
    x += width;
  }
  return rects;
}

// Gives -1 for separators and for the room around the buttons.
int buttonAt(Point point) {
  const std::vector<Rect> rects = places();
  for (int i = 0; i < int(rects.size()); ++i)
    if (!Slots[i].icon.empty() && rects[std::size_t(i)].contains(point)) return i;
  return -1;
}

// In the color of the letters alone.
void paintPlainIcon(Surface& surface, const Rect& button, std::string_view name, Color color) {
  const int side = theme().measures.icon;
  // The image may have more pixels than the side, depending on the scale. Each pixel keeps its
  // alpha, so soft edges stay soft, and takes the given color; the result is drawn into the
  // unscaled square.
  Image icon = iconImage(name, side, color, surface.facts().interfaceScale());
  for (int y = 0; y < icon.height(); ++y)
    for (int x = 0; x < icon.width(); ++x) icon.setColor(x, y, color.withAlpha(icon.color(x, y).alpha));
  const int left = button.left + (button.width() - side) / 2, top = button.top + (button.height() - side) / 2;
  surface.image(Rect{left, top, left + side, top + side}, icon, {0, 0, icon.width(), icon.height()});
}

void paint() {
  const ToolButtons& now = bar();
  Surface& surface = now.canvas.surface();
  surface.fillRect(now.canvas.area(), Brush::solid(theme()[Role::Surface]));
  std::vector<CanvasPart> parts;
  const std::vector<Rect> rects = places();
  for (int i = 0; i < int(rects.size()); ++i) {
    const Rect& place = rects[std::size_t(i)];
    const Slot& slot = Slots[i];
    if (slot.icon.empty()) {
      paintSeparator(surface, place);
      continue;
    }
    // A held button looks pressed only under the pointer: it rises when the pointer is dragged off
    // and sinks again when it comes back, just as a release there would or wouldn't count.
    const FaceState state{.hover = now.hover == i,
                          .pressed = now.pressed == i && now.hover == i,
                          .on = isChecked(slot.command),
                          .enabled = isEnabled(slot.command)};
    // Buttons that are off limits or switched on keep the usual icon, so their state can still be
    // told.
    const bool plain = hasOption(Option::PlainButtons) && state.enabled && !state.on;
    paintIconButton(surface, place, plain ? std::string_view() : slot.icon, state);
    if (plain) paintPlainIcon(surface, place, slot.icon, theme()[Role::Text]);
    parts.push_back({.area = place,
                     .name = nameOf(slot.command),
                     .description = std::string(promptOf(slot.command)),
                     .enabled = state.enabled,
                     .checked = state.on,
                     .press = [command = slot.command] { runCommand(command); }});
  }
  // The parts are renewed with each painting, so a changed command state reaches screen readers
  // when the bar is redrawn.
  now.canvas.setParts(std::move(parts));
}

void setHover(int button) {
  ToolButtons& now = bar();
  // Mouse moves within one button end here, without a new prompt or a repaint.
  if (now.hover == button) return;
  now.hover = button;
  showPrompt(button < 0 ? std::string_view() : promptOf(Slots[button].command));
  now.canvas.invalidate();
}

void handleMouse(const MouseEvent& event) {
  ToolButtons& now = bar();
  // On leaving, the position isn't asked, so no button stays lit.
  const int button = event.action == MouseAction::Leave ? -1 : buttonAt(event.position);
  // Comes before the test for the left button, since the pointer also moves with no button down.
  setHover(button);
  if (event.button != MouseButton::Left) return;
  // The second press of a fast pair arrives as a double click; without it every other quick click
  // would be lost.
  if (event.action == MouseAction::Press || event.action == MouseAction::DoubleClick) now.pressed = button;
  if (event.action == MouseAction::Release) {
    // Cleared before the command runs, so the press is over even if the command takes long.
    // Pressing one button and releasing over another runs neither.
    const int pressed = std::exchange(now.pressed, -1);
    if (pressed >= 0 && pressed == button) runCommand(Slots[button].command);
  }
  now.canvas.invalidate();
}

}  // namespace

Canvas createToolButtons(const Canvas& parent) {
  CanvasHandlers handlers;
  handlers.paint = [](const PaintRequest&) { paint(); };
  handlers.mouse = handleMouse;
  handlers.tip = [](Point point, Rect& area) {
    // With tips turned off this acts as if no button were there, and the empty text means no tip.
    const int button = hasOption(Option::NoTips) ? -1 : buttonAt(point);
    if (button < 0) return std::string();
    area = places()[std::size_t(button)];
    return nameOf(Slots[button].command);
  };
  bar().canvas = Canvas::create(parent, {0, 0, 1, 1}, std::move(handlers));
  return bar().canvas;
}

// The gap counts twice, above and below: buttons of 24 with a gap of 3 give 30.
int toolBarHeight() { return buttonSize() + 2 * theme().measures.dockGapAcross; }

}  // namespace fv::companions
