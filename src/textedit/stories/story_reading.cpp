#include "textedit/stories/story_reading.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <utility>

#include "shared/story_signs.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/doors.h"
#include "text/stories/attribute_changes.h"
#include "text/stories/story_codes.h"
#include "text/stories/text_attributes.h"
#include "textedit/stories/story_transfer.h"

namespace fv {

namespace {

using Words = std::vector<StoryWord>;

std::vector<long long> numbersIn(std::string_view text) {
  std::vector<long long> numbers;
  const char *at = text.data(), *end = at + text.size();
  for (long long number = 0; at < end;) {
    const auto [behind, error] = std::from_chars(at, end, number);
    if (error == std::errc()) numbers.push_back(number);
    at = std::max(behind, at + 1);
  }
  return numbers;
}

// A code with its arguments; none when there is no such code, or not with as many.
Words codeWords(std::string_view body) {
  std::size_t letters = 0;
  while (letters < body.size() && body[letters] >= 'a' && body[letters] <= 'z') ++letters;
  StoryCode code = codeOfLetters(body.substr(0, letters));
  std::vector<long long> values = numbersIn(body.substr(letters));
  if (body.starts_with("x ") && !values.empty()) {
    code = values[0] > 0 && values[0] < 256 ? StoryCode(values[0]) : StoryCode::Null;
    values.erase(values.begin());
  }
  if (code == StoryCode::Color && values.size() == 1) values = {values[0] >> 16, values[0] & 0xFFFF};
  const bool shapesText = code <= StoryCode::StoryEnd || code == StoryCode::Break || code == StoryCode::Field;
  if (shapesText || storyCodeInfo(code).arguments < 0 || values.size() > 8) return {};
  Words words{
      StoryWord(codeWord(int(code), int(values.size())) | (body.ends_with('*') ? int(WordMarks::CodeFromStyle) : 0))};
  for (const long long value : values) words.push_back(StoryWord(value));
  return words;
}

class Reader {
 public:
  std::optional<ReadBlock> read(std::string_view text) {
    block_.words = {StoryWords::StoryStart};
    block_.words.reserve(text.size());  // most are letters
    for (std::size_t at = 0; at < text.size(); ++at) {
      if (text[at] == sign::CodeStart) {
        const std::size_t end = text.find(sign::CodeEnd, at);
        if (end == std::string_view::npos || !code(text.substr(at + 1, end - at - 1))) return std::nullopt;
        at = end;
      } else if (inHead_) {
        return std::nullopt;
      } else if (text[at] == sign::Short) {
        if (++at == text.size()) return std::nullopt;
        mark_ = text[at] == '-' ? HyphenMark::Point : text[at] == 'D' ? HyphenMark::Never : HyphenMark::None;
      } else {
        letter(text[at]);
      }
    }
    if (inHead_) return std::nullopt;
    if (!hasParagraph_ || open_) endParagraph();
    add(waiting_);
    add({StoryWords::StoryEnd});
    return std::move(block_);
  }

 private:
  void add(const Words& words) { block_.words.insert(block_.words.end(), words.begin(), words.end()); }
  void add(std::initializer_list<StoryWord> words) { block_.words.insert(block_.words.end(), words); }
  void addBreak(BreakKind kind) { add({codeWord(int(StoryCode::Break), 1), StoryWord(kind)}); }

  // False without the record that names the block.
  bool code(std::string_view body) {
    if (body.starts_with("b\"")) return name(body);
    if (inHead_ && !named_) return false;
    if (body == "e") {
      if (inHead_) add({StoryWords::TextStart});
      if (!inHead_) old_ = inForce_, listsAgain_ = true;
      inHead_ = false;
    } else if (body.starts_with("d") && body.size() > 1 && body[1] <= '9') {
      field_ = numbersIn(body.substr(1));
    } else if (const Words words = codeWords(body); !words.empty()) {
      inHead_ ? setLeading(words) : set(words);
    }
    return true;
  }

