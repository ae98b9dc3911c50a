#include "docfile/streams/held_objects.h"

#include "model/publication.h"

namespace fv {

HeldObjects& heldObjects(Publication& publication) { return publication.parts.part<HeldObjects>(&publication); }

}  // namespace fv
