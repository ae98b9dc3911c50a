// The Headers and Footers Wizard: asks for each text and its place, and sets them on the master pages.
#pragma once

namespace fv {

void registerHeadersAndFooters();

}  // namespace fv
