// The Animated GIF Wizard brings a moving picture of those that came along onto a Web page.
#pragma once

namespace fv {

void registerAnimationWizard();

}  // namespace fv
