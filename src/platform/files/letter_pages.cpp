#include "platform/files/letter_pages.h"

#include <iconv.h>

#include <cerrno>
#include <string>
#include <utility>

#include "platform/files/code_page.h"

namespace fv {

static iconv_t openPage(int number) {
  static constexpr int WindowsLatin = 1252, Macintosh = 10000;
  if (number <= 0 || number == WindowsLatin) return iconv_t(-1);
  return iconv_open("UTF-32LE", number == Macintosh ? "MACINTOSH" : ("CP" + std::to_string(number)).c_str());
}

// None: the bytes are the start of a letter.
static std::optional<char32_t> letterOf(iconv_t page, std::array<char, 2> bytes, std::size_t count, char32_t unknown) {
  char32_t letter = 0;
  char *in = bytes.data(), *out = reinterpret_cast<char*>(&letter);
  std::size_t room = sizeof letter;
  iconv(page, nullptr, nullptr, nullptr, nullptr);
  if (iconv(page, &in, &count, &out, &room) != std::size_t(-1) && room == 0) return letter;
  return errno == EINVAL ? std::nullopt : std::optional(unknown);
}

LetterPage::LetterPage(int number) {
  const iconv_t page = openPage(number);
  const bool known = page != iconv_t(-1);
  if (known) pairs_.reset(page, [](void* opened) { iconv_close(opened); });
  for (int byte = 0; byte < 256; ++byte) {
    letters_[std::size_t(byte)] = byte < 0x80 ? char32_t(byte)
                                  : !known    ? characterOfCode(std::uint8_t(byte))
                                              : letterOf(page, {char(byte)}, 1, Unknown).value_or(FirstOfTwo);
  }
}

std::optional<char32_t> LetterPage::take(std::uint8_t byte) {
  if (first_ != 0) {
    const std::array<char, 2> pair{char(std::exchange(first_, 0)), char(byte)};
    return letterOf(pairs_.get(), pair, pair.size(), Unknown).value_or(Unknown);
  }
  if (letters_[byte] != FirstOfTwo) return letters_[byte];
  first_ = byte;
  return std::nullopt;
}

}  // namespace fv
