// All stories of the publication, one after the other in the story editor.
#pragma once

namespace fv {

bool beginStoryWalk();  // the first story is at hand then; false: the publication has none
bool editNextStory();   // false: all were visited

}  // namespace fv
