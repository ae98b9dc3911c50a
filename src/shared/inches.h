// How many units of documents, and of pictures that are measured in hundredths of a millimetre, an inch has.
#pragma once

namespace fv {

inline constexpr int TwipsPerInch = 1440;
inline constexpr int HundredthsPerInch = 2540;

}  // namespace fv
