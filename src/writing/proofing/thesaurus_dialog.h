// Words of the same meaning for the one at the caret, on the page and in the story editor.
#pragma once

namespace fv {

void registerThesaurus();

}  // namespace fv
