#include "text/page_fields.h"

#include <utility>

#include "model/hooks.h"
#include "model/object_kinds.h"
#include "model/page_visits.h"
#include "model/publication.h"
#include "model/text_objects.h"
#include "text/column_heights.h"
#include "text/reflow_queue.h"
#include "text/story_cursor.h"
#include "text/story_flow.h"
#include "text/story_writing.h"
#include "text/text_extent.h"

namespace fv {

static constexpr std::uint32_t PageNumberFields = 1, AllFields = ~0u;

bool recomposeFields(PageObject* text) {
  constexpr int CurrentValue = 2;
  const TextData& data = *text->as<TextData>();
  const Rect before = data.fullRect;
  {
    const TextReading reading(text);
    CursorToStoryStart(*reading);
    while (SkipToNextCode(*reading, StoryCode::Field)) {
      const auto shown = flowHost().fieldText(*text, reading->argument(1), reading->argument(2), CurrentValue);
      if (shown) ReplaceFieldText(*reading, *shown);
    }
  }
  penAbove(text).breakLines(text, AllLines);
  MeasureTextBlock(text);
  return !(data.fullRect == before);
}

void recomposePageFields(ObjectList* list, std::uint32_t kinds) {
  if (!list) return;
  if (kinds == 0) kinds = PageNumberFields;
  for (PageObject& object : list->objects) {
    const TextData* text = object.as<TextData>();
    if (!text || !(std::uint32_t(StoryFieldKinds(text->words)) & kinds)) continue;
    if (recomposeFields(&object) && framePage(text->framePageId)) {
      QueueFrameReflow(&object);
    } else {
      DiscardObjectCache(&object);
      modelHooks().invalidateObject(&object, 0);
    }
  }
}

void RefreshPageFields() {
  const std::uint32_t kinds = std::exchange(toolState().fieldRefreshMask, 0);
  recomposePageFields(shownList(), kinds);
  RunPendingReflow(ViewUpdate::Now);
}

void RefreshOutdatedFields() {
  if (!openPublication()) return;
  const auto refresh = [](PageNumber page) {
    if (!PageTableFlag(page, PageFlags::FieldsOutOfDate) || !GoToObject(page, VisitMode::Command)) return;
    PageTableFlag(page, PageFlags::FieldsOutOfDate, FlagOp::Clear);
    recomposePageFields(shownList(), AllFields);
    RunPendingReflow(ViewUpdate::Later);
  };
  const PageNumber shown = shownPage().number;
  {
    const ShownPageScope scope;
    for (PageNumber page{1}; page.value <= openPublication()->pages.pageCount(); ++page) {
      if (page != shown) refresh(page);
    }
  }
  refresh(shown);
}

void ResetTextFrameCaches(CachesOf what) {
  const auto reset = [what](PageObject& object) {
    const TextData* text = object.as<TextData>();
    if (text && (what == CachesOf::AllTexts || StoryFieldKinds(text->words))) DiscardObjectCache(&object);
  };
  if (shownList()) {
    for (PageObject& object : shownList()->objects) reset(object);
  }
  for (PageObject* text = NextPublicationObject(); text; text = NextPublicationObject(text)) reset(*text);
}

}  // namespace fv
