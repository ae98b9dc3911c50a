#include "text/stories/tagged_lines.h"

#include <algorithm>
#include <cstdlib>

#include "model/publication.h"
#include "model/standard_objects.h"
#include "shared/attribute_units.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/stories/story_codes.h"

namespace fv {

namespace {

constexpr std::string_view Separators = " \t,:=";

// Reads a line from the front; what was read is gone.
class LineReader {
 public:
  explicit LineReader(std::string_view line) : rest_(line) {}

  bool atEnd() {
    rest_.remove_prefix(std::min(rest_.find_first_not_of(Separators), rest_.size()));
    return rest_.empty();
  }
  bool takeMark() {
    const bool marked = rest_.starts_with('#');
    if (marked) rest_.remove_prefix(1);
    return marked;
  }
  template <class Belongs>
  std::string_view take(Belongs belongs, std::size_t most = std::string_view::npos) {
    std::size_t count = 0;
    while (count < std::min(most, rest_.size()) && belongs(std::uint8_t(rest_[count]))) ++count;
    const std::string_view taken = rest_.substr(0, count);
    rest_.remove_prefix(count);
    return taken;
  }

 private:
  std::string_view rest_;
};

bool isDigit(std::uint8_t character) { return characterClass(character) == CharacterClass::Digit; }
bool isNumberPart(std::uint8_t character) { return isDigit(character) || character == '.' || character == '-'; }
bool isSeparator(std::uint8_t character) { return Separators.find(char(character)) != std::string_view::npos; }

// -1 when there is none of that name.
std::int32_t styleNumber(const Publication& publication, std::string_view name) {
  if (name == LoadStringRes(StringId::NoStyle)) return -1;
  const PageObject* style = FindNamedStyle(publication.standardObjects, name);
  return style ? style->id.value : -1;
}

}  // namespace

TaggedLine ParseAttributeLine(const Publication& publication, std::string_view text) {
  constexpr std::size_t MostTokens = 80, CodeLetters = 5;
  TaggedLine line;
  std::size_t tokens = 0;
  const auto fails = [&line](TaggedLineStatus status) {
    line.status = status;
    return line;
  };
  for (LineReader reader(text); !reader.atEnd();) {
    const bool marked = reader.takeMark();
    const std::string_view code = reader.take([](std::uint8_t c) { return isLetter(c) || isDigit(c); }, CodeLetters);
    if (code.empty()) {
      if (marked && reader.atEnd()) break;
      return fails(TaggedLineStatus::MissingCode);
    }
    const int index = FindAttributeCode(code);
    if (index < 0) return fails(TaggedLineStatus::UnknownCode);
    const AttributeEntry entry = GetAttributeEntry(index);
    tokens += 2 + std::size_t(entry.valueCount);
    if (tokens > MostTokens) return fails(TaggedLineStatus::TooLong);

    TaggedAttribute attribute{entry.attribute, marked, {}};
    for (int i = 0; i < entry.valueCount && !reader.atEnd(); ++i) {
      const std::string_view number = reader.take(isNumberPart);
      if (number.empty()) {
        const std::string_view style = reader.take([](std::uint8_t c) { return !isSeparator(c); });
        attribute.values.push_back(styleNumber(publication, style));
        continue;
      }
      const std::string_view name = reader.take([](std::uint8_t c) { return isLetter(c) || c == '%'; }, CodeLetters);
      const std::optional<UnitType> unit = name.empty() ? entry.horizontal : unitByName(name);
      if (!unit) return fails(TaggedLineStatus::UnknownUnit);
      attribute.values.push_back(ParseUnitNumber(number, *unit));
    }
    line.attributes.push_back(std::move(attribute));
  }
  return line;
}

}  // namespace fv
