#include "textedit/text_import.h"

#include "docfile/undo_steps.h"
#include "drawing/invalidation.h"
#include "model/identifiers.h"
#include "model/page_visits.h"
#include "model/publication.h"
#include "model/text_objects.h"
#include "platform/event_loop.h"
#include "shared/busy_cursor.h"
#include "shared/ids.h"
#include "shared/message_boxes.h"
#include "shared/program_state.h"
#include "shared/progress_meter.h"
#include "shared/strings.h"
#include "text/frame_links.h"
#include "text/line_records.h"
#include "text/reflow_queue.h"
#include "textedit/caret_editing.h"
#include "textedit/object_editing.h"
#include "textedit/selection_state.h"
#include "textedit/story_steps.h"
#include "textedit/text_creation.h"

namespace fv {

namespace {
class PlacingPause {
 public:
  PlacingPause() { ProcessPendingFrames(PendingFrames::Suspend); }
  ~PlacingPause() { ProcessPendingFrames(PendingFrames::Resume); }
  PlacingPause(const PlacingPause&) = delete;
  PlacingPause& operator=(const PlacingPause&) = delete;
};
}  // namespace

static bool userHasEnough() {
  const Canvas& view = programState().pageView;
  bool escape = false;
  if (view) {
    takeTypedAhead(view, [&](const Event& event) {
      const KeyEvent* key = std::get_if<KeyEvent>(&event);
      escape |= key && key->key == Key::Escape && key->down;
      return true;
    });
  }
  return escape && ShowMessageId(StringId::ReallyAbortTextImport, BoxYesNo | BoxQuestion) == BoxAnswer::Yes;
}

static PageObject* addText(OwnedObject part, PageObject* last, const ImportPlace& place) {
  PageObject* text = AppendObject(shownList(), std::move(part));
  AssignObjectId(text);
  TextData& data = *text->as<TextData>();
  data.wrapWord = place.frame == NoFramePage ? 1 : 0x0101;
  if (last) {
    LinkFrameAfter(text, last, LinkMode::AfterTarget);
  } else if (place.frame != NoFramePage) {
    LinkFrameAfter(text, PageBoxItem(place.frame), LinkMode::EndOfStory);
  } else {
    BreakLines(text, 1);
    const std::vector<LineRecord>& lines = textLines(text).lines;
    data.origin = {place.corner.x, place.corner.y + (lines.empty() ? 0 : lines.front().ascent)};
  }
  return text;
}

static std::pair<ObjectId, ObjectId> readAll(const TextSource& source, const ImportPlace& place) {
  const ProgressScope progress(StringId::LoadingText, 100);
  const PlacingPause pause;
  PageObject *first = nullptr, *last = nullptr;
  for (auto result = TextSource::Part::More; result == TextSource::Part::More && !userHasEnough();) {
    OwnedObject part = newText(place.width);
    result = source.read(*part);
    if (result == TextSource::Part::Last || result == TextSource::Part::More) {
      last = addText(std::move(part), last, place);
      if (!first) first = last;
    }
    if (source.percent) SetProgress(source.percent());
  }
  return {first ? first->id : NoObject, last ? last->id : NoObject};
}

bool importText(const TextSource& source, const ImportPlace& place) {
  if (!shownList() || !source.read) return false;
  if (place.frame != NoFramePage && !PageBoxItem(place.frame)) return false;
  const SelectionBracket bracket;
  EndObjectEdit();
  UndoControl(UndoOperation::Record, StringId::UndoTextCreation);
  const BusyScope busy;
  const auto [first, last] = readAll(source, place);
  if (!first) {
    UndoControl(UndoOperation::DropStep);
    return false;
  }
  MarkModified();
  const PageNumber page = shownPage().number;
  if (place.frame == NoFramePage) {
    MeasureFrameText(FindPageObject(first));
    for (PageObject* text = FindPageObject(first); text; text = NextLinkedFrame(text)) InvalidateObject(text);
  } else {
    FlowTextIntoFrames(ObjectItemOf(first), 0, true, ViewUpdate::Later,
                       FlowTextFlags::MayAutoflow | FlowTextFlags::FromFile | FlowTextFlags::AllChanged);
    GoToObject(page, VisitMode::User);
  }
  if (source.tooLarge && source.tooLarge()) {
    const int percent = source.percent ? source.percent() : 0;
    ShowMessageBox(formatText(StringId::TextFileTooLarge, {percent}), BoxOk | BoxInformation);
  }
  PageObject* text = FindPageObject(last) ? FindPageObject(last) : FindPageObject(first);
  if (text) EnterTextAtWord(text, text->as<TextData>()->words.size());
  return true;
}

}  // namespace fv
