#include "storyeditor/transfer_text.h"

#include <algorithm>
#include <charconv>

namespace fv::storyeditor {

namespace {

bool namesBlock(std::string_view body) { return body.size() > 1 && body[0] == 'b' && (body[1] < 'a' || body[1] > 'z'); }

// Reads letters and codes one after another and builds blocks of them.
class Reader {
 public:
  Reader(std::string_view text, std::shared_ptr<Looks> looks) : text_(text), looks_(looks), story_(looks) {}

  StoryText read() {
    while (at_ < text_.size()) {
      const char letter = text_[at_];
      if (letter == sign::CodeStart) {
        const std::size_t end = text_.find(sign::CodeEnd, at_);
        if (end == std::string_view::npos) break;
        code(text_.substr(at_ + 1, end - at_ - 1), text_.substr(at_, end + 1 - at_));
        at_ = end + 1;
      } else if (letter == sign::Short && at_ + 1 < text_.size()) {
        look_.hyphen = text_[at_ + 1] == '0' ? 0 : text_[at_ + 1];
        at_ += 2;
      } else {
        add(letter);
        ++at_;
      }
    }
    finish();
    if (story_.size() == 0) story_.append({-1, true, {}, 0, std::string(1, sign::ParagraphEnd), {{0, 0}}});
    return std::move(story_);
  }

  std::vector<std::string> gone;

 private:
  void code(std::string_view body, std::string_view whole) {
    if (body.size() == 1 && body[0] >= '0' && body[0] <= '9') {
      if (body[0] == '3') finish(), inGone_ = true;
      kind_ = body[0] - '0';
    } else if (namesBlock(body)) {
      finish();
      if (inGone_) return gone.push_back(std::string(whole));
      begin(whole);
    } else if (inGone_) {
      if (!gone.empty()) gone.back() += whole;
    } else if (body == "e") {
      if (inHead_) block_.head = looks_->headNumber(compacted(head_));
      inHead_ = false;
      look_ = {};
    } else if (inHead_) {
      head_ += whole;
    } else if (body[0] == 'h' && body.size() > 1 && body[1] >= '0' && body[1] <= '9') {
      inEntry_ = body != "h0" && body != "h0*";
      if (!inEntry_) addIndexMark();
    } else if (body[0] == 'd' && body.size() > 1 && body[1] >= '0' && body[1] <= '9') {
      look_.field = body == "d0" ? std::string() : std::string(body.substr(1));
    } else if (body.starts_with("ta")) {
      look_.codes += whole;
    } else if (const std::vector<Code> code = codesIn(whole); !code.empty() && !code[0].letters.empty()) {
      setCode(look_.codes, code[0].letters, code[0].value);
    }
  }

  void begin(std::string_view name) {
    block_ = {kind_ == 2 ? -1 : given_++, kind_ != 0, std::string(name), 0, {}, {}};
    look_ = {};
    head_.clear();
    open_ = inHead_ = true;
  }

  void add(char letter) {
    if (!open_) begin({}), inHead_ = false, block_.origin = -1, block_.changed = true;
    if (inEntry_) {
      entry_ += letter;
      return;
    }
    if (letter == sign::IndexMark || (letter == sign::Field && look_.field.empty())) return;
    const LookNumber look = looks_->number(look_);
    if (block_.runs.empty() || block_.runs.back().look != look)
      block_.runs.push_back({int(block_.letters.size()), look});
    block_.letters += letter;
  }

  void addIndexMark() {
    if (entry_.empty()) return;
    Look mark = look_;
    mark.indexEntry = std::exchange(entry_, {});
    block_.runs.push_back({int(block_.letters.size()), looks_->number(mark)});
    block_.letters += sign::IndexMark;
  }

  void finish() {
    if (!open_) return;
    if (inEntry_) inEntry_ = false, addIndexMark();
    if (!block_.letters.ends_with(sign::ParagraphEnd)) {
      look_.field.clear();
      add(sign::ParagraphEnd);
    }
    story_.append(std::move(block_));
    open_ = inHead_ = false;
  }

