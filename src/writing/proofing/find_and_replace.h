// Find & Replace, on the page and in the story editor.
#pragma once

namespace fv {

void registerFindAndReplace();

}  // namespace fv
