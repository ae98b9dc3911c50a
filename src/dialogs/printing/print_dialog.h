// The Print dialog: printer, pages, copies.
#pragma once

namespace fv {

void registerPrintDialog();

}  // namespace fv
