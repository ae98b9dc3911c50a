#include "drawing/letters/glyph_cache.h"

#include <algorithm>
#include <cstdlib>

#include "platform/graphics/fonts/letter_shapes.h"
#include "shared/settings.h"

namespace fv {

void ResetGlyphCache() {
  constexpr long long BytesOfOneK = 1024, OwnBytes = 15200, MostK = 1 << 20;
  const long long kilobytes = std::clamp(std::atoll(ReadSetting("Options", "ScreenCache").c_str()), 0LL, MostK);
  letterMasks().reset(std::size_t(std::max(kilobytes * BytesOfOneK - OwnBytes, 0LL)));
}

}  // namespace fv
