#include "frame/page/spoken_page.h"

#include <algorithm>
#include <utility>

#include "drawing/view/readouts.h"
#include "drawing/view/view_mapping.h"
#include "frame/page/frame_buttons.h"
#include "frame/page/group_button.h"
#include "frame/window/window_title.h"
#include "model/doors.h"
#include "model/frames/frame_pages.h"
#include "platform/files/code_page.h"
#include "shared/program_state.h"
#include "text/flow/frame_text_walks.h"
#include "text/lines/line_records.h"
#include "text/stories/story_codes.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/caret/story_selection.h"
#include "textedit/drags/marquee.h"
#include "textedit/layout/frame_linking.h"
#include "textedit/objects/object_editing.h"

namespace fv {

namespace {

struct Letters {
  std::u16string all;
  std::vector<std::int32_t> words;  // of the story, in which each stands; behind them the text's end

  int placeOf(std::int32_t word) const { return int(std::ranges::lower_bound(words, word) - words.begin()); }
};

// A field gives all of its text.
Letters lettersOf(const TextData& text) {
  Letters letters;
  const auto add = [&](char32_t letter, const TextItem& item) {
    letters.all += char16_t(letter);
    letters.words.push_back(item.first);
  };
  for (const TextItem& item : textItems(text)) {
    if (item.kind == TextItem::TextEnd) {
      letters.words.push_back(item.first);
    } else if (!item.isText()) {
      add('\n', item);
    } else {
      for (std::int32_t i = item.first; i < item.end; i += itemLength(text.words[i])) {
        if (!(text.words[i] & 0x8000)) add(characterOfCode(plainCharacter(text.words[i])), item);
      }
    }
  }
  return letters;
}

// The break in front of a line belongs to the one before.
std::vector<int> lineStarts(PageObject* text, const Letters& letters) {
  std::vector<int> starts{0};
  lineCount(text);  // breaks those that are left
  for (const LineRecord& line : textLines(text).lines) {
    std::size_t start = std::size_t(letters.placeOf(line.firstWord));
    if (start < letters.all.size() && letters.all[start] == '\n' && letters.words[start] == line.firstWord) ++start;
    if (int(start) > starts.back()) starts.push_back(int(start));
  }
  return starts;
}

Rect areaOf(PageObject* text, std::int32_t word, std::int32_t next) {
  const std::vector<FrameLine> lines = frameLines(text);
  const CaretSpot from = WordToTextPosition(text, {word}), to = WordToTextPosition(text, {next, true});
  if (lines.empty()) return {};
  const FrameLine& line = lines[std::size_t(std::clamp(from.line, 1, int(lines.size()))) - 1];
  const Corners band = lineBand(text, line, from.x, to.line == from.line ? std::max(from.x, to.x) : from.x);
  const Point start = DocToScreenPoint(band[0]), end = DocToScreenPoint(band[2]);
  return {std::min(start.x, end.x), std::min(start.y, end.y), std::max({start.x, end.x, start.x + 1}),
          std::max({start.y, end.y, start.y + 1})};
}

void selectWords(std::int32_t anchor, std::int32_t caret) {
  PageObject* text = editedText();
  if (!text) return;
  if (anchor == caret) return setTextCaret({caret});
  selectStory({placeIn(text, std::min(anchor, caret)), placeIn(text, std::max(anchor, caret))}, text);
}

PageObject* firstTextOf(PageObject* object) {
  if (!object || object->isText()) return object;
  if (!IsPageBox(object)) return nullptr;
  const auto stands = [frame = BoxPageId(object)](const PageObject& each) {
    return each.isText() && each.as<TextData>()->framePageId == frame;
  };
  const auto text = std::ranges::find_if(shownList()->objects, stands);
  return text == shownList()->objects.end() ? nullptr : StoryFrameWalk(&*text, StoryWalk::FirstOfStory);
}

std::string firstWords(PageObject* object) {
  static constexpr std::size_t Most = 60;
  const PageObject* text = firstTextOf(object);
  if (!text) return {};
  const std::u16string letters = lettersOf(*text->as<TextData>()).all;
  const std::u16string_view line(letters.data(), std::min(letters.find('\n'), letters.size()));
  const bool isLong = line.size() > Most;
  const std::u16string_view first = isLong ? line.substr(0, std::min(line.rfind(' ', Most), Most)) : line;
  return utf8OfCharacters(std::u32string(first.begin(), first.end())) + (isLong ? "..." : "");
}

// What a change of the edited text leaves different.
struct ToldText {
  const PageObject* text = nullptr;
  std::int32_t size = 0, start = 0, end = 0;
  friend bool operator==(const ToldText&, const ToldText&) = default;
};

}  // namespace

std::string spokenObject(PageObject& object) {
  std::string spoken = kindOfObject(&object);
  const ObjectReadouts now = FormatObjectReadouts(object);
  const std::string angle = GetObjectExtraValue(&object) == 0 ? std::string() : now.angle;
  for (const std::string& each : {firstWords(&object), now.x, now.y, now.width, now.height, angle}) {
    if (!each.empty()) spoken += ", " + each;
  }
  return spoken;
}

void tellPage() {
  if (!hasScreenReader()) return;
  const Canvas& view = programState().pageView;
  view.setName(GetStatusItemText(StatusPane::Page), GetStatusItemText(StatusPane::Object));
  const PageObject* reached = isLinkingFrames() ? PageBoxItem(linkTarget()) : editedText() ? nullptr : selectedRecord();
  std::vector<CanvasPart> parts;
  std::optional<std::size_t> selected;
  for (PageObject* object : selectableObjects()) {
    if (object == reached) selected = parts.size();
    parts.push_back({.area = DocToScreenRect(object->bounds), .name = spokenObject(*object)});
  }
  for (const auto& buttons : {frameButtonParts(), groupButtonParts()}) {
    parts.insert(parts.end(), buttons.begin(), buttons.end());
  }
  view.setParts(std::move(parts));
  focusCanvasPart(view, selected);
}

CanvasText spokenText() {
  PageObject* text = editedText();
  if (!text) return {};
  const Letters letters = lettersOf(*text->as<TextData>());
  const TextState& state = currentTextState();
  const bool endMoves = textEdit().endMoves;
  const auto word = [words = letters.words](int place) { return words[std::size_t(place)]; };
  return {.number = std::uint64_t(text->id.value),
          .letters = letters.all,
          .lines = lineStarts(text, letters),
          .caret = letters.placeOf(endMoves ? state.selectionEnd : state.selectionStart),
          .anchor = letters.placeOf(endMoves ? state.selectionStart : state.selectionEnd),
          .letterAt =
              [text = text->id, word, last = int(letters.all.size())](int place) {
                PageObject* shown = FindPageObject(text);
                return shown ? areaOf(shown, word(place), word(std::min(place + 1, last))) : Rect();
              },
          .select = [word](int anchor, int caret) { selectWords(word(anchor), word(caret)); }};
}

void tellEditedText() {
  if (!hasScreenReader()) return;
  ToldText now{editedText()};
  if (now.text) {
    const TextState& state = currentTextState();
    now = {now.text, now.text->as<TextData>()->words.size(), state.selectionStart, state.selectionEnd};
  }
  if (std::exchange(session().part<ToldText>(), now) != now) tellCanvasText(programState().pageView);
}

}  // namespace fv
