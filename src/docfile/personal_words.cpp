#include "docfile/personal_words.h"

#include <algorithm>
#include <sstream>

#include "docfile/language_files.h"
#include "platform/files/files.h"
#include "platform/files/folders.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/strings.h"

namespace fv {

static std::string fileOfWords(std::uint32_t language) { return fileOfLanguage(language, LanguageFile::Words); }

static std::vector<std::string> linesOf(const std::string& path) {
  std::vector<std::uint8_t> bytes;
  std::vector<std::string> lines;
  if (readWholeFile(path, bytes) != FileError::None) return lines;
  std::istringstream text(std::string(bytes.begin(), bytes.end()));
  for (std::string line; std::getline(text, line);) {
    if (line.ends_with('\r')) line.pop_back();
    if (!line.empty()) lines.push_back(latinOfUtf8(line));
  }
  return lines;
}

// An older program kept the words of all languages in one file, as "code value word".
static std::vector<std::string> wordsOfOldFile(std::uint32_t language) {
  std::vector<std::string> words;
  const std::string name = ReadSetting("General", "OldUserDictionary");
  if (name.empty()) return words;
  for (const std::string& line : linesOf(joinPath(LocalConfigFolder(), name))) {
    std::istringstream entry(line);
    std::uint32_t code = 0;
    int value = 0;
    std::string word;
    if (entry >> code >> value >> word && code == (language & 0xFFF)) words.push_back(word);
  }
  return words;
}

static bool store(const std::vector<std::string>& words, std::uint32_t language) {
  std::string all;
  for (const std::string& each : words) all += utf8OfLatin(each) + '\n';
  const Bytes bytes = asBytes(all);
  return replaceWholeFile(fileOfWords(language), bytes) == FileError::None;
}

std::vector<std::string> personalWords(std::uint32_t language) {
  if (fileExists(fileOfWords(language))) return linesOf(fileOfWords(language));
  std::vector<std::string> words = wordsOfOldFile(language);
  if (!words.empty()) store(words, language);
  return words;
}

bool keepPersonalWord(std::uint32_t language, const std::string& word) {
  std::vector<std::string> words = personalWords(language);
  if (std::ranges::find(words, word) != words.end()) return true;
  words.push_back(word);
  return store(words, language);
}

}  // namespace fv
