// Edit Text: a story is written in the story editor and comes back to its frames.
#pragma once

#include "model/types.h"
#include "writing/stories/story_window.h"

namespace fv {

struct PageObject;

void connectStoryEditor();

// ---- For checks and searches

// Of the open window; on the page, what Edit Text would open. None: no text is chosen, or it has no place yet.
PageObject* textAtHand();

// Opens that text, by default the one at hand, and does the work in the window. What all of it changes is one undo
// step.
void workInEditor(ObjectId text, const EditorWork& work);
// The open story goes back to its frames, and the one of this text takes its place. False when the text is gone, or the
// open story has no place yet.
bool editInstead(ObjectId text);

}  // namespace fv
