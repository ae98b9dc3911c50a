// Brackets and quotes, which come in pairs. Letters are those of stories.
#pragma once

#include <string_view>
#include <vector>

namespace fv {

struct LoneSign {
  int place = 0;
  char partner = 0;  // the sign that is missing; 0: the one that opens
};
// Without a quote that begins or ends the text, which may be part of a longer quotation.
std::vector<LoneSign> loneSigns(std::string_view text);

}  // namespace fv
