#include "platform/desktop/default_button.h"

#include <QPushButton>

#include "platform/desktop/qt_control.h"
#include "platform/desktop/qt_control_style.h"

namespace fv {

void makeDefault(const Control& button) {
  const auto state = ControlState::of(button);
  auto* chosen = state ? qobject_cast<QPushButton*>(state->widget) : nullptr;
  if (!chosen || chosen->isDefault()) return;
  for (QPushButton* each : chosen->window()->findChildren<QPushButton*>()) {
    if (!each->isDefault() && each != chosen) continue;
    each->setDefault(each == chosen);
    setTextLook(*each, each == chosen ? TypeUse::DefaultButton : TypeUse::PushButton);
  }
}

}  // namespace fv
