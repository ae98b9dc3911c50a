#include "docfile/personal_words.h"

#include <algorithm>

#include "docfile/proof_language.h"
#include "model/publication.h"
#include "platform/files/files.h"
#include "platform/files/spelling.h"
#include "shared/message_boxes.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static std::string fileOfWords(std::uint32_t language) {
  const std::string code = std::to_string(language & 0xFFF);
  const std::string usual = "dict" + code + ".pd";
  const std::string options = ReadSetting("General", "ProofOptions" + code, usual);
  const std::string name = options.substr(0, options.find(','));
  const bool isName = !name.empty() && name.find('/') == std::string::npos;
  return LocalConfigFolder() + '/' + (isName ? name : usual);
}

std::vector<std::string> personalWords(std::uint32_t language) {
  std::vector<std::uint8_t> bytes;
  std::vector<std::string> words;
  if (readWholeFile(fileOfWords(language), bytes) != FileError::None) return words;
  const std::string text(bytes.begin(), bytes.end());
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t end = std::min(text.find('\n', at), text.size());
    if (end > at) words.push_back(latinOfUtf8(text.substr(at, end - at)));
    at = end + 1;
  }
  return words;
}

bool addPersonalWord(std::string_view text) {
  const std::string word = GetCheckedWordForm(text);
  Speller* const dictionary = speller();
  if (word.empty() || !dictionary) return false;
  const std::uint32_t language = languageWord(proofLanguageOf(openPublication()));
  std::vector<std::string> words = personalWords(language);
  if (std::ranges::find(words, word) != words.end()) return true;
  words.push_back(word);
  std::string all;
  for (const std::string& each : words) all += utf8OfLatin(each) + '\n';
  const Bytes bytes(reinterpret_cast<const std::uint8_t*>(all.data()), all.size());
  if (replaceWholeFile(fileOfWords(language), bytes) != FileError::None) {
    ShowMessageId(StringId::UnableAddWordPersonal, BoxOk | BoxWarning);
    return false;
  }
  dictionary->add(word);
  return true;
}

}  // namespace fv
