// Lines Above and Below: ruled lines that go with the selected text.
#pragma once

namespace fv {

void registerParagraphLines();

}  // namespace fv
