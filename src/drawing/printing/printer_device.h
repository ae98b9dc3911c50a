// The printer that jobs go to, and the sheet that they get.
#pragma once

#include "drawing/print_state.h"
#include "platform/graphics/paper/page_document.h"

namespace fv {

// Asked once for each choice. Without a name when there is no such printer.
const Printer& heldPrinter();
void LoadDefaultPrinter();  // asks anew

// As the job's sheets are read; a booklet always takes them wide.
struct JobPaper {
  std::string name;  // for the print service
  PageFormat format;
  Size size;  // twips
};
JobPaper jobPaper();
Size publicationPageSize();  // twips
PointF pageForPaper();       // points; what the paper has to hold, 0 when any will do

enum class PaperFit { Fits = 1, WithoutMarks = -1, TooSmall = -2 };
PaperFit CheckPageFitsPaper();

}  // namespace fv
