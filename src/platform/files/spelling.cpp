#include "platform/files/spelling.h"

#include <hunspell/hunspell.hxx>

#include <filesystem>
#include <unordered_map>

#include "platform/files/dictionary_letters.h"
#include "platform/files/folders.h"

namespace fv {

namespace {

class DictionarySpeller : public Speller {
 public:
  DictionarySpeller(const std::string& rules, const std::string& words)
      : dictionary_(rules.c_str(), words.c_str()), letters_(dictionary_.get_dict_encoding()) {}

  bool usable() const { return letters_.known(); }

  bool check(std::string_view word) override {
    const auto [known, isNew] = answers_.try_emplace(std::string(word));
    if (isNew) {
      const auto text = letters_.toDictionary(word);
      known->second = text && dictionary_.spell(*text);
    }
    return known->second;
  }

  std::vector<std::string> suggestions(std::string_view word) override {
    const auto text = letters_.toDictionary(word);
    return text ? shown(dictionary_.suggest(*text)) : std::vector<std::string>();
  }

  std::vector<std::string> stems(std::string_view word) override {
    const auto text = letters_.toDictionary(word);
    return text ? shown(dictionary_.stem(*text)) : std::vector<std::string>();
  }

  void add(std::string_view word) override {
    if (const auto text = letters_.toDictionary(word)) dictionary_.add(*text);
    answers_.clear();  // a word may be right in other forms too now
  }

 private:
  std::vector<std::string> shown(const std::vector<std::string>& words) const {
    std::vector<std::string> shown;
    for (const std::string& word : words) {
      if (const auto letters = letters_.toPage(word)) shown.push_back(*letters);
    }
    return shown;
  }

  Hunspell dictionary_;
  DictionaryLetters letters_;
  std::unordered_map<std::string, bool> answers_;
};

std::map<std::string, std::string> dictionaries() {
  auto found = installedDictionaries("hunspell", "", ".dic");
  // One without its rules is of no use; those of hyphens lie here too on some desktops.
  std::erase_if(found, [](const auto& dictionary) {
    return dictionary.first.starts_with("hyph_") ||
           !std::filesystem::exists(std::filesystem::path(dictionary.second).replace_extension(".aff"));
  });
  return found;
}

}  // namespace

std::vector<std::string> spellingLanguages() {
  std::vector<std::string> languages;
  for (const auto& [language, path] : dictionaries()) languages.push_back(language);
  return languages;
}

std::unique_ptr<Speller> openSpeller(std::string_view language) {
  const std::string words = dictionaryFor(language, dictionaries());
  return words.empty() ? nullptr : openSpellingFile(words);
}

std::unique_ptr<Speller> openSpellingFile(const std::string& words) {
  if (!fileExists(words)) return nullptr;
  auto speller = std::make_unique<DictionarySpeller>(std::filesystem::path(words).replace_extension(".aff"), words);
  if (!speller->usable()) return nullptr;
  return speller;
}

}  // namespace fv
