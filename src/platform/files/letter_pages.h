// Pages of letters in which older programs and other countries write their texts.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>

namespace fv {

// 437, 850, 874, 932 to 950, 1250 to 1258, 1361, 10000. Any other number counts as the Windows Latin page.
class LetterPage {
 public:
  explicit LetterPage(int number);
  // None: the letter has a second byte. What the page does not have becomes U+FFFD.
  std::optional<char32_t> take(std::uint8_t byte);

 private:
  static constexpr char32_t Unknown = 0xFFFD, FirstOfTwo = 0xFFFFFFFF;

  std::array<char32_t, 256> letters_{};
  std::shared_ptr<void> pairs_;  // reads letters of two bytes
  std::uint8_t first_ = 0;
};

}  // namespace fv
