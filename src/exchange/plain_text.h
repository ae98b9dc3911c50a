// Text files without any look, from whatever system.
#pragma once

#include <cstdint>
#include <vector>

#include "exchange/copied_text.h"
#include "exchange/imported_text.h"
#include "platform/files/bytes.h"

namespace fv {

// Letters of two bytes, UTF-8 or the Windows page. Where a line is no paragraph, single line ends only divide lines and
// empty lines paragraphs. Within a paragraph the text looks as the edited one, and keeps the spaces and lines at its
// ends. A reader without next: it is no text, or there is none in it.
ParagraphReader readPlainText(Bytes file, bool lineIsParagraph, CopiedInto place = CopiedInto::NewText);

}  // namespace fv
