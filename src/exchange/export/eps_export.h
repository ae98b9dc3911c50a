// Encapsulated PostScript for other programs to place.
#pragma once

#include <string>

#include "exchange/export/picture_rendering.h"

namespace fv {

// With a picture of it in front when the settings say so.
bool ExportEpsFile(const std::string& path, const ExportedObjects& objects, int previewDotsPerInch);

// What a PostScript printer got becomes a file to be placed: it says how large it is, and has the preview behind it. Of
// the lines that the options name each is changed once.
struct EpsRewriting {
  enum Option { Preview = 1, PageSetup = 2, DeviceTest = 4 };
  int options = Preview;
  int left = 0, bottom = 0, right = 0, top = 0;  // points
  Bytes preview = {};                            // a TIFF
};
bool RewriteEpsOutput(const std::string& printed, const std::string& path, const EpsRewriting& rewriting);

}  // namespace fv
