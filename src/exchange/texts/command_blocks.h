// Attributes that plain text names between two control characters, as "p 12pt" for the size.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "model/stories/story_words.h"

namespace fv {

struct CommandBlock {
  static constexpr char Open = 29, Close = 30;
  static constexpr std::size_t Longest = 80;

  std::vector<StoryWord> codes;
  std::optional<std::string> style;  // its name; empty: none
};
// What stands between the two; none when it is no such line. Fields and links of foreign text are left out.
std::optional<CommandBlock> readCommandBlock(std::string_view line);

}  // namespace fv
