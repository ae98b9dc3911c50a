// The codes that lead from one set of attributes to another.
#pragma once

#include <array>
#include <compare>
#include <span>
#include <vector>

#include "text/stories/text_state.h"

namespace fv {

struct CodeArguments {
  std::array<StoryWord, 6> words{};
  int count = 0;
  operator std::span<const StoryWord>() const { return {words.data(), std::size_t(count)}; }
  friend auto operator<=>(const CodeArguments&, const CodeArguments&) = default;
};

// The codes that hold attributes, in the order in which they are written.
std::span<const StoryCode> attributeCodes();
// With which arguments a code stands for what these attributes hold. None for other codes.
CodeArguments attributeArguments(const TextAttributes& attributes, StoryCode code);

// Everything that differs, or all without old ones.
std::vector<StoryWord> attributeChanges(const TextAttributes* before, const TextAttributes& after);

// The codes of a tab table: its stops and its interval.
std::vector<StoryWord> tabCodes(const TabTable& tabs);

}  // namespace fv
