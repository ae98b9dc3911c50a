// The window in which a story is written. The rest of the program waits meanwhile.
#pragma once

#include <functional>
#include <optional>

#include "platform/desktop/windows/window.h"

namespace fv {

class StoryEditor;
struct OpenStory;
struct SavedStory;
struct StoryToEdit;
struct WrittenStory;

StoryEditor* openEditor();  // none while the window is closed
Window editorWindow();

// What is done in the window once it is open. Then it closes, or the user goes on in it.
enum class AfterWork { Closes, StaysOpen };
using EditorWork = std::function<AfterWork()>;

// ---- For those who open it

// Until the user is done with it; none when the story stays as it is.
std::optional<WrittenStory> writeStory(StoryToEdit toEdit, OpenStory& open, const EditorWork& work);
OpenStory& openStory();      // what is in it now
SavedStory storyInEditor();  // the same, as it survives a crash
void showStoryTitle();
void layOutEditor();  // after its bars changed

void endWriting();     // what was written is taken over
void cancelWriting();  // unless the user wants to keep it

}  // namespace fv
