// The widgets behind controls: makeControl chooses among them.
#pragma once

#include "platform/desktop/dialogs/qt_control.h"

namespace fv {

// With entries
QWidget* makeCombo(ControlState& control, QWidget* parent);
QWidget* makeList(ControlState& control, QWidget* parent);

// To look at; words and pictures may stand for another control
QWidget* makeWords(ControlState& control, QWidget* parent);
QWidget* makePicture(ControlState& control, QWidget* parent);
QWidget* makeArea(ControlState& control, QWidget* parent);
QWidget* makePanel(QWidget* parent);

}  // namespace fv
