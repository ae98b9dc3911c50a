// What the help says of single controls. Beside the page of a topic stands a list of them, made with it.
#pragma once

#include <string>
#include <vector>

#include "platform/desktop/dialogs/dialog.h"

namespace fv {

// Of the first of these words that the topic names, else what the topic itself is about. Words may be written as on
// labels, with "&" and a colon.
ControlHelp helpOnControl(int topic, const std::vector<std::string>& words);

}  // namespace fv
