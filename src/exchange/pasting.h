// What the clipboard offers, and what becomes of it on the page.
#pragma once

namespace fv {

struct FrameHooks;
enum class StringId : int;

// The best format that the clipboard offers. Text goes into the story that is being edited, else into the selected
// frame or onto the page.
bool PasteFromClipboard();
bool RunPasteSpecialDialog();  // in the form that the user chooses
// The look of a copied object is given to the selected ones.
bool PasteAttributes();

bool ShowClipboardError(StringId text);  // false, for the caller to pass on

void connectPasting(FrameHooks& hooks);

}  // namespace fv
