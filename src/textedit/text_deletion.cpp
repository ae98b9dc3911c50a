#include "textedit/text_deletion.h"

#include <vector>

#include "docfile/undo_steps.h"
#include "model/story_hyperlinks.h"
#include "shared/ids.h"
#include "text/attribute_changes.h"
#include "text/range_attributes.h"
#include "text/story_cursor.h"
#include "text/story_writing.h"
#include "textedit/caret_editing.h"
#include "textedit/edit_hooks.h"

namespace fv {

static bool hasCodes(const StoryWords& words, std::int32_t first, std::int32_t end) {
  for (std::int32_t i = first; i < end; ++i) {
    if (words[i] & 0x8000) return true;
  }
  return false;
}

// Behind the opening of the next paragraph; the end of the text without one.
static std::int32_t nextParagraph(const StoryWords& words, std::int32_t from) {
  for (std::int32_t i = from; i < words.size() - 1; i += itemLength(words[i])) {
    if (breakAt(words, i) == BreakKind::ParagraphStart) return i + itemLength(words[i]);
  }
  return words.size() - 1;
}

static TextAttributes attributesAt(TextState& state, std::int32_t word) {
  CursorToWord(state, word);
  return state.cursor.attributes;
}

enum class Codes { OfLetters, All };

// What is in force from a place on becomes the other attributes again.
static void writeChanges(TextState& state, std::int32_t place, const TextAttributes& after, Codes which) {
  const TextAttributes before = attributesAt(state, place);
  const std::vector<StoryWord> changes = attributeChanges(&before, after);
  std::vector<StoryWord> words;
  for (std::size_t i = 0; i < changes.size(); i += std::size_t(itemLength(changes[i]))) {
    if (which == Codes::OfLetters && concernsParagraphs(codeOf(changes[i]))) continue;
    words.insert(words.end(), changes.begin() + i, changes.begin() + i + itemLength(changes[i]));
  }
  if (!words.empty()) PutStoryWords(state, words);
}

void writeChangesTo(TextState& state, std::int32_t place, const TextAttributes& after) {
  writeChanges(state, place, after, Codes::All);
}

// Tab stops add up, so each of them counts for all that follows.
static std::vector<StoryWord> tabCodesIn(const StoryWords& words, std::int32_t first, std::int32_t end) {
  std::vector<StoryWord> codes;
  for (std::int32_t i = first; i < end; i += itemLength(words[i])) {
    if (!isCode(words[i], StoryCode::TabStop) && !isCode(words[i], StoryCode::TabInterval)) continue;
    codes.insert(codes.end(), words.data() + i, words.data() + i + itemLength(words[i]));
  }
  return codes;
}

void DeleteStoryRange(TextState& state, std::int32_t first, std::int32_t end) {
  const StoryWords& words = state.text->words;
  end = std::min(end, words.size() - 1);
  if (first >= end) return;
  if (!hasCodes(words, first, end)) return RemoveStoryWords(state, first, end - first);

  const std::vector<std::uint16_t> links = GetStoryHyperlinkIds(state.object);
  const std::vector<StoryWord> tabs = tabCodesIn(words, first, end);
  const TextAttributes behind = attributesAt(state, end);
  const bool joins = nextParagraph(words, first) <= end && nextParagraph(words, first) < words.size() - 1;
  const bool keepsFirst = joins && itemsAround(*state.text, first).before.kind != TextItem::ParagraphEnd &&
                          itemsAround(*state.text, first).before.kind != TextItem::None;
  const std::int32_t next = nextParagraph(words, end), removed = end - first;
  const TextAttributes ofNext = attributesAt(state, next);
  const bool goesOn = next < words.size() - 1;
  RemoveStoryWords(state, first, removed);
  const int before = words.size();
  writeChanges(state, first, behind, keepsFirst ? Codes::OfLetters : Codes::All);
  if (!tabs.empty()) PutStoryWords(state, tabs);
  if (keepsFirst && goesOn) writeChanges(state, next - removed + words.size() - before, ofNext, Codes::All);
  dropUnusedLinks(links, state.object);
}

bool DeleteTextSelection() {
  if (!hasTextSelection()) return false;
  UndoControl(UndoOperation::Record, StringId::UndoTextRegionDelete);
  const TextEditStep step(TextEditStep::Undo::Own);
  TextState& state = currentTextState();
  const std::int32_t start = state.selectionStart;
  state.editing = TextEditing::Caret;
  DeleteStoryRange(state, start, state.selectionEnd);
  state.selectionStart = start;
  return true;
}

bool ClipSelectionText() {
  if (!hasTextSelection()) return false;
  const TextState& state = currentTextState();
  const StoryWord* words = state.text->words.data();
  return editHooks().copyText({words + state.selectionStart, words + state.selectionEnd});
}

bool cutTextSelection() { return ClipSelectionText() && DeleteTextSelection(); }

}  // namespace fv
