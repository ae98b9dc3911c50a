// What the clipboard offers, and what becomes of it on the page.
#pragma once

#include <optional>

#include "platform/graphics/types.h"

namespace fv {

class DataObject;
struct FrameHooks;
enum class StringId : int;

// The best format that the clipboard offers. Text goes into the story that is being edited, else into the selected
// frame or onto the page.
bool PasteFromClipboard();
bool RunPasteSpecialDialog();  // in the form that the user chooses
// The look of a copied object is given to the selected ones.
bool PasteAttributes();

// The form in which the page takes dragged data, as a number; -1 when there is none.
int chooseWhatToPaste(const DataObject& data);
bool isCopiedFile(int form);
Size sizeOfPasted(const DataObject& data, int form);  // twips; 0, 0 when that is not known
// It waits for its place, unless there is a corner.
bool PasteClipboardFormat(const DataObject& data, int form, std::optional<Point> corner = {});

bool ShowClipboardError(StringId text);  // false, for the caller to pass on

void connectPasting(FrameHooks& hooks);

}  // namespace fv
