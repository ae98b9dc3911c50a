#include "docfile/pages/page_check.h"

#include <algorithm>
#include <set>
#include <string>

#include "model/frames/frame_chains.h"
#include "model/frames/text_objects.h"
#include "model/objects/object_kinds.h"
#include "model/objects/outlines.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "shared/message_boxes.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

PageFault checkTextLinks(const ObjectList& list) {
  for (const PageObject& object : list.objects) {
    const TextData* text = object.as<TextData>();
    if (!text || !object.id) continue;
    if (text->nextFrame && text->previousFrame == object.id) return PageFault::NextIsPrevious;
    if (text->previousFrame && text->nextFrame == object.id) return PageFault::PreviousIsNext;
  }
  return PageFault::None;
}

// Walks the frames of one story from the first on; the link that would lead back is cut.
PageFault walkChain(FrameTable& frames, FramePageId id, std::set<FramePageId>& walked) {
  std::set<FramePageId> chain;
  for (FramePage* frame = frames.at(id); frame; frame = frames.at(frame->next)) {
    if (frame->flags & FramePageFlags::Free) return PageFault::ChainThroughFreeFrame;
    chain.insert(frame->id);
    if (chain.contains(frame->next)) {
      if (FramePage* after = frames.at(frame->next)) after->previous = NoFramePage;
      frame->next = NoFramePage;
    }
  }
  walked.merge(chain);
  return PageFault::None;
}

// Without following links back, which may form a ring themselves.
FramePageId beginningOf(const FrameTable& frames, FramePageId id) {
  std::set<FramePageId> seen{id};
  for (const FramePage* frame = frames.at(id); frame && frames.at(frame->previous);
       frame = frames.at(frame->previous)) {
    if (!seen.insert(frame->previous).second) break;
    id = frame->previous;
  }
  return id;
}

PageFault checkFrames(FrameTable& frames, const ObjectList& list) {
  std::set<FramePageId> walked;
  for (const PageObject& object : list.objects) {
    const TextData* text = object.as<TextData>();
    const FramePageId id = text ? text->framePageId : BoxPageId(&object);
    if (!isFrame(id)) continue;
    if (!frames.at(id)) return PageFault::FrameUnknown;
    if (walked.contains(id)) continue;
    const PageFault fault = walkChain(frames, beginningOf(frames, id), walked);
    if (fault != PageFault::None) return fault;
  }
  return PageFault::None;
}

PageFault checkOutlines(ObjectList& list) {
  for (const PageObject& outline : list.outlines) {
    if (!list.objects.find(outline.as<OutlineData>()->ownerId)) return PageFault::OutlineWithoutOwner;
  }
  for (const PageObject& object : list.objects) {
    if (hasOutline(object) && !FindObjectReferencing(&list, &object)) return PageFault::OutlineMissing;
  }
  return PageFault::None;
}

PageFault checkPictures(const Publication& publication, const ObjectList& list) {
  const auto& entries = publication.pictures.entries;
  for (const PageObject& object : list.objects) {
    const PictureData* picture = object.as<PictureData>();
    if (!picture) continue;
    const int index = picture->geometry.pictureEntry;
    if (index < 0 || index >= int(entries.size()) || !entries[std::size_t(index)])
      return PageFault::PictureWithoutEntry;
    if (!hasSource(*entries[std::size_t(index)])) return PageFault::PictureKind;
  }
  return PageFault::None;
}

void dropHomelessOverflow(Publication& publication) {
  for (PageObject& text : publication.overflowTexts) {
    const FramePageId id = text.as<TextData>()->framePageId;
    if (isFrame(id) && !publication.frames.at(id)) FreeObjectRecord(publication.overflowTexts.take(text));
  }
}

struct PageCheckState {
  bool reports = true;  // a damaged page is told about once
};

}  // namespace

PageFault ValidatePageObjects(Publication& publication, ObjectList* list) {
  if (!list) return PageFault::NoList;
  dropHomelessOverflow(publication);
  PageFault fault = checkTextLinks(*list);
  if (fault == PageFault::None) fault = checkFrames(publication.frames, *list);
  if (fault == PageFault::None) fault = checkOutlines(*list);
  if (fault == PageFault::None) fault = checkPictures(publication, *list);
  return fault;
}

PageFault CheckPageObjects(Publication& publication, ObjectList* list, PageNumber page, bool report) {
  const PageFault fault = ValidatePageObjects(publication, list);
  const bool valid = fault == PageFault::None;
  bool& reports = publication.parts.part<PageCheckState>().reports;
  if (valid == reports) return fault;
  reports = valid;
  if (!report) return fault;
  const std::string number = std::to_string(page.value);
  ShowMessageBox(
      valid ? formatText(StringId::PagePreviouslyCorruptNow, {number})
            : formatText(StringId::WARNINGOneMoreObjects, {number}) + formatText(StringId::SupportNote, {int(fault)}),
      BoxOk | BoxWarning);
  return fault;
}

}  // namespace fv
