// Commands that show and hide the bars which the program knows by what they are for.
#pragma once

namespace fv {

void addBarCommands();

}  // namespace fv
