#include "bars/guide/guide_markup.h"

#include <algorithm>
#include <charconv>

namespace fv {

namespace {

class GuideSetter {
 public:
  GuideSetter(const Rect& area, int firstLine, const GuideMeasures& measures)
      : area_(area), firstLine_(firstLine), measures_(measures), lineHeight_(measures.sizeOf("Ay", {}).height) {}

  void word(std::string_view letters);
  void code(std::string_view text, std::size_t& at);
  GuideLayout finish();

 private:
  void breakLine(int count);
  void place(GuidePiece piece, Size size);
  void linkCode(GuideLink kind, int target);

  const Rect area_;
  const int firstLine_;
  const GuideMeasures& measures_;
  const int lineHeight_;

  GuideLayout layout_;
  int x_ = 0;
  int y_ = 0;              // of the present line, counted from the first one on show
  int height_ = 0;         // of the present line
  std::size_t begin_ = 0;  // of its pieces
  int number_ = 0;         // of the last code that had one
  GuideLook look_;
  GuideLink link_ = GuideLink::None;
  int target_ = 0;
};

// The pieces of a line stand on one middle line. What has no room below is left out.
void GuideSetter::breakLine(int count) {
  for (; count > 0; --count) {
    const int height = std::max(height_, lineHeight_);
    std::vector<GuidePiece>& pieces = layout_.pieces;
    const bool shown = layout_.lines >= firstLine_, hasRoom = area_.top + y_ + height <= area_.bottom;
    if (!shown || !hasRoom) {
      layout_.moreBelow |= shown && pieces.size() > begin_;
      pieces.resize(begin_);
    }
    for (std::size_t i = begin_; i < pieces.size(); ++i) {
      Rect& place = pieces[i].place;
      const int top = area_.top + y_ + (height - place.height()) / 2;
      place = {place.left, top, place.right, top + place.height()};
    }
    if (shown) y_ += height;
    layout_.height += height;
    ++layout_.lines;
    begin_ = pieces.size();
    x_ = height_ = 0;
  }
}

void GuideSetter::place(GuidePiece piece, Size size) {
  if (x_ > 0 && x_ + size.width > area_.width()) {
    breakLine(1);
    if (piece.word.starts_with(' ')) {
      piece.word.erase(0, 1);
      size = measures_.sizeOf(piece.word, look_);
    }
  }
  piece.place = Rect{area_.left + x_, 0, area_.left + x_ + size.width, size.height};
  piece.look = look_;
  piece.link = link_;
  piece.target = target_;
  x_ += size.width;
  height_ = std::max(height_, size.height);
  layout_.pieces.push_back(std::move(piece));
}

void GuideSetter::word(std::string_view letters) {
  if (!letters.empty()) place({.word = std::string(letters)}, measures_.sizeOf(letters, look_));
}

// Any code of a link ends the one that is open.
void GuideSetter::linkCode(GuideLink kind, int target) {
  link_ = link_ == GuideLink::None ? kind : GuideLink::None;
  target_ = target;
}

// Behind the slash. A code without a number has that of the code before it.
void GuideSetter::code(std::string_view text, std::size_t& at) {
  if (at >= text.size()) return;
  const char letter = text[at++];
  const auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), number_);
  at = std::size_t(end - text.data());
  static constexpr int MostBreaks = 100;
  switch (letter) {
    case 'n':
      breakLine(std::clamp(number_, 0, MostBreaks));
      number_ = 0;
      break;
    case 'j':
      return linkCode(GuideLink::Page, number_);
    case 's':
      return linkCode(GuideLink::Warning, number_);
    case 'p':
      return linkCode(GuideLink::Note, number_);
    case 'l':
      return place({.button = number_}, measures_.button);
    case 'b':
      look_.bold = true;
      break;
    case 'i':
      look_.italic = true;
      break;
    case 't':
      look_.large = true;
      break;
    case 'h':
      look_ = {};
      break;
    default:  // takes no room
      break;
  }
}

GuideLayout GuideSetter::finish() {
  if (x_ > 0) breakLine(1);
  return std::move(layout_);
}

}  // namespace

GuideLayout layOutGuide(std::string_view text, GuideText kind, const Rect& area, int firstLine,
                        const GuideMeasures& measures) {
  GuideSetter setter(area, firstLine, measures);
  std::string word;  // with the blank in front of it
  const auto endWord = [&] {
    setter.word(word);
    word.clear();
  };
  for (std::size_t at = 0; at < text.size();) {
    const char letter = text[at++];
    if (letter == '\n' || letter == '\r') {  // as it stands in the file
      if (!word.ends_with(' ')) endWord(), word = ' ';
      continue;
    }
    if (letter == ' ' && !word.empty()) endWord();
    const bool isCode = kind == GuideText::WithCodes && letter == '/';
    if (isCode && at < text.size() && text[at] != '/') {
      endWord();
      setter.code(text, at);
      continue;
    }
    word += letter;
    if (letter == '/') endWord();
    at += isCode && at < text.size();  // the second of two slashes
  }
  endWord();
  return setter.finish();
}

}  // namespace fv
