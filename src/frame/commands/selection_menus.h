// Which commands can be chosen: plain facts about the publication and the selection, and the answer for each command.
#pragma once

#include "model/objects/objects.h"

namespace fv {

// What the selected object has that commands change.
struct SelectionFacts {
  ObjectKindCode kind = ObjectKindCode::None;  // None: nothing is selected
  bool locked = false;
  bool line = false;
  bool fill = false;
  bool text = false;
  bool picture = false;  // one that can be colored
  bool drawing = false;  // a picture made of shapes, or an embedded object
  bool bitmap = false;
  bool movable = false;
  bool grouped = false;  // a group that stays one
  bool frame = false;
  bool canFitText = false;
  bool hasStyle = false;  // follows a named one
  bool hotSpot = false;

  bool any() const { return kind != ObjectKindCode::None; }
  bool isGroup() const { return kind == ObjectKindCode::Group; }
};

struct MenuFacts {
  SelectionFacts selection;
  bool publication = false;  // one is open
  bool masterPage = false;   // is shown
  bool objects = false;      // there is something to select
  bool editingText = false;  // a caret stands in a text
  bool markedText = false;
  bool canUndo = false;
  bool canPaste = false;
  bool canPasteSpecial = false;
  bool canPasteFormat = false;
  bool guidesOrRulers = false;  // are shown
  bool facingPages = false;
  bool linkedObjects = false;
  bool addressList = false;
  bool clipartBrowser = false;
  bool embeddedVerbs = false;

  // What is marked in a text that is being edited, else the selected object.
  bool hasSelection() const { return editingText ? markedText : selection.any(); }
};

SelectionFacts selectionFacts();
MenuFacts menuFacts();

// Without a target anything that can be colored or restyled will do.
bool hasTarget(const MenuFacts& facts, ObjectKindCode target);

// The target is the kind of object that the command is to change, where one command stands in several menus.
bool isCommandEnabled(int command, ObjectKindCode target, const MenuFacts& facts);

}  // namespace fv
