#include "text/stories/text_state.h"

#include <unordered_set>

#include "model/frames/text_objects.h"
#include "model/pages/page_numbers.h"
#include "model/pages/page_table.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "text/stories/code_interpreter.h"
#include "text/stories/story_cursor.h"
#include "text/stories/text_attributes.h"

namespace fv {

void AttributeMask::set(StoryCode code, bool fromStyle) {
  const int bit = storyCodeInfo(code).styleBit;
  if (bit < 0) return;
  const std::uint64_t mask = std::uint64_t(1) << bit;
  bits_ = fromStyle ? bits_ | mask : bits_ & ~mask;
}

bool AttributeMask::get(StoryCode code) const {
  const int bit = storyCodeInfo(code).styleBit;
  return bit >= 0 && bits_ >> bit & 1;
}

// ---- Tab tables

namespace {

struct TabTableHash {
  std::size_t operator()(const TabTable& table) const {
    std::size_t hash = std::size_t(table.interval);
    for (int i = 0; i < table.count; ++i) {
      const TabStop& stop = table.stops[i];
      hash = hash * 1000003 + std::size_t(std::uint16_t(stop.position) | int(stop.kind) << 16 | stop.leader << 24);
    }
    return hash;
  }
};
struct KeptTabTables {
  std::unordered_set<TabTable, TabTableHash> tables;
};

}  // namespace

const TabTable* keptTabTable(const TabTable& table) {
  return &*session().part<KeptTabTables>().tables.insert(table).first;
}

// ---- Paragraphs

bool continuesParagraph(const PageObject* text) {
  return TestFrameFlag(text, FrameFlags::Continues) && !TestFrameFlag(text, FrameFlags::BeginsWithParagraph);
}

static constexpr int Numbered = 2, NumberStyles = 0x70;

int paragraphNumber(const TextCursor& cursor) {
  const int kind = cursor.attributes.bullet.kind;
  if (!(kind & Numbered)) return 0;
  return cursor.list.style == (kind & NumberStyles) ? cursor.list.number + 1 : 1;
}

std::string numberText(const BulletFormat& format, int number) {
  const int style = (format.kind & BulletKind::Letters ? PageFlags::Alphabetic
                     : format.kind & BulletKind::Roman ? PageFlags::Roman
                                                       : 0) |
                    (format.kind & BulletKind::UpperCase ? PageFlags::UpperCase : 0);
  std::string text = FormatPageNumber(number, std::uint16_t(style));
  if (format.punctuation > 0) text += char(format.punctuation);
  return text;
}

ListCount listAfter(const TextCursor& cursor) {
  const int kind = cursor.attributes.bullet.kind;
  if (cursor.paragraph != ParagraphPlace::Inside) return cursor.list;
  return {std::int16_t(paragraphNumber(cursor)), std::int16_t(kind & NumberStyles)};
}

// ---- States

namespace {

struct NoText {
  TextData text;
};

// Goes with its object, so a state can tell that it is gone.
struct LifeOfText {
  std::shared_ptr<void> life = std::make_shared<char>();
};

struct TextStates {
  static constexpr int Levels = 6;
  std::vector<std::unique_ptr<TextState>> states;  // kept for the next push
  std::size_t current = 0;

  TextState& at(std::size_t level) {
    while (states.size() <= level) states.push_back(std::make_unique<TextState>());
    return *states[level];
  }
};
TextStates& textStates() { return session().part<TextStates>(); }

}  // namespace

TextState::TextState() : text(&session().part<NoText>().text) {
  cursor.tabs = textStart.tabs = keptTabTable(TabTable());
}

void InitTextState(TextState& state, PageObject* object, StoryReading reading) {
  state = TextState();
  TextData* text = object ? object->as<TextData>() : nullptr;
  if (text) {
    state.object = object;
    state.text = text;
    state.objectLife = object->parts.part<LifeOfText>().life;
  } else {
    ReportInternalError(object ? ErrorCode::RewindTextState4584 : ErrorCode::RewindTextState4583);
  }
  if (reading == StoryReading::AtText) readTextStart(state);
  RewindTextState(state);
}

TextState& currentTextState() {
  TextState& state = textStates().at(textStates().current);
  if (state.object && state.objectLife.expired()) state = TextState();
  return state;
}

TextState& PushTextState(PageObject* object, StoryReading reading) {
  TextStates& stack = textStates();
  stack.at(stack.current);
  if (++stack.current >= TextStates::Levels) ReportInternalError(ErrorCode::PushTextState4391);
  TextState& state = stack.at(stack.current);
  InitTextState(state, object, reading);
  return state;
}

void PopTextState() {
  TextStates& stack = textStates();
  if (stack.current == 0) return;
  stack.at(stack.current--) = TextState();
}

void forEachTextState(const PageObject* object, const std::function<void(TextState&)>& use) {
  TextStates& stack = textStates();
  for (std::size_t level = 0; level <= stack.current; ++level) {
    if (TextState& state = stack.at(level); state.object == object && !state.objectLife.expired()) use(state);
  }
}

// ---- The start of a story

void RewindTextState(TextState& state) {
  TextCursor& cursor = state.cursor;
  cursor = TextCursor();
  cursor.attributes = defaultText(state.object).attributes;
  scaleAttributes(cursor.attributes, state.object);
  cursor.tabs = keptTabTable(TabTable());
  const ListBefore* before = state.object ? state.object->parts.partIfPresent<ListBefore>() : nullptr;
  if (before) cursor.list = before->count;

  ClassifyStoryWord(state);
  if (isCode(cursor.word, StoryCode::Break)) {
    if (state.argument(0) != int(BreakKind::StoryStart)) ReportInternalError(ErrorCode::RewindTextState4586);
    AdvanceCursorWord(state);
  }
  if (!isCodeWord(cursor.word)) {
    ReportInternalError(ErrorCode::RewindTextState4587);
  } else if (codeOf(cursor.word) != StoryCode::StoryStart) {
    ReportInternalError(ErrorCode::RewindTextState4588);
  } else {
    AdvanceCursorWord(state);
  }
}

void readTextStart(TextState& state) {
  const TextCursor cursor = state.cursor;
  RewindTextState(state);
  while (!isCode(state.cursor.word, StoryCode::TextStart)) {
    const WordKind kind = wordKind(state.cursor.word);
    if (kind != WordKind::Code && kind != WordKind::Block) {
      ReportInternalError(kind == WordKind::End ? ErrorCode::ReadStoryLeadingCodes4515
                                                : ErrorCode::ReadStoryLeadingCodes4516);
      break;
    }
    ApplyCursorWord(state);
  }
  state.textStart = state.cursor;
  state.cursor = cursor;
}

void SetTextStateAttributes(TextState& state, const TextCursor& cursor) {
  state.cursor = cursor;
  ClassifyStoryWord(state);
}

}  // namespace fv
