// Cut and Copy on the page. Objects go in the program's own formats, so that another running copy rebuilds them whole;
// other programs get their text and a picture of them.
#pragma once

namespace fv {

struct FrameHooks;

// The selection. False when it could not be copied; the user knows why.
bool CopyToClipboard();
bool CutToClipboard();

// Menus ask when they open; bars are told after each change of the clipboard.
void UpdatePasteCommands();

void connectClipboard(FrameHooks& hooks);

}  // namespace fv
