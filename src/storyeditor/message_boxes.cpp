#include "storyeditor/message_boxes.h"

#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::storyeditor {

BoxAnswer showMessage(StringId text, unsigned type, const Window& owner) {
  return ShowMessageBox(LoadStringRes(text), type, LoadStringRes(StringId::ScriboltName), owner);
}

}  // namespace fv::storyeditor
