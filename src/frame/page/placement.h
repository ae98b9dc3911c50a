// What waits for its place on the page, and the tool that is lent for it.
#pragma once

#include <functional>

#include "model/objects/outlines.h"
#include "model/tool_state.h"

namespace fv {

// The tool serves until it is taken back; then the one before returns. A second one that is lent meanwhile changes
// nothing of that.
void SetTemporaryTool(Tool tool);
// The tool that was waiting.
enum class PendingTool { Drop, Return };
std::optional<Tool> TakePendingTool(PendingTool then);

// A picture or embedded object that a click or a drag puts onto the page. The procedure may fill it then, or answer
// false: it goes again, with its undo step.
void placeWaitingObject(OwnedObject object, std::function<bool(PageObject&)> placed = {});

// How text runs around the selected object, as one undo step.
bool ApplyTextWrap(WrapCommand choice, bool irregular, const Standoffs* standoffs = nullptr);

}  // namespace fv
