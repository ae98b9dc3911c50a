// What a press or a key has begun on the page: it goes on with each step until it ends or is given up. One runs at a
// time.
#pragma once

#include <memory>

#include "model/tool_state.h"

namespace fv {

// In which directions something may go.
enum class FreeAxes { Both, Across, Down };

class Drag {
 public:
  virtual ~Drag() = default;
  virtual DragKind kind() const = 0;
  virtual bool holdsPointer() const { return true; }  // from its beginning, also outside of the view
  virtual void begin() {}                             // it has become the running one
  virtual void step(Point document) = 0;              // a move of the pointer, a key, scrolling at the edge
  // It runs no more, so that these two may begin another one. The last step was where the button came up.
  virtual void end() = 0;
  virtual void cancel() = 0;
};

void startDrag(std::shared_ptr<Drag> drag);
Drag* runningDrag();
DragKind runningDragKind();  // None between two
bool isSelectionDragged();   // moved, sized, turned, cropped or scrolled
bool isPlaceAwaited();       // by a text, picture or object, which outlives commands and a look into other programs
bool isNoteHanging();        // a new one, at the pointer: it stays where it is when something else comes

void stepDrag(Point document);
void endDrag();
void cancelDrag();

}  // namespace fv
