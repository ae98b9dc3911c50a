// Add Page: a page size with a name of the user's own, or other margins and columns for one that is there.
#pragma once

#include <string>

#include "platform/desktop/windows/window.h"
#include "shared/page_sizes.h"

namespace fv {

void registerAddPage();

// Begins with that size. The name under which it stands among the page sizes now; empty when the user gave up.
std::string addPageSize(const Window& owner, const PageSizeEntry& from);

}  // namespace fv
