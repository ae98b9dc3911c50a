#include "shared/strings.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "platform/files/code_page.h"
#include "platform/files/nearest_letters.h"
#include "shared/number_of.h"
#include "shared/resource_tables.h"

namespace fv {

std::string_view LoadStringRes(int id) {
  const TextRow* row = findTextRow(id);
  return row ? row->text : std::string_view();
}

std::string_view LoadStringRes(StringId id) { return LoadStringRes(numberOf(id)); }

namespace {

// "%-08.3ld" in its pieces.
struct Place {
  bool left = false;
  bool zeros = false;
  int width = 0;
  int precision = -1;
  char conversion = 0;
};

int readNumber(std::string_view& text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  text.remove_prefix(end - text.data());
  return number;
}

// Reads what follows a "%". Without a conversion nothing is taken.
Place readPlace(std::string_view& text) {
  std::string_view rest = text;
  Place place;
  for (; !rest.empty() && (rest.front() == '-' || rest.front() == '0'); rest.remove_prefix(1)) {
    (rest.front() == '-' ? place.left : place.zeros) = true;
  }
  place.width = readNumber(rest);
  if (rest.starts_with('.')) {
    rest.remove_prefix(1);
    place.precision = readNumber(rest);
  }
  while (rest.starts_with('l')) rest.remove_prefix(1);
  if (rest.empty() || std::string_view("sdiuxcf%").find(rest.front()) == std::string_view::npos) return {};
  place.conversion = rest.front();
  text = rest.substr(1);
  return place;
}

std::string digitsOf(std::int64_t value, const Place& place) {
  char digits[24];
  const bool isSigned = place.conversion == 'd' || place.conversion == 'i';
  // A negative number is a 32-bit one where a place has no sign.
  const std::uint64_t amount = isSigned || value >= 0 ? std::uint64_t(std::abs(value)) : std::uint32_t(value);
  const auto end = std::to_chars(digits, std::end(digits), amount, place.conversion == 'x' ? 16 : 10).ptr;
  std::string text(digits, end);
  const bool minus = isSigned && value < 0;
  std::size_t wanted = std::max(place.precision, 0);
  if (place.zeros && !place.left && place.precision < 0) wanted = std::max(place.width - int(minus), 0);
  if (text.size() < wanted) text.insert(0, wanted - text.size(), '0');
  return minus ? "-" + text : text;
}

std::string shown(const TextValue& value, const Place& place) {
  if (const auto* text = std::get_if<std::string_view>(&value.value)) {
    if (place.conversion != 's') return {};
    return std::string(text->substr(0, place.precision < 0 ? text->size() : place.precision));
  }
  const auto* whole = std::get_if<std::int64_t>(&value.value);
  if (place.conversion == 'f' || !whole) {
    const double number = whole ? double(*whole) : std::get<double>(value.value);
    if (place.conversion != 'f' && place.conversion != 's') return digitsOf(std::llround(number), place);
    char digits[400];
    const int decimals = std::min(place.precision < 0 ? 6 : place.precision, 60);
    const auto end = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, decimals).ptr;
    return {digits, end};
  }
  if (place.conversion == 'c') return utf8OfLatin(std::string(1, char(*whole)));
  return digitsOf(*whole, place.conversion == 's' ? Place{.conversion = 'd'} : place);
}

}  // namespace

std::string fillPattern(std::string_view pattern, std::initializer_list<TextValue> values) {
  std::string result;
  auto value = values.begin();
  while (!pattern.empty()) {
    const std::size_t plain = std::min(pattern.find('%'), pattern.size());
    result += pattern.substr(0, plain);
    pattern.remove_prefix(plain);
    if (pattern.empty()) break;
    pattern.remove_prefix(1);
    const Place place = readPlace(pattern);
    if (place.conversion == 0 || place.conversion == '%') {
      result += '%';
      continue;
    }
    std::string text = value != values.end() ? shown(*value++, place) : std::string();
    if (int(text.size()) < place.width) {
      text.insert(place.left ? text.size() : 0, place.width - text.size(), ' ');
    }
    result += text;
  }
  return result;
}

std::string formatText(int id, std::initializer_list<TextValue> values) {
  return fillPattern(LoadStringRes(id), values);
}

std::string formatText(StringId id, std::initializer_list<TextValue> values) {
  return fillPattern(LoadStringRes(id), values);
}

std::string_view textBeforeHash(std::string_view text) { return text.substr(0, text.find('#')); }

std::string_view textBehindHash(std::string_view text) {
  const std::size_t hash = text.find('#');
  return hash == std::string_view::npos ? std::string_view() : text.substr(hash + 1);
}

// A letter outside the page is only the same as itself.
static char32_t withoutCase(char32_t character) {
  const auto code = codeOfCharacter(character);
  return code ? upperCase(*code) : character + 256;
}

bool sameText(std::string_view a, std::string_view b) {
  return std::ranges::equal(charactersOfUtf8(a), charactersOfUtf8(b), {}, withoutCase, withoutCase);
}

bool sortsBefore(std::string_view a, std::string_view b) {
  return std::ranges::lexicographical_compare(charactersOfUtf8(a), charactersOfUtf8(b), {}, withoutCase, withoutCase);
}

std::string latinOfUtf8(std::string_view text, char substitute) {
  return nearestText(charactersOfUtf8(text), {&substitute, 1}).codes;
}

bool isUtf8(std::string_view text) { return utf8OfCharacters(charactersOfUtf8(text)) == text; }

std::string utf8OfLatin(std::string_view text) {
  std::u32string characters;
  for (const char code : text) characters += characterOfCode(std::uint8_t(code));
  return utf8OfCharacters(characters);
}

}  // namespace fv
