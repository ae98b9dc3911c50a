#include "writing/proofing/typed_letters.h"

#include "shared/dialog_items.h"
#include "shared/story_letters.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

std::optional<std::string> lettersToPutIn(const Dialog& dialog, int field) {
  const int before = lettersLost();
  std::string letters = lettersForStory(dialog.item(field).text());
  if (lettersLost() == before) return letters;
  dialog.item(field).setText(utf8OfLatin(letters));
  refuseField(dialog, field, StringId::LettersOfTexts);
  return std::nullopt;
}

}  // namespace fv
