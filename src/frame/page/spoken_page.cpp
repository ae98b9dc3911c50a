#include "frame/page/spoken_page.h"

#include <algorithm>
#include <utility>

#include "drawing/view/drag.h"
#include "drawing/view/readouts.h"
#include "drawing/view/view_mapping.h"
#include "frame/page/frame_buttons.h"
#include "frame/page/group_button.h"
#include "frame/window/status_line.h"
#include "frame/window/window_title.h"
#include "model/doors.h"
#include "model/frames/frame_pages.h"
#include "model/objects/object_queries.h"
#include "model/view_words.h"
#include "platform/files/code_page.h"
#include "shared/measurement_units.h"
#include "shared/program_state.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/flow/frame_text_walks.h"
#include "text/fonts/font_table.h"
#include "text/lines/line_records.h"
#include "text/stories/story_codes.h"
#include "text/stories/story_cursor.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/caret/story_selection.h"
#include "textedit/drags/marquee.h"
#include "textedit/layout/frame_linking.h"
#include "textedit/looks/named_styles.h"
#include "textedit/objects/object_editing.h"
#include "textedit/objects/reached_object.h"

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

// ---- Looks

std::string lookOf(const TextAttributes& now) {
  const FontEntry* font = fontTable().find(now.font);
  std::string look = "font-family:" + (font ? font->name : std::string()) +
                     ";font-size:" + FormatUnitNumber(now.size, UnitType::Points, 1) + "pt;";
  const auto add = [&](int flag, std::string_view words) {
    if (now.style & flag) look += words;
  };
  add(TextStyleFlags::Bold, "font-weight:bold;");
  add(TextStyleFlags::Italic, "font-style:italic;");
  add(TextStyleFlags::Underline, "text-underline-style:solid;");
  add(TextStyleFlags::StrikeThrough, "text-line-through-style:solid;");
  const auto alignment = TextAlignment(now.alignment);
  look += alignment == TextAlignment::Left       ? "text-align:left;"
          : alignment == TextAlignment::Right    ? "text-align:right;"
          : alignment == TextAlignment::Centered ? "text-align:center;"
                                                 : "text-align:justify;";
  return look;
}

bool looksSame(const TextAttributes& a, const TextAttributes& b) {
  return a.font == b.font && a.size == b.size && a.style == b.style && a.alignment == b.alignment;
}

std::vector<TextLook> looksOf(PageObject* text, const Letters& letters) {
  std::vector<TextLook> looks;
  const std::string name = selectionStyle(StyleClass::Text);
  const std::string style = name.empty() ? std::string() : "paragraph-style:" + name + ";";
  const TextReading reading(text);
  TextAttributes last;
  for (WordKind kind = CursorToTextStart(*reading); kind != WordKind::End; kind = ApplyToNextChar(*reading)) {
    const TextCursor& cursor = reading->cursor;
    if (!looks.empty() && looksSame(last, cursor.attributes)) continue;
    last = cursor.attributes;
    looks.push_back({letters.placeOf(cursor.position), lookOf(last) + style});
  }
  return looks;
}

// ---- Objects

// As the bar of positions and sizes calls them.
std::vector<std::string> placesOf(const PageObject& object) {
  constexpr int HorizontalPosition = 802;
  const ObjectReadouts now = FormatObjectReadouts(object);
  const std::string angle = GetObjectRotation(&object) == 0 ? std::string() : now.angle;
  std::vector<std::string> places;
  for (const std::string& each : {now.x, now.y, now.width, now.height, angle}) {
    const int item = HorizontalPosition + int(places.size());
    places.push_back(each.empty() ? each : GetBarItemText(item, ItemText::Caption) + " " + each);
  }
  return places;
}

std::string aboutObject(PageObject& object) {
  const std::string words = firstWords(&object);
  // The status line tells only where a picture comes from.
  const std::string picture =
      object.as<PictureData>() ? std::string(LoadStringRes(StringId::Picture)) + ", " : std::string();
  return picture + kindOfObject(&object) + (words.empty() ? words : ", " + words);
}

