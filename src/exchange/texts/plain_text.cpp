#include "exchange/texts/plain_text.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>

#include "exchange/texts/command_blocks.h"
#include "model/doors.h"
#include "model/standard_objects.h"
#include "platform/files/code_page.h"
#include "shared/story_letters.h"
#include "text/doors.h"
#include "text/lines/column_heights.h"
#include "text/stories/smart_quotes.h"
#include "text/stories/story_codes.h"
#include "text/stories/text_attributes.h"
#include "textedit/caret/caret_editing.h"

namespace fv {

// ---- Letters

static std::u32string wideLetters(Bytes content, bool highFirst) {
  std::u32string letters;
  for (std::size_t i = 2; i + 1 < content.size(); i += 2) {
    const char32_t unit = highFirst ? content[i] << 8 | content[i + 1] : content[i + 1] << 8 | content[i];
    const bool isSecondHalf =
        unit >= 0xDC00 && unit < 0xE000 && !letters.empty() && letters.back() >= 0xD800 && letters.back() < 0xDC00;
    if (isSecondHalf) {
      letters.back() = 0x10000 + ((letters.back() - 0xD800) << 10) + (unit - 0xDC00);
    } else {
      letters.push_back(unit);
    }
  }
  return letters;
}

static std::u32string lettersOf(Bytes content) {
  constexpr char32_t Unreadable = 0xFFFD, ByteOrderMark = 0xFEFF;
  if (content.size() >= 2 && content[0] + content[1] == 0xFE + 0xFF) return wideLetters(content, content[0] == 0xFE);
  std::u32string letters = charactersOfUtf8(asText(content));
  if (letters.starts_with(ByteOrderMark)) letters.erase(0, 1);
  // A file that was cut, or holds a few damaged bytes, is no reason to misread all its other letters.
  const auto unreadable = std::ranges::count(letters, Unreadable);
  const auto foreign = std::ranges::count_if(letters, [](char32_t letter) { return letter >= 0x80; }) - unreadable;
  if (unreadable <= foreign) return letters;
  letters.clear();
  for (const std::uint8_t code : content) letters.push_back(characterOfCode(code));
  return letters;
}

static void dropControls(std::u32string& letters) {
  std::erase_if(letters, [](char32_t letter) {
    return (letter < U' ' || letter == 0x7F) && letter != U'\n' && letter != U'\t' &&
           letter != char32_t(CommandBlock::Open) && letter != char32_t(CommandBlock::Close);
  });
}

// ---- Paragraphs

namespace {

class PlainReader {
 public:
  PlainReader(std::string letters, const TextAttributes& look) : letters_(std::move(letters)) {
    plain_.look = look;
    plain_.tabs = defaultText().tabs;
    if (PageObject* prototype = FindObjectOfType(ObjectKindCode::Text)) plain_.spaceAbove = blockSpaceAbove(prototype);
  }

  std::optional<ImportedParagraph> next() {
    if (place_ > letters_.size()) return std::nullopt;
    const std::size_t end = std::min(letters_.find('\n', place_), letters_.size());
    ImportedParagraph paragraph = plain_;
    paragraph.text.reserve(end - place_);
    const std::string_view line = std::string_view(letters_).substr(place_, end - place_);
    HyphenMark mark = HyphenMark::None;
    for (std::size_t i = 0; i < line.size(); ++i) {
      if (line[i] == CommandBlock::Open) {
        i += command(line.substr(i + 1), paragraph);
      } else if (std::uint8_t(line[i]) == SoftHyphen) {
        mark = HyphenMark::Point;
      } else if (line[i] != CommandBlock::Close) {
        const StoryWord word = textWord(std::uint8_t(line[i]));
        paragraph.text.push_back(isLetterWord(word) ? withHyphenMark(word, mark) : word);
        mark = HyphenMark::None;
      }
    }
    place_ = end + 1;
    return paragraph;
  }
  int percent() const {
    return int(std::min(place_, letters_.size()) * 100 / std::max<std::size_t>(letters_.size(), 1));
  }

 private:
  // How many letters it takes; none when they are only text.
  static std::size_t command(std::string_view line, ImportedParagraph& paragraph) {
    const std::size_t end = line.substr(0, CommandBlock::Longest + 1).find(CommandBlock::Close);
    if (end == std::string_view::npos) return 0;
    const std::optional<CommandBlock> block = readCommandBlock(line.substr(0, end));
    if (!block) return 0;
    paragraph.text.insert(paragraph.text.end(), block->codes.begin(), block->codes.end());
    if (block->style) paragraph.style = *block->style;
    return end + 1;
  }

  std::string letters_;  // of stories
  std::size_t place_ = 0;
  ImportedParagraph plain_;
};

}  // namespace

ParagraphReader readPlainText(Bytes file, CopiedInto place) {
  std::u32string characters = lettersOf(file);
  if (characters.find(U'\0') != std::u32string::npos) return {};
  unifyLineEnds(characters);
  dropControls(characters);
  if (place == CopiedInto::NewText) {
    characters.erase(0, characters.find_first_not_of(U" \t\n"));
    while (characters.ends_with(U'\n')) characters.pop_back();
  }
  std::string letters = SmartQuoteString(lettersForStory(characters));
  if (letters.empty()) return {};
  const TextAttributes look = place == CopiedInto::NewText ? defaultText().attributes : shownAttributes(editedText());
  const auto reader = std::make_shared<PlainReader>(std::move(letters), look);
  return {[reader] { return reader->next(); }, [reader] { return reader->percent(); }};
}

}  // namespace fv
