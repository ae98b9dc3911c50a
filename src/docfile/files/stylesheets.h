// Text styles that go from one publication to another through a file.
#pragma once

#include <string>

#include "model/objects/object_chain.h"

namespace fv {

struct Publication;

bool SaveStylesheet(Publication& publication, const std::string& path);
// From a stylesheet or a publication. False when it cannot be read.
bool ImportStylesheet(const std::string& path, ObjectChain& styles);

}  // namespace fv
