// Encapsulated PostScript, as far as a program must know it that does not run it: where its text lies, how large it is,
// and the preview that may come along. Nothing that a file says of itself is trusted.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/files/bytes.h"

namespace fv {

struct EpsFile {
  std::uint64_t start = 0;  // of the PostScript, in the file
  std::uint64_t length = 0;
  std::uint64_t previewStart = 0;  // a metafile or a TIFF
  std::uint64_t previewLength = 0;
  bool header = false;  // in front of the PostScript, with places and lengths of all parts
  bool metafilePreview = false;
  struct Box {  // whole points from the lower left
    int left = 0, bottom = 0, right = 0, top = 0;
  } box;

  int width() const { return box.right - box.left; }
  int height() const { return box.top - box.bottom; }
};

// Whether a file that begins so is PostScript; it need not say for which version.
bool beginsPostScript(Bytes start);

// None for other files, and for those that don't say how large they are.
std::optional<EpsFile> readEpsFile(Bytes file);
std::optional<EpsFile> readEpsFile(const std::string& path);

}  // namespace fv
