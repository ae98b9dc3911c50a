// The Animated Marquee Wizard makes texts that run across a Web page, or changes those of the selected marquee.
#pragma once

namespace fv {

void registerMarqueeWizard();

}  // namespace fv
