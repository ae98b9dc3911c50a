// The window that stands while a job is made, with the way to stop it.
#pragma once

#include <functional>
#include <string>

namespace fv {

void registerPrintProgress();

// What the job answers. The file is shown in the place of the printer's port.
bool runWithPrintProgress(const std::string& file, const std::function<bool()>& job);

}  // namespace fv
