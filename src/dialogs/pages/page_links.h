#pragma once

namespace fv {

void registerPageLinks();

}  // namespace fv
