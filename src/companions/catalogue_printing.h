// The way of the catalogue to a printer, a file or the screen.
#pragma once

namespace fv::companions {

void printCatalogue();
void previewCatalogue();
void choosePrinter();

}  // namespace fv::companions
