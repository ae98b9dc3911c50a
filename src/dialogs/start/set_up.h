// Setup, the part of the Startup Wizard that asks for language, units, page and looks of new publications.
#pragma once

namespace fv {

void registerSetUp();

}  // namespace fv
