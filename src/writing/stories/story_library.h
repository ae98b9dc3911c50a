// The story editor is a library beside the program, loaded when it is first opened.
#pragma once

#include "storyeditor/story_editor.h"

namespace fv {

struct StoryLibrary {
  decltype(&CreateEdit) create = nullptr;
  decltype(&CloseEdit) close = nullptr;
  explicit operator bool() const { return create && close; }
};
StoryLibrary& storyLibrary();  // empty: it cannot be loaded

}  // namespace fv
