// Edit Text: a story is written in a window of its own and comes back to its frames.
#pragma once

#include <functional>

#include "model/types.h"
#include "platform/desktop/windows/window.h"

namespace fv {

class StoryEditor;
struct PageObject;

void connectStoryEditor();

// ---- For checks and searches

StoryEditor* openEditor();  // none while the window is closed
Window editorWindow();

// Of the open window; on the page, what Edit Text would open. None: no text is chosen, or it has no place yet.
PageObject* textAtHand();

enum class AfterWork { Closes, StaysOpen };  // the user goes on in the window
using EditorWork = std::function<AfterWork()>;
// Opens that text, by default the one at hand, and does the work in the window. What all of it changes is one undo
// step.
void workInEditor(ObjectId text, const EditorWork& work);
// The open story goes back to its frames, and the one of this text takes its place. False when the text is gone, or the
// open story has no place yet.
bool editInstead(ObjectId text);

}  // namespace fv
