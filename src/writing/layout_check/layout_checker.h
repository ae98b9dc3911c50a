// Goes from one problem of the layout to the next. Its dialog leaves the pages to the user, so that he can mend what it
// shows.
#pragma once

namespace fv {

void registerLayoutChecker();

}  // namespace fv
