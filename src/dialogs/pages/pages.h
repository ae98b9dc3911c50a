// Pages: adds blank pages or copies of one, removes some, or goes to one.
#pragma once

namespace fv {

void registerPagesDialog();

}  // namespace fv
