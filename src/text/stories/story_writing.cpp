#include "text/stories/story_writing.h"

#include <algorithm>
#include <vector>

#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/story_letters.h"
#include "shared/strings.h"
#include "text/lines/line_records.h"
#include "text/stories/attribute_changes.h"
#include "text/stories/story_cursor.h"

namespace fv {

StoryHooks& storyHooks() { return session().part<StoryHooks>(); }

int storyRoom(const TextState& state) { return state.object ? StoryWords::MaxWords - state.text->words.size() : 0; }

// ---- Changes of the words

namespace {

// Words at a place gave way to others.
struct Change {
  std::int32_t place;
  int removed;
  int inserted;
  std::uint32_t version;  // of the words before

  void move(std::int32_t& position, bool withItsWord = false) const {
    if (position < place || (position == place && removed == 0 && !withItsWord)) return;
    position = position >= place + removed ? position + inserted - removed : place;
  }
  void move(TextState& state) const {
    move(state.textStart.position, true);
    for (TextCursor* cursor : {&state.lineStart, &state.reflowStart}) move(cursor->position);
    for (std::int32_t* position : {&state.selectionStart, &state.selectionEnd}) move(*position);
    if (place <= state.textStart.position) readTextStart(state);
  }
};

void announce(TextState& writer, const Change& change) {
  change.move(writer);
  forEachTextState(writer.object, [&](TextState& state) {
    if (&state == &writer) return;
    change.move(state);
    change.move(state.cursor.position, true);
    ClassifyStoryWord(state);
  });
  moveLines(*writer.object, change.place, change.removed, change.inserted, change.version);
  storyHooks().wordsChanged(*writer.object, change.place, change.removed, change.inserted);
}

// Puts words at the cursor and leaves it in front of them.
bool insertWords(TextState& state, std::span<const StoryWord> words) {
  const std::int32_t place = state.cursor.position;
  const std::uint32_t version = state.text->words.version();
  if (!state.object || !state.text->words.insert(place, words)) return false;
  announce(state, {place, 0, int(words.size()), version});
  ClassifyStoryWord(state);
  return true;
}

void skipWords(TextState& state, int count) {
  state.cursor.position += count;
  ClassifyStoryWord(state);
}

constexpr StoryWord ParagraphEnd[] = {codeWord(int(StoryCode::Break), 1), StoryWord(BreakKind::ParagraphEnd),
                                      codeWord(int(StoryCode::Break), 1), StoryWord(BreakKind::ParagraphStart)};

}  // namespace

// ---- Text

std::vector<StoryWord> wordsOfText(std::string_view text) {
  std::vector<StoryWord> words;
  for (char character : lettersForStory(text)) {
    if (character == '\n') {
      words.insert(words.end(), std::begin(ParagraphEnd), std::end(ParagraphEnd));
    } else if (character != '\r') {
      words.push_back(textWord(std::uint8_t(character)));
    }
  }
  return words;
}

bool PutStoryWords(TextState& state, std::span<const StoryWord> words) {
  if (!insertWords(state, words)) return false;
  skipWords(state, int(words.size()));
  return true;
}

bool PutStoryChar(TextState& state, std::uint8_t character) {
  const StoryWord word = textWord(character);
  return PutStoryWords(state, {&word, 1});
}

int PutStoryString(TextState& state, std::string_view text) {
  const std::vector<StoryWord> words = wordsOfText(text);
  return PutStoryWords(state, words) ? int(words.size()) : 0;
}

int PutParagraphEnd(TextState& state) { return PutStoryWords(state, ParagraphEnd) ? int(std::size(ParagraphEnd)) : 0; }

// ---- Codes

int FindCodeInRun(const TextState& state, StoryCode code) {
  const StoryWords& words = state.text->words;
  for (int i = state.cursor.position; i < words.size() && words[i] & 0x8000; i += itemLength(words[i])) {
    if (isCode(words[i], StoryCode::TextStart) || isCode(words[i], StoryCode::StoryEnd)) break;
    if (isCode(words[i], code)) return i;
  }
  return -1;
}

int PutStoryCodeArgs(TextState& state, StoryCode code, std::span<const StoryWord> arguments, bool fromStyle) {
  std::vector<StoryWord> words{codeWord(int(code), int(arguments.size()))};
  if (fromStyle) words[0] |= WordMarks::CodeFromStyle;
  words.insert(words.end(), arguments.begin(), arguments.end());

  const int place = GetStoryCodeInfo(code).repeats ? -1 : FindCodeInRun(state, code);
  if (place < 0) return insertWords(state, words) ? int(words.size()) : 0;

  StoryWords& story = state.text->words;
  const int count = int(words.size()), growth = count - itemLength(story[place]);
  if (growth != 0) {  // files may hold codes with other numbers of arguments
    if (growth > storyRoom(state)) return 0;
    RemoveStoryWords(state, place, count - growth);
    insertWords(state, words);
    return growth;
  }
  const std::uint32_t version = story.version();
  if (std::equal(words.begin(), words.begin() + count, story.data() + place)) return 0;
  for (int i = 0; i < count; ++i) story.set(place + i, words[i]);
  announce(state, {place, count, count, version});
  ClassifyStoryWord(state);
  return 0;
}

int PutStoryCodeArgs(TextState& state, StoryCode code, std::initializer_list<int> arguments, bool fromStyle) {
  const std::vector<StoryWord> words(arguments.begin(), arguments.end());
  return PutStoryCodeArgs(state, code, words, fromStyle);
}

// A field is part of a line: it has no breaks in it.
static std::vector<StoryWord> wordsOfField(std::string_view text) {
  std::vector<StoryWord> words;
  for (char character : latinOfUtf8(text))
    words.push_back(textWord(std::max<std::uint8_t>(std::uint8_t(character), ' ')));
  return words;
}

static std::string lettersOf(std::span<const StoryWord> words) {
  std::string letters;
  for (const StoryWord word : words) letters += char(textCharacter(word));
  return utf8OfLatin(letters);
}

std::string textInField(std::string_view text) { return lettersOf(wordsOfField(text)); }

int PutStoryField(TextState& state, int kind, int variant, std::string_view text) {
  const std::vector<StoryWord> letters = wordsOfField(text);
  std::vector<StoryWord> words{codeWord(int(StoryCode::Field), 3), StoryWord(letters.size()), StoryWord(kind),
                               StoryWord(variant)};
  words.insert(words.end(), letters.begin(), letters.end());
  return insertWords(state, words) ? int(words.size()) : 0;
}

static std::span<const StoryWord> lettersBehind(const StoryWords& words, int field) {
  const int first = std::min(field + itemLength(words[field]), words.size());
  return {words.data() + first, std::size_t(std::min<int>(words[field + 1], words.size() - first))};
}

static bool showsLetters(const StoryWords& words, int field, std::span<const StoryWord> letters) {
  return std::ranges::equal(lettersBehind(words, field), letters, {}, textCharacter, textCharacter);
}

std::string textOfField(const StoryWords& words, int field) { return lettersOf(lettersBehind(words, field)); }

bool showsFieldText(const StoryWords& words, int field, std::string_view text) {
  return showsLetters(words, field, wordsOfField(text));
}

int ReplaceFieldText(TextState& state, std::string_view text) {
  if (!isCode(state.cursor.word, StoryCode::Field)) return 0;
  const std::vector<StoryWord> letters = wordsOfField(text);
  const std::int32_t code = state.cursor.position, first = code + itemLength(state.cursor.word);
  const int before = state.argument(0), count = int(letters.size());
  if (showsLetters(state.text->words, code, letters) || count > storyRoom(state)) return 0;
  state.cursor.position = first;
  insertWords(state, letters);  // first, so that a caret behind the field stays there
  RemoveStoryWords(state, first + count, before);
  state.text->words.set(code + 1, StoryWord(letters.size()));
  state.cursor.position = code;
  ClassifyStoryWord(state);
  return count - before;
}

// ---- Removal

void RemoveStoryWords(TextState& state, std::int32_t first, int count) {
  StoryWords& words = state.text->words;
  const int last = words.size() - 1;  // the end code stays
  count = std::min(count, last - first);
  if (!state.object || first < 0 || count <= 0) return;
  const Change change{first, count, 0, words.version()};
  words.erase(first, count);
  change.move(state.cursor.position);
  announce(state, change);
  ClassifyStoryWord(state);
}

}  // namespace fv
