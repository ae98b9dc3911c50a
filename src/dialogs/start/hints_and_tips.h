// Short texts that help on: one when something happens for the first time, and a tip for each day.
#pragma once

namespace fv {

void registerHintsAndTips();

}  // namespace fv
