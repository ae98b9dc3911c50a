// Cut, Copy and Paste on the page. Objects go in the program's own formats, so that another running copy rebuilds them
// whole; other programs get their text and a picture of them.
#pragma once

namespace fv {

struct FrameHooks;

// The selection. False when it could not be copied; the user knows why.
bool CopyToClipboard();
bool CutToClipboard();

// The best format that the clipboard offers. Text goes into the story that is being edited, else into the selected
// frame or onto the page.
bool PasteFromClipboard();
// The look of a copied object is given to the selected ones.
bool PasteAttributes();

// Menus ask when they open; bars are told after each change of the clipboard.
void UpdatePasteCommands();

void connectClipboard(FrameHooks& hooks);

}  // namespace fv
