#include "shared/message_boxes.h"

#include <utility>

#include "shared/busy_cursor.h"
#include "shared/event_waits.h"
#include "shared/program_state.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

struct NextBox {
  MessageBox box;  // only its button texts
};

std::string programTitle() {
  std::string title(LoadStringRes(StringId::ProgramTitle));
  title.resize(title.find_last_not_of(' ') + 1);
  return title;
}

}  // namespace

BoxAnswer ShowMessageBox(std::string_view text, unsigned type, std::string_view caption, const Window& owner) {
  MessageBox box = std::exchange(session().part<NextBox>().box, {});
  box.text = text;
  box.type = type;
  box.caption = caption.empty() ? programTitle() : std::string(caption);

  const bool modalBefore = std::exchange(programState().modalFrameMode, true);
  BoxAnswer answer;
  {
    const PointerForUser pointer;
    answer = showMessageBox(owner, box);
    FlushViewMouseMessages();
  }
  programState().modalFrameMode = modalBefore;
  return answer;
}

BoxAnswer ShowMessageId(StringId text, unsigned type, StringId second, const Window& owner) {
  std::string message(LoadStringRes(text));
  if (second != StringId{}) message.append("\n\n").append(LoadStringRes(second));
  return ShowMessageBox(message, type, {}, owner);
}

void SetMessageButtonText(BoxAnswer button, StringId text) {
  session().part<NextBox>().box.textOf(button) = LoadStringRes(text);
}

}  // namespace fv
