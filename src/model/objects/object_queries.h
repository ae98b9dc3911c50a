// Questions to one object: state and flags, owner, attribute box, locks, and whether it shows.
#pragma once

#include "model/tool_state.h"

namespace fv {

enum class StringId : int;

bool ObjectFlag(PageObject* object, std::uint16_t mask, FlagOp op);
bool ObjectFlag(const PageObject* object, std::uint16_t mask);
bool ObjectViewFlag(PageObject* object, std::uint16_t mask, FlagOp op);
bool ObjectViewFlag(const PageObject* object, std::uint16_t mask);

bool IsStaticObject(const PageObject* object);
bool IsPageTextFrame(const PageObject* object);
bool isUnseenFrame(const PageObject& object);  // a frame box that only holds its text: the room beside it is no picture

// A picture or OLE object has no line and fill of its own: a box right in front of it holds them.
PageObject* GetAttributeObject(PageObject* object);  // the object itself for other kinds and without a box
const PageObject* GetAttributeObject(const PageObject* object);
ObjectRef GetLinkedObject(const PageObject* box);
bool HasLinkedObject(const PageObject* box);

std::vector<PageObject*> linkedToSelection();  // the objects of a multiple selection

enum class ObjectSwitch { NotPrinted = 0, Locked = 1 };
bool GetObjectFlagState(ObjectRef object, ObjectSwitch which);
bool TestObjectLockFlag(const PageObject* object);  // of several selected objects whether all are locked
bool isHeldInPlace(const PageObject* object);       // locked, or a frame while all frames are
void SetObjectDataWord(PageObject* object, int value);

StringId GetObjectKindNameId(ObjectRef object, ObjectKindCode kind = ObjectKindCode::None);

// How objects show while they are dragged; slot 0 unturned, 1 turned.
void SetKindParam(ObjectKindCode kind, int slot, FeedbackDetail detail);

}  // namespace fv
