#include "shared/story_letters.h"

#include "platform/files/code_page.h"
#include "platform/files/nearest_letters.h"
#include "shared/progress_meter.h"
#include "shared/session.h"
#include "shared/string_ids.h"

namespace fv {

namespace {
struct LeftOut {
  int count = 0;
};
}  // namespace

int lettersLeftOut() { return session().part<LeftOut>().count; }

static std::string taken(NearestText text) {
  if (text.missing > 0) {
    session().part<LeftOut>().count += text.missing;
    sayInStatusLine(StringId::LettersLeftOut);
  }
  return std::move(text.codes);
}

std::string lettersForStory(std::string_view text) { return taken(nearestText(charactersOfUtf8(text))); }
std::string lettersForStory(std::u32string_view characters) { return taken(nearestText(characters)); }
std::string lettersForStory(char32_t character) { return lettersForStory(std::u32string_view(&character, 1)); }

}  // namespace fv
