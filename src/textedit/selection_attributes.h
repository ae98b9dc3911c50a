// Attributes of what is selected, for dialogs, bars and commands.
#pragma once

#include "model/attributes.h"

namespace fv {

// Whose attributes are read and changed in place of the selection.
struct AttributeTargets {
  PageObject* applyObject = nullptr;    // by one application
  PageObject* lineEdit = nullptr;       // the line above or below a text that a dialog edits
  PageObject* styleEdit = nullptr;      // the style being edited
  PageObject* replacedStyle = nullptr;  // its old version, while the objects that follow it are changed
  bool forceMembers = false;            // those that no longer follow it, too
};
AttributeTargets& attributeTargets();

// The object that stands for the selection: of a group its last member, when all that have the attribute agree.
PageObject* GetSelectionAttributes(AttributeId id);
std::optional<AttributeValue> selectionAttribute(AttributeId id);

// What the object gets when a command gives it a value: some toggle, some leave fields as they are. None: no change.
std::optional<AttributeValue> mergedValue(AttributeId id, const PageObject* object, const AttributeValue& value);

// Between BeginSelectionChange and EndSelectionChange. Whether a value was written.
bool ApplySelectionAttribute(AttributeId id, const AttributeValue& value);

}  // namespace fv
