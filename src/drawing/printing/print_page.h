// One sheet of a print job: its pages, and the marks around them.
#pragma once

#include <functional>
#include <string>

#include "drawing/printing/plates.h"
#include "drawing/printing/print_sheets.h"
#include "drawing/view/view_mapping.h"
#include "platform/graphics/paper/page_document.h"

namespace fv {

struct PrintedSheet {
  const PrintSheet* sheet = nullptr;
  Plate plate;
  int number = 0, count = 0;  // of the sheet's plates
};

// On which sheet of the document a page stands, counted from 1; 0 when it is not printed.
using SheetOfPage = std::function<int(PageNumber page)>;

// False when the job ends here, cancelled or failed. The text tells what file is printed, and when.
bool printSheet(PageDocument& document, const PrintedSheet& printed, const std::string& information,
                const SheetOfPage& sheetOf);

// The middle of the paper is that of what is drawn.
ViewMapping mappingOfSheet(const DeviceFacts& facts, int scale);

}  // namespace fv
