// How the programs of this system reach the Internet: one choice for all of them.
#pragma once

namespace fv::companions {

void askInternetPreferences();

}  // namespace fv::companions
