#include "writing/proofing/dialog_place.h"

#include <algorithm>

#include "platform/desktop/windows/event_loop.h"
#include "storyeditor/story_editor.h"
#include "writing/stories/story_window.h"

namespace fv {

// A dialog has its size once it is shown.
void placeBelowText(const Dialog& dialog) {
  post([dialog] {
    StoryEditor* const editor = openEditor();
    if (!editor || !dialog) return;
    constexpr int Distance = 20, TitleBar = 40;
    const Rect text = editorWindow().place(), now = dialog.window().place();
    const int left = (text.left + text.right - now.width()) / 2;
    const int top = std::max(text.top, text.bottom - Distance - now.height());
    dialog.window().setPlace({left, top, left + now.width(), top + now.height()});
    editor->setCovered(text.bottom - top + TitleBar);
  });
}

void uncoverText() {
  if (openEditor()) openEditor()->setCovered(0);
}

}  // namespace fv
