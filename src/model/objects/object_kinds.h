// Making, copying and freeing objects of every kind.
#pragma once

#include "model/objects/object_lists.h"

namespace fv {

// Live and shown, without identifier, list or cache.
OwnedObject CreateObject(ObjectKindCode kind);

// Header, geometry and attributes. The destination keeps its place in its list, its mark as a style, its cache when
// nothing differs, and, once it has a number, that number and its group. False, and nothing copied, for objects of
// different kinds.
bool CopyObject(PageObject* destination, const PageObject* source);
// A new object in no list with all of the source, its identifier and flags too.
OwnedObject duplicateObject(const PageObject& source);
// Whether both show the same.
bool sameContent(const PageObject& a, const PageObject& b);

// Of an object in no list; uses of pictures and slots are counted down.
void FreeObjectRecord(OwnedObject object, UseCounts uses = UseCounts::Lower);
// Takes it out of its list with its wrap outline first.
void FreePageObject(PageObject* object, UseCounts uses = UseCounts::Lower);

// After an object was read: live and shown, with new numbers while they are translated.
void InitObjectHeader(PageObject* object);

enum class CopyInsert { WithAttributeBox = 1, FromAttributeBox = 2, KeepForUndo = 4 };
PageObject* InsertObjectCopy(ObjectList* list, OwnedObject object, CopyInsert mode, const PageObject* source = nullptr);
PageObject* InsertObjectCopy(ObjectList* list, PageObject* object, CopyInsert mode, const PageObject* source = nullptr);

// An empty cache of that size.
ObjectDisplayCache* CreatePictureCache(PageObject* object, int width, int height);
void DiscardObjectCache(PageObject* object);

}  // namespace fv
