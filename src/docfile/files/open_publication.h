// Reading a publication from its file. The open one stays until the new one stands whole.
#pragma once

#include <string>

#include "docfile/files/file_probe.h"
#include "model/shown_page.h"
#include "model/types.h"

namespace fv {

struct Publication;
struct ShownPage;

struct OpenFlags {
  enum {
    InPlace = 2,  // a working file that a crash has left, which is taken over
  };
};
// It becomes the open publication and shows that page. None when it cannot be read; the open one is then as it was.
Publication* OpenPublication(ShownPage& shown, const std::string& path, PageNumber page, int flags,
                             OpenFailure* failure);

bool isTemplate(const Publication& publication);

}  // namespace fv
