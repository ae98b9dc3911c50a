#include "docfile/pages/object_walk.h"

#include <optional>

#include "docfile/pages/page_cache.h"
#include "docfile/streams/held_objects.h"
#include "docfile/undo/undo_steps.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "shared/progress_meter.h"

namespace fv {

bool walkObjects(ShownPage& shown, ObjectWalk purpose, StringId prompt,
                 const std::function<bool(ObjectChain& objects)>& visit) {
  Publication& publication = *shown.publication;
  const ProgressScope progress(prompt, publication.pages.pageCount());
  std::optional<LookingOnly> looking;
  std::optional<UndoPause> pause;
  if (purpose == ObjectWalk::Looking) {
    looking.emplace(publication);
    pause.emplace();
  }

  HeldObjects& held = heldObjects(publication);
  for (ObjectChain* objects : {&held.masters, &held.pasteboard, &publication.overflowTexts}) {
    if (visit(*objects)) return true;
  }
  for (PageNumber page(1); IsPageInRange(publication.pages, page); ++page) {
    const bool wasLoaded = loadedList(publication.pages, page) != nullptr;
    ObjectList* list = GetPageObjects(publication, page);
    if (!list) continue;
    const bool found = visit(list->objects);
    if (!wasLoaded && purpose == ObjectWalk::Looking) EvictPage(shown, slotOfList(publication.pages, list));
    if (found) return true;
    SetProgress(-1);
  }
  return false;
}

}  // namespace fv
