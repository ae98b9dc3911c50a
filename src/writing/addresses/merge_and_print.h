#pragma once

namespace fv {

// The publication is printed once for each address.
void registerMergeAndPrint();
void mergeAndPrint();

}  // namespace fv
