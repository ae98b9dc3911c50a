#include "text/line_layout.h"

#include "shared/program_state.h"
#include "text/character_measurer.h"
#include "text/line_composition.h"
#include "text/tab_stops.h"

namespace fv {

namespace {

class LineSetter {
 public:
  LineSetter(TextState& state, const LineRun& run, std::size_t line)
      : state_(state), record_(run.lines[line]), next_(line + 1 < run.lines.size() ? run.lines[line + 1] : run.next) {}

  LineLayout set();

 private:
  void readCapital(const LineOpening& opening, std::int32_t end);
  void readItems();
  std::int32_t widthOf(std::size_t first, std::size_t end) const;
  std::size_t nextTab(std::size_t from) const;
  bool placeTab(std::size_t tab, std::int32_t position);
  void spread(std::size_t first, std::int32_t width);

  TextState& state_;
  const LineRecord& record_;
  const LineRecord& next_;
  TextCursor start_;
  LineLayout layout_;
  std::size_t textEnd_ = 0;  // spaces behind it hang over
};

void LineSetter::readCapital(const LineOpening& opening, std::int32_t end) {
  if (!opening.capital) return;
  layout_.capital = opening.capital;
  const StoryWords& words = state_.text->words;
  const LetterWidths& widths = letterWidths(opening.capital->look);
  std::int32_t left = record_.left - opening.capital->width;
  for (std::int32_t i = opening.capitalAt; i < end; i += itemLength(words[i])) {
    if (words[i] & 0x8000) continue;
    const std::uint8_t letter = textCharacter(words[i]);
    layout_.items.push_back({i, left, widths[letter], LineItem::Capital, letter});
    left += widths[letter];
  }
}

void LineSetter::readItems() {
  CharacterMeasurer look(state_);
  const TextCursor& cursor = state_.cursor;
  const LetterWidths* widthsBefore = nullptr;
  const std::int32_t space = wantedWordSpace(start_.attributes);
  while (cursor.position < next_.firstWord && !IsBreakCode(state_)) {
    if (cursor.word & 0x8000) {
      ApplyCursorWord(state_);
      look.read();
      continue;
    }
    if (!look.hidden()) {
      const std::uint8_t letter = textCharacter(cursor.word);
      LineItem item{cursor.position, 0, space, LineItem::Space, letter};
      if (isLetterWord(cursor.word)) {
        const LetterWidths& widths = look.widths();
        item.kind = LineItem::Letter;
        item.width = widths[letter];
        if (&widths == widthsBefore)
          layout_.items.back().width += widths.between(layout_.items.back().character, letter);
        widthsBefore = &widths;
      } else {
        if (isTabWord(cursor.word)) item.kind = LineItem::Tab, item.character = 0;
        widthsBefore = nullptr;
      }
      layout_.items.push_back(item);
    }
    AdvanceCursorWord(state_);
  }
  const bool goesOn = !(cursor.word & 0x8000);
  const auto hangsOver = [&](const LineItem& item) {
    return item.kind == LineItem::Space || (item.kind == LineItem::Tab && goesOn);
  };
  textEnd_ = layout_.items.size();
  while (textEnd_ > 0 && hangsOver(layout_.items[textEnd_ - 1])) --textEnd_;
  if (record_.flags & LineRecord::EndsInHyphen) {
    layout_.items.insert(layout_.items.begin() + textEnd_,
                         {cursor.position, 0, look.widths().hyphen(), LineItem::Hyphen, '-'});
    ++textEnd_;
  }
}

std::int32_t LineSetter::widthOf(std::size_t first, std::size_t end) const {
  std::int32_t width = 0;
  for (std::size_t i = first; i < end; ++i) width += layout_.items[i].width;
  return width;
}

std::size_t LineSetter::nextTab(std::size_t from) const {
  while (from < textEnd_ && layout_.items[from].kind != LineItem::Tab) ++from;
  return from;
}

// Gives a tab its width, by the text behind it. False when that text is not to be spread.
bool LineSetter::placeTab(std::size_t tab, std::int32_t position) {
  const TabbedText text = StartTab(*start_.tabs, record_.left, record_.measure, position);
  const std::size_t end = nextTab(tab + 1);
  std::size_t separator = tab + 1;
  while (separator < end && char(layout_.items[separator].character) != programState().decimalSeparator) ++separator;
  LineItem& item = layout_.items[tab];
  item.width = text.start(widthOf(tab + 1, end), widthOf(tab + 1, separator)) - position;
  item.character = text.stop.leader;
  return text.elastic();
}

// Shares out among the spaces what the letters leave of a width; the last ones get the rest of the division.
void LineSetter::spread(std::size_t first, std::int32_t width) {
  std::int32_t spaces = 0;
  for (std::size_t i = first; i < textEnd_; ++i) {
    if (layout_.items[i].kind == LineItem::Space) {
      ++spaces;
    } else {
      width -= layout_.items[i].width;
    }
  }
  for (std::size_t i = first; spaces > 0; ++i) {
    LineItem& item = layout_.items[i];
    if (item.kind != LineItem::Space) continue;
    item.width = width / spaces - (width % spaces < 0);
    width -= item.width;
    --spaces;
  }
}

LineLayout LineSetter::set() {
  SetTextStateAttributes(state_, record_.start());
  const LineOpening opening = openLine(state_);
  start_ = state_.lineStart = state_.cursor;
  readCapital(opening, start_.position);
  const std::size_t first = layout_.items.size();
  readItems();

  const std::int32_t measure = record_.measure;
  std::int32_t used = 0;
  std::size_t behindTab = first;
  bool elastic = true;
  for (std::size_t tab = nextTab(first); tab < textEnd_; tab = nextTab(behindTab)) {
    used += widthOf(behindTab, tab);
    elastic = placeTab(tab, used);
    used += layout_.items[tab].width;
    behindTab = tab + 1;
  }
  const TextAlignment alignment = TextAlignment(record_.alignment);
  const bool full = alignment == TextAlignment::Spread || used + widthOf(behindTab, textEnd_) > measure;
  if (full && elastic) spread(behindTab, measure - used);
  used += widthOf(behindTab, textEnd_);

  const LineRoom room = ComputeLineMeasure(start_, opening.opensParagraph).value_or(LineRoom());
  const std::int32_t over = measure - used;
  layout_.left = record_.left + (alignment == TextAlignment::Right      ? over
                                 : alignment == TextAlignment::Centered ? over / 2
                                                                        : 0);
  layout_.right = layout_.left + used;
  layout_.bulletLeft = layout_.left - (room.left - room.bulletLeft);
  std::int32_t left = layout_.left;
  for (std::size_t i = first; i < layout_.items.size(); ++i) {
    layout_.items[i].left = left;
    left += layout_.items[i].width;
  }
  SetTextStateAttributes(state_, record_.start());
  return std::move(layout_);
}

}  // namespace

LineLayout PrepareLineDrawState(TextState& state, int line) {
  if (!state.object) return {};
  const LineRun& run = textLines(state.object);
  if (line < 1 || line > int(run.lines.size())) return {};
  LineLayout layout = LineSetter(state, run, std::size_t(line) - 1).set();
  state.cursor.line.number = line;
  return layout;
}

}  // namespace fv
