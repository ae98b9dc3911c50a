#pragma once

namespace fv {

// The window from which fields of the user's list go into the text that is being edited.
void registerInsertAddressField();
void showInsertAddressField();
void refillInsertAddressField();  // after another list was opened

}  // namespace fv
