// What dictionaries of words, hyphens and synonyms share: where they lie on this computer, and their letters.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace fv {

// A dictionary's letters against those of the page (Windows Latin-1). None for a text that has others.
class DictionaryLetters {
 public:
  explicit DictionaryLetters(const std::string& characterSet);
  ~DictionaryLetters();
  DictionaryLetters(const DictionaryLetters&) = delete;
  DictionaryLetters& operator=(const DictionaryLetters&) = delete;

  bool known() const;
  std::optional<std::string> toDictionary(std::string_view text) const;
  std::optional<std::string> toPage(std::string_view text) const;

 private:
  void* toDictionary_;  // as iconv gives them
  void* toPage_;
};

std::string loweredLetters(std::string_view word);

// Of a kind, by language ("de_DE", "fr"), from the folders in which the desktop keeps data; the first of a name counts.
// A file is called beginning + language + end, as "hyph_" and ".dic".
std::map<std::string, std::string> installedDictionaries(std::string_view folder, std::string_view beginning,
                                                         std::string_view end);

// That of the language, else of the language without its country, else of another country. Empty when there is none.
std::string dictionaryFor(std::string_view language, const std::map<std::string, std::string>& installed);

}  // namespace fv
