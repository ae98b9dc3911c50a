// Objects are deleted so that the stories they belong to stay whole.
#pragma once

#include "model/objects/objects.h"

namespace fv {

// The command on the selection, with its undo step. False when the user declined or nothing is selected.
bool DeleteSelection();
// The same without a question and an undo step.
void removeSelected();

// The same without the question whether a whole story is to go: its text is on the clipboard.
bool deleteSelected();

// With its attribute box, outline, members and links, without an undo step. Its text goes on in the next frame.
void deleteObject(PageObject* object);

}  // namespace fv
