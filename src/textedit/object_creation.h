// New lines, shapes and pictures are drawn with the mouse.
#pragma once

#include <span>

#include "model/objects.h"

namespace fv {

// The press is the first corner, the pointer then sizes the object; drag slots as for other drags. A line may keep to
// multiples of 45 degrees.
struct CreationOptions {
  bool slanted = false;  // in steps of 45 degrees
  bool hotSpot = false;  // without line and fill
};
bool startCreation(ObjectKindCode kind, CreationOptions options = {});

// A picture or embedded object waits for its place: a click puts it there in its own size, a drag gives the size.
// Nothing is in the list before.
void startPlacing(OwnedObject object);

void BeginObjectCreation(OwnedObject object);
void TrackObjectPlacement();
void EndObjectPlacement();
void CancelObjectPlacement();

}  // namespace fv