std::string joined(std::string text, const std::vector<std::string>& places) {
  for (const std::string& each : places) {
    if (!each.empty()) text += (text.empty() ? "" : ", ") + each;
  }
  return text;
}

// Of an object that is moved only what changes is said.
struct ToldObject {
  ObjectId id;
  std::string about;
  std::vector<std::string> places;
  std::string spoken;
};

std::string spokenFocus(PageObject& object) {
  ToldObject& told = session().part<ToldObject>();
  ToldObject now{object.id, aboutObject(object), placesOf(object), {}};
  const bool isSame = told.id == now.id && told.about == now.about;
  if (isSame && told.places == now.places) return told.spoken;
  std::vector<std::string> changed = now.places;
  for (std::size_t i = 0; isSame && i < changed.size(); ++i) {
    if (changed[i] == told.places[i]) changed[i].clear();
  }
  now.spoken = joined(isSame ? std::string() : now.about, changed);
  told = std::move(now);
  return told.spoken;
}

// What a change of the edited text leaves different.
struct ToldText {
  const PageObject* text = nullptr;
  std::int32_t size = 0, start = 0, end = 0;
  friend bool operator==(const ToldText&, const ToldText&) = default;
};

}  // namespace

std::string spokenObject(PageObject& object) { return joined(aboutObject(object), placesOf(object)); }

static std::string spokenPage() {
  const bool isNumber = viewWords().masterView == MasterView::Page;
  return (isNumber ? std::string(LoadStringRes(StringId::PageWord)) : std::string()) +
         GetStatusItemText(StatusPane::Page);
}

void tellPage() {
  if (!hasScreenReader()) return;
  const Canvas& view = programState().pageView;
  const std::string page = spokenPage();
  view.setName(page, GetStatusItemText(StatusPane::Object));
  const PageObject* reached = isLinkingFrames() ? PageBoxItem(linkTarget()) : reachedObject();
  if (!reached && !editedText()) reached = selectedRecord();
  if (reached && IsPageTextFrame(reached)) reached = frameBoxOf(reached);
  if (!reached) session().part<ToldObject>() = {};
  const std::vector<PageObject*> selected = selectedObjects();
  // The page itself has the focus while nothing on it does.
  std::vector<CanvasPart> parts{
      {.area = view.area(), .name = page + ", " + GetStatusItemText(StatusPane::Object), .checked = true}};
  std::optional<std::size_t> focused = editedText() ? std::nullopt : std::optional<std::size_t>(0);
  // While several are selected by keys, each can be ticked.
  const bool isReaching = reachedObject();
  const auto add = [&](PageObject* object) {
    if (object == reached) focused = parts.size();
    CanvasPart part{.area = DocToScreenRect(object->bounds),
                    .name = object == reached ? spokenFocus(*object) : spokenObject(*object),
                    .checked = object == selectedRecord() || std::ranges::find(selected, object) != selected.end()};
    if (isReaching) part.press = [id = object->id] { toggleReachable(id); };
    parts.push_back(std::move(part));
  };
  std::ranges::for_each(isReaching ? reachableObjects() : selectableObjects(), add);
  if (selected.size() > 1 && !isReaching) std::ranges::for_each(selected, add);
  // What waits for its place says which keys put it there.
  const bool waits = isPlaceAwaited() || isNoteHanging() || isLinkingFrames();
  if (waits && focused) parts[*focused].description = statusPrompt();
  for (const auto& buttons : {frameButtonParts(), groupButtonParts()}) {
    parts.insert(parts.end(), buttons.begin(), buttons.end());
  }
  view.setParts(std::move(parts));
  focusCanvasPart(view, focused);
}

void tellPageAgain() {
  if (!hasScreenReader()) return;
  session().part<ToldObject>() = {};
  renewCanvasParts(programState().pageView);
  tellPage();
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
          .select = [word](int anchor, int caret) { selectWords(word(anchor), word(caret)); },
          .looks =
              [text = text->id, letters] {
                PageObject* shown = FindPageObject(text);
                return shown ? looksOf(shown, letters) : std::vector<TextLook>();
              }};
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
