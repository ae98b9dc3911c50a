#include "frame/tool_box.h"

#include <algorithm>
#include <array>

#include "frame/bar_messages.h"
#include "frame/status_line.h"
#include "frame/tools.h"
#include "platform/desktop/bar_painter.h"
#include "platform/desktop/icons.h"
#include "platform/desktop/theme.h"
#include "platform/desktop/window.h"
#include "shared/program_hub.h"

namespace fv {

namespace {

constexpr Tool Groups = Tool(0);  // stands for the line between two groups
constexpr std::array Items{Tool::Pointer, Tool::Text,       Tool::Frame, Groups,        Tool::Line, Tool::SlantedLine,
                           Tool::Box,     Tool::RoundedBox, Tool::Oval,  Tool::HotSpot, Groups,     Tool::Zoom,
                           Tool::Rotate,  Tool::Crop};

struct ToolBox {
  Canvas canvas;
  Tool hover = Groups;
  Tool pressed = Groups;
};
ToolBox& toolBox() { return session().part<ToolBox>(); }

// Hot spots are links of Web pages.
bool isShown(Tool tool) { return tool != Tool::HotSpot || viewWords().webPublishing(); }

template <class Visit>
void forEachItem(Visit visit) {
  const Measures& sizes = theme().measures;
  const int left = (sizes.bar - sizes.button) / 2;
  int top = left;
  for (const Tool tool : Items) {
    if (!isShown(tool)) continue;
    const int height = tool == Groups ? sizes.separator : sizes.button;
    visit(tool, Rect{left, top, left + sizes.button, top + height});
    top += height;
  }
}

Tool toolAt(Point point, Rect* area = nullptr) {
  Tool found = Groups;
  forEachItem([&](Tool tool, const Rect& rect) {
    if (!rect.contains(point)) return;
    found = tool;
    if (area) *area = rect;
  });
  return found;
}

void paint() {
  const ToolBox& box = toolBox();
  Surface& surface = box.canvas.surface();
  const Rect area = box.canvas.area();
  surface.fillRect(area, Brush::solid(theme()[Role::Surface]));
  surface.fillRect(Rect{area.right - 1, 0, area.right, area.bottom}, Brush::solid(theme()[Role::Line]));
  std::vector<CanvasPart> buttons;
  forEachItem([&](Tool tool, const Rect& rect) {
    if (tool == Groups) return paintSeparator(surface, rect);
    buttons.push_back({.area = rect,
                       .name = GetBarItemText(int(tool), ItemText::Tooltip),
                       .description = GetBarItemText(int(tool), ItemText::Description),
                       .checked = toolState().currentTool == tool,
                       .press = [tool] { SelectTool(tool); }});
    const FaceState state{.hover = box.hover == tool,
                          .pressed = box.pressed == tool && box.hover == tool,
                          .on = toolState().currentTool == tool};
    paintIconButton(surface, rect, iconOfItem(int(tool)), state);
  });
  box.canvas.setParts(std::move(buttons));
}

void handleMouse(const MouseEvent& event) {
  ToolBox& box = toolBox();
  const Tool under = event.action == MouseAction::Leave ? Groups : toolAt(event.position);
  if (under != box.hover) {
    box.hover = under;
    box.canvas.invalidate();
    if (!IsStatusLineBusy()) SetStatusPrompt(under == Groups ? IdlePrompt : BarItemPrompt, int(under));
  }
  if (event.button != MouseButton::Left) return;
  if (event.action == MouseAction::Press || event.action == MouseAction::DoubleClick) box.pressed = under;
  if (event.action == MouseAction::Release) {
    const Tool chosen = std::exchange(box.pressed, Groups);
    if (chosen != Groups && chosen == under) SelectTool(chosen);
  }
  box.canvas.invalidate();
}

std::string tipAt(Point point, Rect& area) {
  const Tool tool = toolAt(point, &area);
  return tool == Groups ? std::string() : GetBarItemText(int(tool), ItemText::Tooltip);
}

void create(const Canvas& parent) {
  ToolBox& box = toolBox();
  box.canvas =
      Canvas::create(parent, {}, {.paint = [](const PaintRequest&) { paint(); }, .mouse = handleMouse, .tip = tipAt});
  box.canvas.show(true);
}

}  // namespace

std::intptr_t answerForToolBox(int message, std::intptr_t argument, void* pointer) {
  static constexpr int HelpfulPointers = 32;
  const Canvas& canvas = toolBox().canvas;
  switch (message) {
    case BarLoadAll:
      create(static_cast<Window*>(pointer)->content());
      return 1;
    case BarFreeArea: {
      Rect& free = *static_cast<Rect*>(pointer);
      const int width = theme().measures.bar;
      canvas.setPlace({free.left, free.top, free.left + width, free.bottom});
      free.left += width;
      return 1;
    }
    case BarResetAll:  // Web pages have a tool more
    case BarSetChecked:
    case BarUpdateStates:
      canvas.invalidate();
      return 0;
    case BarOptions:
      return argument == HelpfulPointers;
    default:
      return 0;
  }
}

}  // namespace fv
