// What a widget is beyond its class. The control style reads it when it paints, also after a change of the theme.
#pragma once

#include <QIcon>
#include <QString>
#include <string>

#include "platform/desktop/look/theme.h"

class QWidget;

namespace fv {

// Size, weight and color of a label or of a button's text.
void setTextLook(QWidget& widget, TypeUse use, Role role = Role::Text);

// A field, list or up-down that stands in a bar: soft border, 30 high. A value field begins with its icon.
void setBarControl(QWidget& widget, const QString& icon = {});

// The border turns to the color of errors until the next key.
void setWrongInput(QWidget& widget, bool wrong = true);

// A drawing of icons.h for a button, in the colors of its state and as sharp as the screen.
QIcon themeIcon(std::string name);

// Tabs that look like a track with a raised name, as in bars, in place of the line below the current name.
void setTrackTabs(QWidget& tabBar);

}  // namespace fv
