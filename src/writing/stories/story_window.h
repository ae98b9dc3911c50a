// Edit Text: a story is written in a window of its own and comes back to its frames.
#pragma once

#include <functional>

#include "model/types.h"
#include "platform/desktop/windows/window.h"

namespace fv {

class StoryEditor;

void connectStoryEditor();

// ---- For checks and searches

StoryEditor* openEditor();  // none while the window is closed
Window editorWindow();

// Opens the text at hand, does the work in the window and closes it. What all of it changes is one undo step.
void workInEditor(const std::function<void()>& work);
// The open story goes back to its frames, and the one of this text takes its place. False when the text is gone, or the
// open story has no place yet.
bool editInstead(ObjectId text);

}  // namespace fv
