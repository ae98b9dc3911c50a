#include "storyeditor/line_layout.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/fonts/font_catalog.h"
#include "shared/inches.h"

namespace fv::storyeditor {

namespace {

constexpr double PixelsOfTwip = 120. / TwipsPerInch;  // a quarter larger than on paper, which is read from nearer
constexpr const char* DraftFace = "Arial";
constexpr int DraftSize = 192;
constexpr double LineSpace = 1.25;  // of the letters' height; writing wants air

bool isBlank(char letter) { return letter == ' ' || letter == '\t'; }

}  // namespace

Place TextChange::moved(Place place) const {
  if (place <= start) return place;
  if (place < oldEnd) return newEnd;
  if (place.block != oldEnd.block) return {place.block + newEnd.block - oldEnd.block, place.at};
  return {newEnd.block, place.at - oldEnd.at + newEnd.at};
}

void LineLayout::setLook(StoryView view, double width) {
  view_ = view;
  width_ = std::max(width, 40.);
  known_.clear();
  last_ = {};
}

double LineLayout::averageWidth() {
  constexpr std::string_view Usual = "the letters of plain words as they come ";
  const FontFace& face = fontCatalog().match(DraftFace);
  double width = 0;
  for (const char letter : Usual) width += face.advance(char32_t(letter));
  return DraftSize * PixelsOfTwip * width / double(Usual.size());
}

const TypeFace& LineLayout::type(const StoryLook& look, bool small) const {
  const std::pair key{look, small};
  for (const auto& [known, face] : types_) {
    if (known == key) return *face;
  }
  const bool bold = look.style & StoryStyle::Bold, italic = look.style & StoryStyle::Italic;
  const FontFace& face = fontCatalog().match(look.face.empty() ? DraftFace : look.face, bold ? 700 : 400, italic);
  const FontMetrics& metrics = face.metrics();
  auto type = std::make_unique<TypeFace>();
  type->font = {.family = face.family(),
                .size = look.size * PixelsOfTwip * (small ? 0.75 : 1),
                .weight = bold ? 700 : 400,
                .italic = italic};
  type->underline = look.style & StoryStyle::Underline;
  type->struckOut = look.style & StoryStyle::StruckOut;
  type->ascent = type->font.size * metrics.ascent / metrics.emHeight;
  type->height = type->font.size * metrics.height() / metrics.emHeight;
  for (int code = 0; code < 256; ++code) {
    type->characters[std::size_t(code)] = face.character(std::uint8_t(code));
    type->widths[std::size_t(code)] = type->font.size * face.advance(type->characters[std::size_t(code)]);
  }
  for (const auto& [space, width] : {std::pair{sign::CommaSpace, type->widths[',']},
                                     {sign::EmSpace, type->font.size},
                                     {sign::DigitSpace, type->widths['0']}}) {
    type->characters[std::uint8_t(space)] = ' ';
    type->widths[std::uint8_t(space)] = width;
  }
  types_.emplace_back(key, std::move(type));
  return *types_.back().second;
}

const TypeFace& LineLayout::typeOf(const StoryText& story, const Block& block, int at) const {
  if (last_.block == &block && at >= last_.start && at < last_.end) return *last_.type;
  const std::size_t run = block.runAt(at);
  const LookNumber number = block.runs[run].look;
  const TypeFace*& known = known_[{block.head, number}];
  if (!known) {
    StoryLook look = story.looks().shown(block.head, number);
    if (!view_.layout) look.face = DraftFace, look.size = DraftSize;
    known = &type(look, block.letters[std::size_t(at)] == sign::IndexMark);
  }
  const int end = run + 1 < block.runs.size() ? block.runs[run + 1].start : int(block.letters.size());
  last_ = {&block, block.runs[run].start, end, known};
  return *known;
}

std::string LineLayout::shownMark(const StoryText& story, const Block& block, int at) const {
  const char letter = block.letters[std::size_t(at)];
  return isMark(letter) && markText ? markText(story.looks()[block.lookAt(at)], letter) : std::string();
}

double LineLayout::advance(const StoryText& story, const Block& block, int at, double x) const {
  const char letter = block.letters[std::size_t(at)];
  if (endsLine(letter)) return 0;
  if (letter == '\t') return (std::floor(x / TabStep) + 1) * TabStep - x;
  const TypeFace& type = typeOf(story, block, at);
  if (!isMark(letter)) return type.widths[std::uint8_t(letter)];
  double width = 0;
  for (const char shown : shownMark(story, block, at)) width += type.widths[std::uint8_t(shown)];
  return width;
}

// The place is then that of the next line.
Line LineLayout::layLine(const StoryText& story, Place& place) const {
  const Block& block = story[place.block];
  const int size = int(block.letters.size());
  Line line{place.block, place.at};
  double x = 0, ascent = 0, below = 0;
  double ascentAtBreak = 0, belowAtBreak = 0;
  bool endsParagraph = false;
  int at = place.at, breakAt = -1;
  for (; at < size; ++at) {
    const char letter = block.letters[std::size_t(at)];
    const double step = advance(story, block, at, x);
    if (x + step > width_ && !isBlank(letter) && !endsLine(letter) && at > place.at) {
      if (breakAt >= 0) at = breakAt, ascent = ascentAtBreak, below = belowAtBreak;
      break;
    }
    x += step;
    const TypeFace& type = typeOf(story, block, at);
    ascent = std::max(ascent, type.ascent);
    below = std::max(below, type.height - type.ascent);
    if (isBlank(letter)) breakAt = at + 1, ascentAtBreak = ascent, belowAtBreak = below;
    if (endsLine(letter)) {
      endsParagraph = letter == sign::ParagraphEnd;
      ++at;
      break;
    }
  }
  line.length = at - place.at;
  const double space = (ascent + below) * (LineSpace - 1);
  line.height = int(std::ceil(ascent + below + space));
  line.ascent = int(std::lround(ascent + space / 2));
  line.gap = endsParagraph ? line.height / 2 : 0;
  place = at < size ? Place{place.block, at} : Place{place.block + 1, 0};
  return line;
}

static void stack(std::vector<Line>& lines, std::size_t from) {
  for (std::size_t i = std::max<std::size_t>(from, 1); i < lines.size(); ++i) {
    lines[i].top = lines[i - 1].top + lines[i - 1].height + lines[i - 1].gap;
  }
}

void LineLayout::layOut(const StoryText& story) {
  lines_.clear();
  last_ = {};
  for (Place place; place.block < story.size();) lines_.push_back(layLine(story, place));
  stack(lines_, 0);
}

ChangedArea LineLayout::update(const StoryText& story, const TextChange& change) {
  last_ = {};
  // A word that got shorter may go back to the line before.
  std::size_t first = std::size_t(lineOf(change.start));
  if (first > 0 && lines_[first - 1].gap == 0 && lines_[first - 1].block == lines_[first].block) --first;

  Place place = lines_[first].place();
  std::vector<Line> lines;
  const auto isOld = [&](const Line& line) { return line.place() >= change.oldEnd; };
  auto rest = std::find_if(lines_.begin() + std::ptrdiff_t(first), lines_.end(), isOld);
  while (place.block < story.size()) {
    lines.push_back(layLine(story, place));
    while (rest != lines_.end() && change.moved(rest->place()) < place) ++rest;
    if (rest != lines_.end() && change.moved(rest->place()) == place && place > change.newEnd) break;
  }
  for (auto line = rest; line != lines_.end(); ++line) {
    const Place moved = change.moved(line->place());
    line->block = moved.block;
    line->start = moved.at;
  }
  const int top = lines_[first].top;
  const int oldBottom = rest == lines_.end() ? height() : rest->top;
  const auto at = lines_.erase(lines_.begin() + std::ptrdiff_t(first), rest);
  const std::size_t count = lines.size();
  lines_.insert(at, lines.begin(), lines.end());
  lines_[first].top = top;
  stack(lines_, first);
  const int bottom = first + count < lines_.size() ? lines_[first + count].top : height();
  return {top, std::max(bottom, oldBottom), bottom != oldBottom};
}

int LineLayout::lineOf(Place place) const {
  const auto next = std::ranges::upper_bound(lines_, place, {}, &Line::place);
  return std::max(0, int(next - lines_.begin()) - 1);
}

int LineLayout::lineAt(int y) const {
  const auto next = std::ranges::upper_bound(lines_, y, {}, &Line::top);
  return std::max(0, int(next - lines_.begin()) - 1);
}

double LineLayout::xOf(const StoryText& story, Place place) const {
  const Line& line = lines_[std::size_t(lineOf(place))];
  const Block& block = story[line.block];
  double x = 0;
  for (int at = line.start; at < place.at; ++at) x += advance(story, block, at, x);
  return x;
}

Place LineLayout::placeAt(const StoryText& story, int number, double wanted) const {
  const Line& line = lines_[std::size_t(number)];
  const Block& block = story[line.block];
  double x = 0;
  int at = line.start;
  const int last = line.start + line.length - 1;  // behind it stands the next line
  for (; at < last; ++at) {
    const double step = advance(story, block, at, x);
    if (wanted < x + step / 2) break;
    x += step;
  }
  return {line.block, at};
}

}  // namespace fv::storyeditor
