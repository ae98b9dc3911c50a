// Copies of objects: dragged off the selected one with Control, or pasted.
#pragma once

#include <map>
#include <vector>

#include "model/hyperlinks.h"
#include "model/objects.h"

namespace fv {

// Objects out of any page, as they were copied. Their numbers are their own: copies get new ones.
struct PasteBuffer {
  std::vector<OwnedObject> objects;  // in drawing order: a group stands behind its members
  std::vector<OwnedObject> outlines;
  std::map<std::uint16_t, HyperlinkRecord> hyperlinks;
  bool empty() const { return objects.empty(); }
};

// Of the object with its members, attribute boxes, outlines and hyperlinks.
PasteBuffer copyOf(const PageObject* object);

// The copies join the page shown, above everything else; the outermost one is given. Nothing is selected.
PageObject* insertCopies(const PasteBuffer& buffer);

// Centred in the view and selected, as one undo step.
PageObject* pasteCopies(const PasteBuffer& buffer);

// The copy of the selected object follows the pointer.
void BeginObjectCopy();

}  // namespace fv
