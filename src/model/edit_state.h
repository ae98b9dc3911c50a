// What is selected, and the copy on which an edit is made.
#pragma once

#include "model/objects/object_lists.h"
#include "model/shown_page.h"
#include "model/tool_state.h"
#include "model/view_words.h"

namespace fv {

struct EditState {
  ObjectRef selected;
  ObjectRef copy;                // the working copy on which an edit is made; of several objects their group
  OwnedObject ownedCopy;         // the working copy, unless it stands in the page's list
  PageObject* member = nullptr;  // edited inside the selected group
  int selectionWrapState = 1;

  // No reference to the object is left.
  void forget(const PageObject* object);
};
EditState& editState();

bool GetSelectionKind();
ObjectRef GetCurrentObject();
// The member edited inside a selected group, else the current object.
ObjectRef GetActiveObject();

}  // namespace fv
