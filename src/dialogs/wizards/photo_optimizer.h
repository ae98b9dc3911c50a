// The Photo Optimizer Wizard finds the brightness and contrast with which a picture prints best.
#pragma once

namespace fv {

void registerPhotoOptimizer();

}  // namespace fv
