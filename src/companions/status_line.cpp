#include "companions/status_line.h"

#include <algorithm>
#include <string>

#include "companions/gallery.h"
#include "platform/desktop/look/bar_painter.h"
#include "platform/desktop/look/theme.h"
#include "shared/paths.h"
#include "shared/program_hub.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::companions {

namespace {

struct StatusLine {
  Canvas canvas;
  std::string prompt;
  bool working = false;
  int done = 0;  // of 10000
};
StatusLine& line() { return session().part<StatusLine>(); }

constexpr int Margin = 18, PositionWidth = 108, ProgressWidth = 200, ProgressGap = 10;

std::string selectionText() {
  const Gallery& open = gallery();
  if (open.category < 0) return {};
  std::string name(LoadStringRes(StringId::ClipNoPicture));
  if (open.picture >= 0) {
    name = GetPathFileName(open.pictures[std::size_t(open.picture)].path);
    name.resize(std::min(name.size(), name.rfind('.')));
  }
  return name.append(LoadStringRes(StringId::ClipIn)).append(open.categories[std::size_t(open.category)].name);
}

std::string positionText() {
  const Gallery& open = gallery();
  if (open.category < 0) return {};
  return std::to_string(open.picture + 1)
      .append(LoadStringRes(StringId::ClipOf))
      .append(std::to_string(open.pictures.size()));
}

void paint() {
  const StatusLine& now = line();
  Surface& surface = now.canvas.surface();
  const Rect area = now.canvas.area();
  const Theme& look = theme();
  surface.fillRect(area, Brush::solid(look[Role::Surface]));
  surface.fillRect(Rect{0, 0, area.right, 1}, Brush::solid(look[Role::Line]));

  const LabelStyle small{.sizeStep = -1};
  const int position = area.right - PositionWidth;
  const std::string text = now.prompt.empty() ? selectionText() : now.prompt;
  const Rect room{Margin, 1, position - Margin, area.bottom};
  surface.label(room, text, look[Role::TextSoft], small);
  if (now.working) {
    const int left = room.left + surface.labelSize(text, small).width + ProgressGap;
    const int top = (area.bottom - look.measures.progress) / 2;
    paintProgress(surface, {left, top, std::min(left + ProgressWidth, room.right), top + look.measures.progress},
                  now.done / 10000.);
  }
  surface.fillRect(Rect{position, 8, position + 1, area.bottom - 8}, Brush::solid(look[Role::Line]));
  surface.label({position + 12, 1, area.right, area.bottom}, positionText(), look[Role::Text], small);
  now.canvas.setParts(
      {{.area = room, .name = text}, {.area = {position, 0, area.right, area.bottom}, .name = positionText()}});
}

}  // namespace

Canvas createStatusLine(const Canvas& parent) {
  CanvasHandlers handlers;
  handlers.paint = [](const PaintRequest&) { paint(); };
  line().canvas = Canvas::create(parent, {0, 0, 1, 1}, std::move(handlers));
  // Long work tells of itself through these doors.
  programHub().setStatusPrompt = [](int code, int, std::string_view) {
    showPrompt(code > 0 ? LoadStringRes(code) : std::string_view());
  };
  programHub().setStatusProgressBar = [](bool shown, int position) {
    line().working = shown;
    line().done = position;
    line().canvas.invalidate();
    line().canvas.paintNow();  // nothing else gets its turn while the work goes on
  };
  return line().canvas;
}

void showSelection() { line().canvas.invalidate(); }

void showPrompt(std::string_view text) {
  if (line().prompt == text) return;
  line().prompt = text;
  line().canvas.invalidate();
}

}  // namespace fv::companions
