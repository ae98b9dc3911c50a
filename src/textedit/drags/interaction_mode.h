// What follows when an object becomes the selected one, or its drag is over.
#pragma once

#include "model/objects/objects.h"

namespace fv {

void InstallObjectMode(PageObject* object);
void showSelectedText();  // its caret or its highlight, when it is a text that has one

}  // namespace fv
