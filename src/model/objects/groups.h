// Groups: an object of the list whose members lie in the same list and carry its id. A multiple selection is a group
// that exists only while its members are selected.
#pragma once

#include <vector>

#include "model/objects/object_geometry.h"

namespace fv {

bool GetGroupMembers(const PageObject* group);  // a grouped group with members
bool isMultipleSelection(const PageObject* object);
std::vector<PageObject*> CollectGroupMembers(const PageObject* group, bool nested = false);

bool IsObjectInGroup(ObjectRef group, const PageObject* object);
PageObject* enclosingGroup(const PageObject* object);
PageObject* outermostGroup(const PageObject* object);  // none outside groups
PageObject* lastingGroup(const PageObject* object);    // the same, but for a multiple selection

bool GroupObjects(PageObject* group, bool on);
Rect RecalcGroupBounds(PageObject* group);
void fitGroupsAround(const PageObject& member);  // after it was moved or sized alone; turned groups stay

// The frame of a group, which a change moves alone; its members follow from where it was.
struct GroupPlace {
  Rect rect;
  int angle = 0;
};
GroupPlace placeOfGroup(const PageObject* group);  // of no group: an empty one
void MoveGroupMembers(PageObject* group, const GroupPlace& before);
bool GroupHasKindFlag(const PageObject* group);

// When a multiple selection ends.
void ApplyObjectOutline(PageObject* group, PageObject* member);

}  // namespace fv
