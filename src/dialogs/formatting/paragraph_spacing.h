// The sheet Spacing: alignment, distances between lines and paragraphs, words and hyphens, and where text may break.
#pragma once

namespace fv {

void registerParagraphSpacing();

}  // namespace fv
