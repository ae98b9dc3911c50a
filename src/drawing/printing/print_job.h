// Print jobs: pages of the open publication, or whatever else is drawn page by page, on a printer or into a file.
#pragma once

#include <functional>
#include <string>

#include "drawing/object_drawers.h"

namespace fv {

// What printState() says. With a file's name no printer is asked: names that end in "ps" or "prn" get PostScript, all
// others PDF. False when it failed, which the user was told, or was cancelled.
bool PrintPublication(const std::string& file = {});

// With a file for each plate "out.prn" stands for "out.pr1", "out.pr2"; a name without an ending for "out.001". PDF
// files open by their ending: "out.pdf" stands for "out-1.pdf".
std::string nameOfPlateFile(std::string path, int number);

// Pages that are no publication; each is drawn around the middle of the sheet.
bool PrintPages(const std::string& title, int pages, const std::function<void(const DrawContext&, int page)>& draw);

}  // namespace fv
