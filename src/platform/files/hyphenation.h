// Where a word may break at the end of a line, from the hyphenation dictionaries of this computer.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

// Bits are counted from the highest: bit j allows a break after letter j + 1.
using BreakPoints = std::uint64_t;
constexpr BreakPoints breakAfter(int letters) { return BreakPoints(1) << (64 - letters); }

// A break that changes the word's letters, as "Schiffahrt" becomes "Schiff-fahrt".
struct ChangedSpelling {
  std::string word;  // whole, without the hyphen
  BreakPoints points = 0;
  friend bool operator==(const ChangedSpelling&, const ChangedSpelling&) = default;
};

struct WordBreaks {
  BreakPoints points = 0;                // in the word as it stands
  std::vector<ChangedSpelling> changed;  // one for each break that needs it
  friend bool operator==(const WordBreaks&, const WordBreaks&) = default;
};

// Words are letters of the Windows Latin-1 page, at most 64; a longer one has no breaks.
class Hyphenator {
 public:
  static constexpr std::size_t MaxLetters = 64;

  virtual ~Hyphenator() = default;
  virtual WordBreaks breaks(std::string_view word) = 0;
  // The spelling before a change: a word that breaks as given at one of the points. Empty when there is none.
  virtual std::string originalSpelling(std::string_view changedWord, BreakPoints points) = 0;
};

// The dictionary of that language, else of the language without its country. Null when there is none.
std::unique_ptr<Hyphenator> openHyphenator(std::string_view language);
std::unique_ptr<Hyphenator> openHyphenationFile(const std::string& path);

}  // namespace fv
