// Several objects are selected by keys: the keyboard goes from one to the next while the selection stays, and adds the
// one that it has reached or takes it out.
#pragma once

#include "model/objects/objects.h"

namespace fv {

PageObject* reachedObject();  // none unless one was reached since something else was selected
void reachNextObject(bool back);
bool toggleReachedObject();  // false when there is none
void leaveReachedObject();

}  // namespace fv
