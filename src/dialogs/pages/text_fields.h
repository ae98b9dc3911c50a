// Date and Time, Document Information: what they insert at the caret keeps itself up to date.
#pragma once

namespace fv {

void registerTextFieldDialogs();

}  // namespace fv
