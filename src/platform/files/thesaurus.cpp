#include "platform/files/thesaurus.h"

#include <cstdio>  // the next header needs it
#include <mythes.hxx>

#include <filesystem>

#include "platform/files/dictionary_letters.h"
#include "platform/files/folders.h"
#include "platform/files/spelling.h"

namespace fv {

namespace {

class CollectedThesaurus : public Thesaurus {
 public:
  CollectedThesaurus(const std::string& index, const std::string& texts, std::unique_ptr<Speller> speller)
      : collection_(index.c_str(), texts.c_str()),
        letters_(collection_.get_th_encoding() ? collection_.get_th_encoding() : ""),
        speller_(std::move(speller)) {}

  bool usable() const { return letters_.known(); }

  std::vector<Meaning> look(std::string_view word) override {
    const std::string lower = loweredLetters(word);
    std::vector<Meaning> found = entry(lower);
    constexpr std::size_t Short = 3;  // "is" is no "i", nor "has" a "ha"
    if (!found.empty() || !speller_ || lower.size() <= Short) return found;
    for (const std::string& stem : speller_->stems(lower)) {
      found = entry(loweredLetters(stem));
      if (!found.empty()) break;
    }
    return found;
  }

 private:
  std::vector<Meaning> entry(const std::string& word);

  MyThes collection_;
  DictionaryLetters letters_;
  std::unique_ptr<Speller> speller_;
};

std::vector<Meaning> CollectedThesaurus::entry(const std::string& word) {
  std::vector<Meaning> found;
  const auto text = letters_.toDictionary(word);
  if (!text) return found;
  mentry* entries = nullptr;
  const int count = collection_.Lookup(text->c_str(), int(text->size()), &entries);
  for (int i = 0; i < count; ++i) {
    // The library puts the part of speech before the first synonym: "(noun) house".
    const std::string_view definition = entries[i].defn;
    const std::size_t end = definition.starts_with('(') ? definition.find(')') : std::string_view::npos;
    Meaning meaning;
    if (end != std::string_view::npos)
      meaning.partOfSpeech = letters_.toPage(definition.substr(1, end - 1)).value_or("");
    for (int j = 0; j < entries[i].count; ++j) {
      if (const auto synonym = letters_.toPage(entries[i].psyns[j])) meaning.synonyms.push_back(*synonym);
    }
    if (!meaning.synonyms.empty()) found.push_back(std::move(meaning));
  }
  collection_.CleanUpAfterLookup(&entries, count);
  return found;
}

}  // namespace

std::unique_ptr<Thesaurus> openThesaurus(std::string_view language) {
  const std::string texts = dictionaryFor(language, installedDictionaries("mythes", "th_", "_v2.dat"));
  return texts.empty() ? nullptr : openThesaurusFile(texts, openSpeller(language));
}

std::unique_ptr<Thesaurus> openThesaurusFile(const std::string& texts, std::unique_ptr<Speller> speller) {
  const std::string index = std::filesystem::path(texts).replace_extension(".idx");
  if (!fileExists(texts) || !fileExists(index)) return nullptr;
  auto thesaurus = std::make_unique<CollectedThesaurus>(index, texts, std::move(speller));
  if (!thesaurus->usable()) return nullptr;
  return thesaurus;
}

}  // namespace fv
