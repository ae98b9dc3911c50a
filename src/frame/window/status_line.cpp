#include "frame/window/status_line.h"

#include <algorithm>
#include <array>
#include <utility>

#include "drawing/view/drag.h"
#include "drawing/view/readouts.h"
#include "frame/window/window_title.h"
#include "model/edit_state.h"
#include "model/objects/groups.h"
#include "model/objects/object_queries.h"
#include "model/objects/outlines.h"
#include "model/publication.h"
#include "model/shown_page.h"
#include "model/tool_state.h"
#include "platform/desktop/look/bar_painter.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/menu.h"
#include "platform/desktop/windows/window.h"
#include "shared/bar_host.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/item_types.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/program_state.h"
#include "shared/progress_meter.h"
#include "shared/resource_tables.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/fonts/font_table.h"
#include "textedit/layout/frame_linking.h"
#include "textedit/objects/object_editing.h"
#include "textedit/objects/picking.h"

namespace fv {

namespace {
struct StatusLine {
  int code = IdlePrompt;
  std::string prompt;
  std::string idle;  // what it last said by itself
  bool progressShown = false;
  int progress = 0;  // of 10000
};
StatusLine& statusLine() { return session().part<StatusLine>(); }
}  // namespace

// ---- Prompts

std::string GetBarItemText(int item, ItemText kind) {
  const std::string_view text = LoadStringRes(item);
  if (kind == ItemText::Description) return std::string(textBehindHash(text));
  if (kind == ItemText::Caption) return std::string(textBeforeHash(text));
  if (item == int(StatusPane::Zoom) || item == int(StatusPane::Page)) return GetStatusItemText(StatusPane(item));
  std::string tip(textBeforeHash(text));
  std::erase(tip, '&');
  return tip;
}

// An object that the tool selects, but can't change.
static std::optional<StringId> whyNothingHappens(Tool tool, const PageObject* selected) {
  const bool changes = tool == Tool::Crop || tool == Tool::Rotate;
  if (!changes || !selected || isMultipleSelection(selected) || CanToolActOnObject(selected, tool, ToolUse::Dragging))
    return std::nullopt;
  if (tool == Tool::Rotate) return StringId::ObjectNotRotated;
  return selected->isGroup() ? StringId::GroupNotCropped : StringId::ObjectNotCropped;
}

static std::string idlePrompt() {
  const DragKind drag = runningDragKind();
  if (drag == DragKind::Place) return std::string(textBehindHash(LoadStringRes(numberOf(CommandId::PlaceObject))));
  if (drag == DragKind::PlaceText) return std::string(LoadStringRes(StringId::PlaceTextPrompt));
  if (isLinkingFrames()) {
    const bool begun = linkSource() != NoFramePage;
    return std::string(LoadStringRes(begun ? StringId::LinkNextFrame : StringId::LinkFirstFrame));
  }
  const Tool tool = toolState().currentTool;
  const PageObject* selected = selectedRecord();
  if (const auto why = whyNothingHappens(tool, selected)) return std::string(LoadStringRes(*why));
  const auto isLocked = [](const PageObject* object) { return TestObjectLockFlag(object); };
  if (tool == Tool::Pointer && std::ranges::any_of(selectedObjects(), isLocked))
    return std::string(LoadStringRes(StringId::LockedPrompt));
  if (tool == Tool::Pointer && GetCurrentObject()) {
    const bool outlined = FindObjectReferencing(shownList(), selected);
    const bool grouped = selected && selected->isGroup() && GetGroupMembers(selected);
    return std::string(LoadStringRes(outlined  ? StringId::OutlinePrompt
                                     : grouped ? StringId::GroupPrompt
                                               : StringId::SelectionPrompt));
  }
  return GetBarItemText(int(tool), ItemText::Description);
}

static std::string takeIdlePrompt() { return statusLine().idle = idlePrompt(); }

// Prompts of commands stand behind "#"; those of long work are texts of their own.
static std::string commandPrompt(int number) {
  const std::string_view text = LoadStringRes(number);
  const std::string_view prompt = text.find('#') == std::string_view::npos ? text : textBehindHash(text);
  return prompt.empty() ? idlePrompt() : std::string(prompt);
}

// The place of what is no object is handed over.
static std::string dragPrompt(std::string_view place) {
  struct DragName {
    DragKind drag;
    StringId name;
  };
  static constexpr DragName Names[] = {
      {DragKind::Move, StringId::UndoMove},     {DragKind::Size, StringId::UndoSize},
      {DragKind::Turn, StringId::UndoRotate},   {DragKind::Crop, StringId::UndoCrop},
      {DragKind::Scroll, StringId::UndoScroll}, {DragKind::Guide, StringId::UndoGuideMove},
  };
  const auto name = std::ranges::find(Names, runningDragKind(), &DragName::drag);
  if (name == std::end(Names)) return {};
  std::string text = formatText(name->name, {""});
  text.erase(0, text.find_first_not_of(' '));
  if (!place.empty()) return text + ": " + std::string(place);

  const ObjectRef object = GetCurrentObject();
  if (!object.get()) return text;
  const ObjectReadouts now = FormatObjectReadouts(*object.get());
  const bool turns = name->name == StringId::UndoRotate, sizes = name->name == StringId::UndoSize;
  const std::string& first = turns ? now.angle : sizes ? now.width : now.x;
  const std::string& second = turns ? std::string() : sizes ? now.height : now.y;
  text += ": " + first;
  return second.empty() ? text : text + ", " + second;
}

static std::string rulerPrompt(int place) {
  if (place == 1) return std::string(LoadStringRes(StringId::RulerOriginPrompt));
  const ObjectRef object = GetCurrentObject();
  if (place != 2 || !object.get()) return std::string(LoadStringRes(StringId::RulerPrompt));
  const ObjectReadouts now = FormatObjectReadouts(*object.get());
  return now.height.empty() ? now.width : now.width + ", " + now.height;
}

static std::string fontPrompt(int face) {
  const auto font = std::ranges::find(fontTable().entries, face, &FontEntry::faceNumber);
  return font == fontTable().entries.end() ? std::string() : font->name;
}

static std::string promptFor(int code, int argument, std::string_view text) {
  switch (code) {
    case DragPrompt:
      return dragPrompt(text);
    case RulerPrompt:
      return rulerPrompt(argument);
    case FontPrompt:
      return fontPrompt(argument);
    case BarItemPrompt:
      return GetBarItemText(argument, ItemText::Description);
    default:
      return code > 0 ? commandPrompt(code) : text.empty() ? takeIdlePrompt() : std::string(text);
  }
}

static void showHint() { barHost().refreshText(ItemType::Hint); }

static void showPrompt(int code, std::string prompt) {
  StatusLine& line = statusLine();
  line.code = code;
  if (prompt == line.prompt) return;
  line.prompt = std::move(prompt);
  showHint();
}

void showStatusPrompt(int code, int argument, std::string_view text) {
  const bool ends = code == EmbeddedPrompt && text.empty();
  showPrompt(ends ? int(IdlePrompt) : code, promptFor(code, argument, text));
}

void showStatusProgress(bool shown, int position) {
  StatusLine& line = statusLine();
  line.progressShown = shown;
  line.progress = position;
  showHint();
}

const std::string& statusPrompt() { return statusLine().prompt; }

std::optional<double> statusProgress() {
  const StatusLine& line = statusLine();
  return line.progressShown ? std::optional(line.progress / 10000.0) : std::nullopt;
}

bool IsStatusLineBusy() {
  const int code = statusLine().code;
  return isProgressRunning() || code == DragPrompt || code == EmbeddedPrompt;
}

// What was said in its place stays until that changes.
void refreshIdlePrompt() {
  const std::string before = statusLine().idle, now = takeIdlePrompt();
  if (now != before && statusLine().code == IdlePrompt) showPrompt(IdlePrompt, now);
}

}  // namespace fv
