// Text files without any look, from whatever system.
#pragma once

#include <cstdint>
#include <vector>

#include "exchange/texts/copied_text.h"
#include "exchange/texts/imported_text.h"
#include "platform/files/bytes.h"

namespace fv {

// Letters of two bytes, UTF-8 or the Windows page. Within a paragraph the text looks as the edited one, and keeps the
// spaces and lines at its ends. A reader without next: it is no text, or there is none in it.
ParagraphReader readPlainText(Bytes file, CopiedInto place = CopiedInto::NewText);

}  // namespace fv
