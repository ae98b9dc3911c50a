#include "model/objects/object_queries.h"

#include <algorithm>

#include "model/edit_state.h"
#include "model/frames/frame_pages.h"
#include "model/hooks.h"
#include "model/objects/groups.h"
#include "model/objects/object_lists.h"
#include "model/picture_entries.h"
#include "model/shown_page.h"
#include "model/tool_state.h"
#include "model/view_words.h"
#include "shared/string_ids.h"

namespace fv {

bool ObjectFlag(const PageObject* object, std::uint16_t mask) { return object && (object->objectFlags & mask); }
bool ObjectFlag(PageObject* object, std::uint16_t mask, FlagOp op) {
  if (!object) return false;
  if (mask == ObjectFlags::LowerBitsCleared && op == FlagOp::Set) {
    return (object->objectFlags &= ObjectFlags::LowerBitsCleared) != 0;
  }
  return applyFlag(object->objectFlags, mask, op);
}

bool ObjectViewFlag(const PageObject* object, std::uint16_t mask) { return object && (object->viewFlags & mask); }
bool ObjectViewFlag(PageObject* object, std::uint16_t mask, FlagOp op) {
  return object && applyFlag(object->viewFlags, mask, op);
}

bool IsStaticObject(const PageObject* object) {
  if (!object) return false;
  const PictureEntry* entry = pictureEntryOf(object);
  const bool animated =
      entry && (entry->pictureType == PictureTypeCode::Marquee || entry->pictureType == PictureTypeCode::AnimatedGif);
  return !animated && !(object->objectFlags & ObjectFlags::NotStatic);
}

bool IsPageTextFrame(const PageObject* object) {
  const TextData* text = object ? object->as<TextData>() : nullptr;
  return text && text->framePageId != NoFramePage;
}

bool isUnseenFrame(const PageObject& object) {
  const ShapeData* shape = object.as<ShapeData>();
  if (!shape || !shape->geometry.framePageId) return false;
  const ShapeStyle& style = shape->style;
  return style.fillPattern == PatternCode::None && (style.lineWidth == 0 || style.linePattern == PatternCode::None);
}

static ObjectId attributeId(const PageObject& object) {
  if (const PictureData* picture = object.as<PictureData>()) return picture->style.attributeObjectId;
  if (const OleData* ole = object.as<OleData>()) return ole->style.attributeObjectId;
  return NoObject;
}

// The box stands right in front of its object, so the search seldom goes further.
const PageObject* GetAttributeObject(const PageObject* object) {
  const ObjectId id = object ? attributeId(*object) : NoObject;
  if (!id) return object;
  const PageObject* box = object->previous() && object->previous()->id == id ? object->previous()
                          : object->chain()                                  ? object->chain()->find(id)
                                                                             : objectBeside(object, id);
  return box && box->isShape() ? box : object;
}
PageObject* GetAttributeObject(PageObject* object) {
  return const_cast<PageObject*>(GetAttributeObject(static_cast<const PageObject*>(object)));
}

bool HasLinkedObject(const PageObject* box) {
  const ShapeData* shape = box ? box->as<ShapeData>() : nullptr;
  return shape && shape->geometry.linkedObjectId;
}

ObjectRef GetLinkedObject(const PageObject* box) {
  if (!HasLinkedObject(box)) return {};
  const ObjectId id = box->as<ShapeData>()->geometry.linkedObjectId;
  const EditState& edit = editState();
  if (edit.copy.get() && edit.copy->id == id) return edit.copy;
  if (box->next() && box->next()->id == id) return box->next();
  return box->chain() ? box->chain()->find(id) : objectBeside(box, id);
}

std::vector<PageObject*> linkedToSelection() {
  std::vector<PageObject*> linked;
  if (!shownList()) return linked;
  for (PageObject& object : shownList()->objects) {
    if (object.selectionLink) linked.push_back(&object);
  }
  return linked;
}

// The box around a picture follows that.
static bool areAll(const PageObject& selection, bool (*is)(const PageObject*)) {
  return std::ranges::all_of(CollectGroupMembers(&selection),
                             [is](const PageObject* member) { return HasLinkedObject(member) || is(member); });
}

bool TestObjectLockFlag(const PageObject* object) {
  if (!object) return false;
  if (const PageObject* box = frameBoxOf(object)) {
    return ObjectFlag(box, ObjectFlags::Locked);
  }
  return isMultipleSelection(object) ? areAll(*object, TestObjectLockFlag) : ObjectFlag(object, ObjectFlags::Locked);
}

bool isHeldInPlace(const PageObject* object) {
  if (TestObjectLockFlag(object)) return true;
  if (!object || !(viewWords().preferences & Preferences::FramesLocked)) return false;
  if (isMultipleSelection(object)) return areAll(*object, isHeldInPlace);
  if (object->isGroup()) return std::ranges::any_of(CollectGroupMembers(object, true), isHeldInPlace);
  return IsPageBox(object) || IsPageTextFrame(object);
}

bool GetObjectFlagState(ObjectRef object, ObjectSwitch which) {
  const std::uint16_t mask = which == ObjectSwitch::Locked ? ObjectFlags::Locked : ObjectFlags::NotPrinted;
  const auto has = [mask](const PageObject* each) { return ObjectFlag(each, mask); };
  const PageObject* frame = frameBoxOf(object.get());
  const PageObject* real = frame ? frame : object.get();
  return has(real) || (real && real->isGroup() && std::ranges::any_of(CollectGroupMembers(real, true), has));
}

void SetObjectDataWord(PageObject* object, int value) {
  if (GroupData* group = object ? object->as<GroupData>() : nullptr) group->dataWord = std::int16_t(value);
}

StringId GetObjectKindNameId(ObjectRef object, ObjectKindCode kind) {
  if (object.pseudo() == PseudoObject::MultipleSelection || isMultipleSelection(object.get()))
    return StringId::MultipleSelection;
  if (object) kind = IsPageBox(object.get()) ? ObjectKindCode::Frame : object.kind();
  switch (kind) {
    case ObjectKindCode::Line:
      return StringId::Line;
    case ObjectKindCode::Box:
      return StringId::RoundedBoxKind;
    case ObjectKindCode::RoundedBox:
      return StringId::BoxKind;
    case ObjectKindCode::Oval:
      return StringId::Oval;
    case ObjectKindCode::Outline:
      return StringId::Outline;
    case ObjectKindCode::Ole:
      return StringId::OLEObject;
    case ObjectKindCode::Text:
      return StringId::TextKind;
    case ObjectKindCode::Picture:
      return StringId::Picture;
    case ObjectKindCode::Group:
      return StringId::Group;
    case ObjectKindCode::Frame:
      return StringId::Frame;
    case ObjectKindCode::None:
      break;
  }
  return StringId::ObjectKind;
}

void SetKindParam(ObjectKindCode kind, int slot, FeedbackDetail detail) {
  auto& feedback = kind == ObjectKindCode::Text ? toolState().textFeedback : toolState().pictureFeedback;
  if (slot == 0 || slot == 1) feedback[slot] = detail;
}

}  // namespace fv
