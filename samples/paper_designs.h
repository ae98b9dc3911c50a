// Pre-printed papers for the Paper Designs Wizard, for Letter and A4.
#pragma once

#include <string>

namespace fv::samples {

bool makePaperDesigns(const std::string&, const std::string& folder);

}  // namespace fv::samples
