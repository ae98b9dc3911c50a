// The first pages of the Startup Wizard: how to begin, a blank publication, one that was saved, and the tours.
#pragma once

namespace fv {

void registerStartUp();

}  // namespace fv
