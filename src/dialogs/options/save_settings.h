#pragma once

namespace fv {

void registerSaveSettings();

}  // namespace fv
