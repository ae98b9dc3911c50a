// Several objects are selected by keys: the keyboard goes from one to the next while the selection stays, and adds the
// one that it has reached or takes it out.
#pragma once

#include <vector>

#include "model/objects/objects.h"

namespace fv {

std::vector<PageObject*> reachableObjects();  // of both facing pages; those selected together count one by one
PageObject* reachedObject();  // none unless one was reached since something else was selected or changed
void reachNextObject(bool back);
void toggleReachable(ObjectId id);
bool toggleReachedObject();  // false when there is none
void leaveReachedObject();

}  // namespace fv
