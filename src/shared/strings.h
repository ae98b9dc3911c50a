// Texts by number, texts with values in them, and the letters of stories (code page 1252) against UTF-8, which every
// other text in memory has.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>

namespace fv {

enum class StringId : int;

// Empty when there is no such text.
std::string_view LoadStringRes(StringId id);
std::string_view LoadStringRes(int id);

// A value for a place in a text. Texts are never patterns: whatever "%" they hold stays.
class TextValue {
 public:
  template <std::integral T>
  TextValue(T value) : value_(std::int64_t(value)) {}
  TextValue(double value) : value_(value) {}
  TextValue(std::string_view value) : value_(value) {}
  TextValue(const char* value) : value_(std::string_view(value)) {}
  TextValue(const std::string& value) : value_(std::string_view(value)) {}

 private:
  friend class TextPattern;
  std::variant<std::int64_t, double, std::string_view> value_;
};

// The text of that number with its places ("%s", "%d", "%5.5u", "%c", "%x", "%f" ...) filled in their order. A value
// that is missing or of another kind than its place leaves the place empty and is reported.
std::string formatText(StringId id, std::initializer_list<TextValue> values);
std::string formatText(int id, std::initializer_list<TextValue> values);

// Without regard to case, of all letters of the code page.
bool sameText(std::string_view a, std::string_view b);

// "Name#Description" in two; without "#" the second part is empty.
std::string_view textBeforeHash(std::string_view text);
std::string_view textBehindHash(std::string_view text);

// A letter outside the code page becomes the substitute.
std::string latinOfUtf8(std::string_view text, char substitute = '?');
std::string utf8OfLatin(std::string_view text);
std::uint8_t CharToUpper(std::uint8_t character);

}  // namespace fv
