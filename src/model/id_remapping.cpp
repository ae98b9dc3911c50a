#include "model/id_remapping.h"

#include "model/identifiers.h"
#include "model/objects/object_queries.h"

namespace fv {

namespace {
// Puts the context back that was in force.
class ContextScope {
 public:
  ContextScope() : before_(RemapId(IdOperation::Context)) {}
  ~ContextScope() { RemapId(IdOperation::SetContext, before_); }
  ContextScope(const ContextScope&) = delete;
  ContextScope& operator=(const ContextScope&) = delete;
  std::int32_t before() const { return before_; }

 private:
  std::int32_t before_;
};
}  // namespace

void RemapPageRecordIds(FrameTable& table, FrameIndex index) {
  FramePage* page = table.at(index);
  if (!page) return;
  const ContextScope scope;
  RemapId(IdOperation::SetPageKey, page->id.value);
  RemapId(IdOperation::RegisterPage, page->pageSlot.value);
  RemapId(IdOperation::SetContext, RemapId(IdOperation::PageContext, page->id.value));
  page->boxId = remapped(page->boxId);
}

void RemapObjectIds(PageObject* object, bool withOleLookUp) {
  if (!object) return;
  const ContextScope scope;
  const std::int32_t noted = scope.before();
  const bool wholePublication =
      noted == IdContext::Masters || noted == IdContext::Pasteboard || noted == IdContext::Library;
  std::int32_t context = noted;

  TextData* text = object->as<TextData>();
  OutlineData* outline = object->as<OutlineData>();
  const FramePageId frame = framePageOf(object);
  if (wholePublication && outline) context = RemapId(IdOperation::OwnerContext, outline->ownerId.value);
  if (isFrame(frame) && (wholePublication || noted >= 0 || IsPageBox(object))) {
    context = RemapId(IdOperation::PageContext, frame.value);
  }
  RemapId(IdOperation::SetContext, context);
  if (wholePublication && !outline) {
    RemapId(IdOperation::SetOwnerKey, object->id.value);
    RemapId(IdOperation::RegisterOwner, context);
  }
  object->id = remapped(object->id);
  RemapId(IdOperation::SetContext, noted);
  object->groupId = remapped(object->groupId);
  RemapId(IdOperation::SetContext, context);

  if (ShapeData* shape = object->as<ShapeData>()) {
    shape->geometry.linkedObjectId = remapped(shape->geometry.linkedObjectId);
  } else if (PictureData* picture = object->as<PictureData>()) {
    picture->style.attributeObjectId = remapped(picture->style.attributeObjectId);
  } else if (OleData* ole = object->as<OleData>()) {
    ole->style.attributeObjectId = remapped(ole->style.attributeObjectId);
    if (withOleLookUp) ole->geometry.resourceNumber = RemapId(IdOperation::OldObject, object->id.value);
  } else if (text) {
    text->nextFrame = remapped(text->nextFrame);
    text->previousFrame = remapped(text->previousFrame);
  } else if (outline) {
    outline->ownerId = remapped(outline->ownerId);
  }
}

}  // namespace fv
