// Objects of the master pages, of the pasteboard and of the Portfolio belong to no page. They stand in the list of the
// page that the user works on, so that drawing and hit tests see one list, and are held here while pages change.
#pragma once

#include "model/objects/object_chain.h"

namespace fv {

struct Publication;

struct HeldObjects {
  explicit HeldObjects(Publication* publication)
      : masters(publication), pasteboard(publication), library(publication) {}

  ObjectChain masters;
  ObjectChain pasteboard;
  ObjectChain library;
  Rect besidePages;     // where those of the pasteboard stood; empty when they come from a file
  PageSlot attachedTo;  // the page that has them in its list, and stays in memory meanwhile
};
HeldObjects& heldObjects(Publication& publication);

}  // namespace fv
