#include "platform/desktop/dialogs/default_button.h"

#include <QPushButton>

#include "platform/desktop/dialogs/qt_control.h"
#include "platform/desktop/dialogs/qt_dialog_layout.h"
#include "platform/desktop/look/qt_control_style.h"

namespace fv {

void makeDefault(const Control& button) {
  const auto state = ControlState::of(button);
  auto* chosen = state ? qobject_cast<QPushButton*>(state->widget) : nullptr;
  if (!chosen || chosen->isDefault()) return;
  for (QPushButton* each : chosen->window()->findChildren<QPushButton*>()) {
    if (!each->property(StandsAsDefault).isValid()) each->setProperty(StandsAsDefault, each->isDefault());
    if (!each->isDefault()) continue;
    each->setDefault(false);
    setTextLook(*each, TypeUse::PushButton);
  }
  chosen->setDefault(true);
  setTextLook(*chosen, TypeUse::DefaultButton);
}

}  // namespace fv
