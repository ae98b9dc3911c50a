// Wrap outlines: polygons that bound how text flows around their owners, and the wrap word of every object.
#pragma once

#include "model/objects/object_lists.h"

namespace fv {

inline constexpr int DefaultStandoff = 288;

std::uint16_t GetObjectWrap(const PageObject* object);
void StoreObjectWrap(PageObject* object, std::uint16_t word);

PageObject* FindObjectReferencing(ObjectList* list, const PageObject* owner);
OwnedObject CreateOutlineObject(const PageObject* owner, std::optional<OutlineShape> shape, const Standoffs& standoffs);
void InitOutlineObject(PageObject* outline, const PageObject* owner, std::optional<OutlineShape> shape,
                       const Standoffs& standoffs);
void RelinkOutlines(ObjectList* list);
// Objects whose outline a damaged file has lost get a square one. Whether there were any.
bool replaceLostOutlines(ObjectList& list);
// Text runs around it, or inside.
bool hasOutline(const PageObject& object);

bool MoveOutlinePoint(PageObject* outline, int index, Point point);
bool InsertOutlinePoint(PageObject* outline, int after, Point point);
bool RemoveOutlinePoint(PageObject* outline, int index);

enum class WrapCommand { Off = 950, Outside = 951, Inside = 952, FlowAround = 954 };
// What text has to be wrapped again around.
struct WrapChange {
  bool done = false;
  OwnedObject oldOutline;
  PageObject* newOutline = nullptr;
};
WrapChange ChangeObjectWrap(PageObject* object, WrapCommand command, bool irregular,
                            const Standoffs* standoffs = nullptr);

// Whether text of the frame may have to flow around the object, where the two stand on one page.
bool mayGiveWay(const PageObject* frame, const PageObject* object);
bool CanLinkFrames(const PageObject* object, const PageObject* frame, int hitMode);

}  // namespace fv
