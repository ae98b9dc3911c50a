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

// A value for a place in a text; whatever "%" it holds itself stays.
struct TextValue {
  template <std::integral T>
  TextValue(T number) : value(std::int64_t(number)) {}
  TextValue(double number) : value(number) {}
  TextValue(std::string_view text) : value(text) {}
  TextValue(const char* text) : value(std::string_view(text)) {}
  TextValue(const std::string& text) : value(std::string_view(text)) {}

  std::variant<std::int64_t, double, std::string_view> value;
};

// The text of that number with its places ("%s", "%d", "%5.5u", "%c", "%x", "%f") filled in their order. A place
// without a value, or with one that it can't show, stays empty.
std::string formatText(StringId id, std::initializer_list<TextValue> values);
std::string formatText(int id, std::initializer_list<TextValue> values);

// The same for a pattern that stands in the program itself.
std::string fillPattern(std::string_view pattern, std::initializer_list<TextValue> values);

// Without regard to case, of all letters of the code page.
bool sameText(std::string_view a, std::string_view b);
bool sortsBefore(std::string_view a, std::string_view b);

// "Name#Description" in two; without "#" the second part is empty.
std::string_view textBeforeHash(std::string_view text);
std::string_view textBehindHash(std::string_view text);

// A letter outside the code page becomes the nearest one, or else the substitute. What the user writes or brings from
// elsewhere goes through lettersForStory.
std::string latinOfUtf8(std::string_view text, char substitute = '?');
std::string utf8OfLatin(std::string_view text);
bool isUtf8(std::string_view text);  // else bytes of unknown origin are letters of the code page

}  // namespace fv
