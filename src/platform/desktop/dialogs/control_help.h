// Help on single controls, beside that on a right click.
#pragma once

namespace fv {

// The next click in a dialog tells what lies there is for, and presses nothing.
void explainNextClick();

}  // namespace fv