  std::string_view text_;
  std::shared_ptr<Looks> looks_;
  StoryText story_;
  std::size_t at_ = 0;
  Block block_;
  std::string head_;
  Look look_;
  std::string entry_;
  int kind_ = 0;
  int given_ = 0;
  bool open_ = false;
  bool inHead_ = false;
  bool inEntry_ = false;
  bool inGone_ = false;
};

// Codes that lead from one look to the next.
std::string changeOfCodes(std::string_view from, std::string_view to) {
  if (from == to) return {};
  const std::vector<Code> before = codesIn(from), now = codesIn(to);
  const bool allStay = std::ranges::all_of(before, [&](const Code& old) {
    return std::ranges::any_of(now, [&](const Code& code) {
      return old.letters == "ta" ? code.whole == old.whole : code.letters == old.letters;
    });
  });
  std::string text = allStay ? "" : codeText("e", {});
  for (const Code& code : now) {
    const bool known = std::ranges::any_of(before, [&](const Code& old) { return old.whole == code.whole; });
    if (!allStay || !known) text += code.whole;
  }
  return text;
}

}  // namespace

StoryText readStory(std::string_view text, std::shared_ptr<Looks> looks) {
  return Reader(text, std::move(looks)).read();
}

std::string headText(const Block& block, const Looks& looks) {
  return block.name + looks.head(block.head) + codeText("e", {});
}

std::string blockText(const Block& block, const Looks& looks) {
  std::string text = headText(block, looks);
  Look before;
  for (std::size_t i = 0; i < block.runs.size(); ++i) {
    const Look& look = looks[block.runs[i].look];
    const int start = block.runs[i].start;
    const int end = i + 1 < block.runs.size() ? block.runs[i + 1].start : int(block.letters.size());
    text += changeOfCodes(before.codes, look.codes);
    for (int at = start; at < end; ++at) {
      const char letter = block.letters[std::size_t(at)];
      if (letter == sign::IndexMark) {
        text += codeText("h", "1") + look.indexEntry + codeText("h", "0");
      } else if (letter == sign::Field) {
        text += codeText("d", look.field) + letter + codeText("d", "0");
      } else if (look.hyphen) {
        text += {sign::Short, look.hyphen, letter, sign::Short, '0'};
      } else {
        text += letter;
      }
    }
    before = look;
  }
  return text;
}

std::string stateText(const StoryText& story, const EditPlaces& places, const std::vector<std::string>& gone) {
  const Place start = std::min(places.caret, places.anchor), end = std::max(places.caret, places.anchor);
  const int numbers[12] = {0,
                           places.caret.block,
                           places.caret.at,
                           places.top,
                           start.block,
                           start.at,
                           end.block,
                           end.at,
                           start == end ? 0 : 2,
                           0,
                           story.size(),
                           story.size()};
  std::string text;
  for (const int number : numbers) text += (text.empty() ? "" : ",") + std::to_string(number);
  text += '\n';
  for (int i = 0; i < story.size(); ++i) {
    text += codeText({}, story[i].origin < 0 ? "2" : story[i].changed ? "1" : "0") + blockText(story[i], story.looks());
  }
  if (!gone.empty()) text += codeText({}, "3");
  for (const std::string& head : gone) text += head;
  return text;
}

SavedStory readState(std::string_view text, std::shared_ptr<Looks> looks) {
  int numbers[12] = {};
  const std::size_t line = std::min(text.find('\n'), text.size());
  const char *at = text.data(), *end = text.data() + line;
  for (int& number : numbers) {
    at = std::from_chars(at, end, number).ptr;
    if (at != end) ++at;
  }
  Reader reader(text.substr(std::min(line + 1, text.size())), std::move(looks));
  StoryText story = reader.read();
  const Place caret = story.clamped({numbers[1], numbers[2]});
  const Place first = story.clamped({numbers[4], numbers[5]}), last = story.clamped({numbers[6], numbers[7]});
  const Place anchor = numbers[8] == 0 ? caret : caret == first ? last : first;
  return {std::move(story), {caret, anchor, std::max(0, numbers[3])}, std::move(reader.gone)};
}

}  // namespace fv::storyeditor
