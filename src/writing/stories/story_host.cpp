#include "writing/stories/story_host.h"

#include "bars/bar_refresh.h"
#include "docfile/doors.h"
#include "docfile/proof_language.h"
#include "docfile/records/field_codes.h"
#include "frame/commands/command_table.h"
#include "frame/window/status_line.h"
#include "model/doors.h"
#include "model/objects/object_kinds.h"
#include "model/publication.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/files/spelling.h"
#include "shared/command_ids.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/fonts/font_table.h"
#include "text/stories/smart_quotes.h"
#include "text/stories/text_state.h"
#include "textedit/stories/story_reading.h"
#include "writing/lists/index.h"
#include "writing/lists/index_marks.h"
#include "writing/proofing/proposed_words.h"
#include "writing/stories/auto_correct.h"

namespace fv {

void StoryHost::lookChanged() { noteOldBars(); }
void StoryHost::showStatus(std::string_view text) { SetStatusPrompt(EmbeddedPrompt, 0, text); }

// ---- Looks

// The codes lead a text without letters, and it tells what they come to.
StoryLook StoryHost::lookOfCodes(std::string_view codes) {
  const OwnedObject text = CreateObject(ObjectKindCode::Text);
  std::vector<StoryWord> words{StoryWords::StoryStart};
  const std::vector<StoryWord> set = wordsOfCodes(codes);
  words.insert(words.end(), set.begin(), set.end());
  words.insert(words.end(), {StoryWords::TextStart, StoryWords::StoryEnd});
  text->as<TextData>()->words = StoryWords(words);
  const TextReading reading(text.get());
  const TextAttributes& look = reading->textStart.attributes;
  const FontEntry* font = fontTable().find(look.font);
  return {font ? font->name : std::string(), look.size, look.style};
}

int StoryHost::fontNumber(std::string_view face) {
  const std::optional<FontId> font = face.empty() ? std::nullopt : FindFontByName(face);
  return font ? int(FontIdFace(*font)) : -1;
}

std::string StoryHost::textOfField(int list, int field) {
  return latinOfUtf8(FieldText(nullptr, list, field, FieldMode::Value));
}

// ---- Typing

std::string StoryHost::typedQuote(std::uint8_t quote, std::uint8_t before) {
  if (!typingOptions().smartQuotes) return {char(quote)};
  return SmartQuoteConvert(quote, before ? before : std::uint8_t(' '));
}

const AutoCorrections& StoryHost::autoCorrections() { return fv::autoCorrections(); }

// ---- Words

std::string StoryHost::checkedForm(std::string_view text) { return GetCheckedWordForm(text); }
bool StoryHost::isCorrect(std::string_view word) { return isSpeltRight(openPublication(), word); }

std::vector<std::string> StoryHost::suggestions(std::string_view word) {
  return proposedWords(GetCheckedWordForm(word));
}

void StoryHost::keepWord(std::string_view word, WordWish wish) {
  if (wish == WordWish::Learn) {
    addPersonalWord(openPublication(), word);
  } else if (Speller* const dictionary = speller(openPublication())) {
    dictionary->add(GetCheckedWordForm(word));  // as long as the program runs
  }
}

// Once the editor is done with the menu that asked for it.
void StoryHost::checkStory() {
  post([] { runCommand(numberOf(CommandId::CheckSpelling)); });
}

// ---- The index

std::vector<std::string> StoryHost::indexEntries() { return indexMarkTexts(); }

void StoryHost::keepIndexEntry(const std::string& entry) {
  std::vector<std::string> entries = knownIndexEntries();
  entries.push_back(entry);
  StoreIndexEntries(entries);
}

}  // namespace fv