  bool name(std::string_view body) {
    const std::size_t end = body.rfind('"');
    if (named_ || end < 2) return false;
    block_.style = utf8OfLatin(body.substr(2, end - 2));
    if (block_.style == LoadStringRes(StringId::NoStyle)) block_.style.clear();
    const std::vector<long long> place = numbersIn(body.substr(end + 1));
    if (place.size() > 1) block_.text = ObjectId{std::uint32_t(place[1])};
    return named_ = true;
  }

  void setLeading(const Words& words) {
    leading_[codeOf(words[0])] = words;
    add(words);
  }

  void set(const Words& words) {
    const StoryCode code = codeOf(words[0]);
    if (code == StoryCode::TabStop) {  // they only add up
      if (listsAgain_ && std::ranges::find(tabStops_, words) != tabStops_.end()) return;
      tabStops_.push_back(words);
    } else {
      const auto before = old_.find(code);
      const bool stays = before != old_.end() && before->second == words;
      if (before != old_.end()) old_.erase(before);
      if (stays) return;
      inForce_[code] = words;
    }
    if (open_) return add(words);
    waiting_.insert(waiting_.end(), words.begin(), words.end());
  }

  // What the last "e" put an end to is again as it is in the whole block.
  void endOldCodes() {
    for (const auto& [code, words] : old_) {
      inForce_.erase(code);
      if (const auto leading = leading_.find(code); leading != leading_.end()) {
        add(leading->second);
        continue;
      }
      const CodeArguments value = attributeArguments(defaultText().attributes, code);
      if (value.count == 0) continue;
      const bool fromStyle = code != StoryCode::Condition && code != StoryCode::Hyperlink;
      add({StoryWord(codeWord(int(code), value.count) | (fromStyle ? int(WordMarks::CodeFromStyle) : 0))});
      add(Words(value.words.begin(), value.words.begin() + value.count));
    }
    old_.clear();
    listsAgain_ = false;
  }

  void letter(char letter) {
    if (letter == sign::ParagraphEnd) return endParagraph();
    beginParagraph();
    endOldCodes();
    if (letter == sign::LineBreak) {
      addBreak(BreakKind::Line);
    } else if (letter >= sign::BreakRight && letter <= sign::BreakSpread) {
      addBreak(BreakKind(int(BreakKind::LineRight) + letter - sign::BreakRight));
    } else if (letter == sign::Field) {
      if (field_.size() > 2) add({codeWord(int(StoryCode::Field), 3), 0, StoryWord(field_[1]), StoryWord(field_[2])});
    } else if (std::uint8_t(letter) >= ' ' || letter == '\t') {
      const StoryWord word = textWord(std::uint8_t(letter));
      block_.words.push_back(isLetterWord(word) ? withHyphenMark(word, mark_) : word);
    }
  }

  void beginParagraph() {
    if (open_) return;
    addBreak(BreakKind::ParagraphStart);
    add(std::exchange(waiting_, {}));
    open_ = hasParagraph_ = true;
  }
  void endParagraph() {
    beginParagraph();
    endOldCodes();
    addBreak(BreakKind::ParagraphEnd);
    open_ = false;
  }

  ReadBlock block_;
  bool named_ = false;
  bool inHead_ = true;
  bool open_ = false;  // a paragraph
  bool hasParagraph_ = false;
  HyphenMark mark_ = HyphenMark::None;
  std::vector<long long> field_;
  std::map<StoryCode, Words> leading_;
  std::map<StoryCode, Words> inForce_;  // since the leading codes
  std::map<StoryCode, Words> old_;      // that end unless they are set again
  std::vector<Words> tabStops_;
  bool listsAgain_ = false;  // behind an "e" stands what goes on
  Words waiting_;            // codes behind a paragraph, for the next one
};

}  // namespace

std::optional<ReadBlock> readBlock(std::string_view text) { return Reader().read(text); }

std::vector<StoryWord> wordsOfCodes(std::string_view codes) {
  Words words;
  for (std::size_t at = codes.find(sign::CodeStart); at != std::string_view::npos;
       at = codes.find(sign::CodeStart, at + 1)) {
    const std::size_t end = codes.find(sign::CodeEnd, at);
    if (end == std::string_view::npos) break;
    const Words code = codeWords(codes.substr(at + 1, end - at - 1));
    words.insert(words.end(), code.begin(), code.end());
  }
  return words;
}

}  // namespace fv
