#include "docfile/proof_language.h"

#include <algorithm>
#include <map>
#include <memory>

#include "docfile/personal_words.h"
#include "docfile/preferences.h"
#include "model/publication.h"
#include "platform/desktop/locale_formats.h"
#include "platform/files/spelling.h"
#include "shared/session.h"
#include "text/story_codes.h"
#include "text/word_breaks.h"

namespace fv {

static constexpr std::size_t LongestWord = 64;

namespace {
struct Proofing {
  std::vector<ProofLanguage> languages;
  std::map<std::string, std::unique_ptr<Speller>> spellers;  // opened when first asked for
  std::string hyphenation;                                   // the language that was asked for; empty: the user's
};
Proofing& proofing() { return session().part<Proofing>(); }
}  // namespace

const std::vector<ProofLanguage>& proofLanguages() {
  std::vector<ProofLanguage>& languages = proofing().languages;
  if (languages.empty()) {
    for (const std::string& tag : spellingLanguages()) languages.push_back({tag, languageName(tag)});
    std::ranges::sort(languages, {}, &ProofLanguage::name);
  }
  return languages;
}

// ---- As a number

std::uint32_t languageWord(std::string_view tag) {
  if (tag.size() < 2 || (tag.size() > 2 && tag[2] != '_' && tag[2] != '-')) return 0;
  const auto place = [](char letter) { return std::uint32_t(letter - 'a'); };
  std::uint32_t word = 64 + 26 * place(tag[0]) + place(tag[1]);
  if (tag.size() >= 5) word |= std::uint32_t(std::uint8_t(tag[3])) << 16 | std::uint32_t(std::uint8_t(tag[4])) << 24;
  return word;
}

std::string languageTagOf(std::uint32_t word) {
  const std::uint32_t code = word & 0xFFF;
  if (code < 64 || code >= 64 + 26 * 26) return {};
  std::string tag{char('a' + (code - 64) / 26), char('a' + (code - 64) % 26)};
  if (word >> 16 & 0xFF) tag += {'_', char(word >> 16 & 0xFF), char(word >> 24)};
  return tag;
}

// ---- The one in force

static const ProofLanguage* findLanguage(std::string_view nameOrTag) {
  std::string tag(nameOrTag);
  std::ranges::replace(tag, '-', '_');
  const auto& all = proofLanguages();
  auto found = std::ranges::find_if(
      all, [&](const ProofLanguage& language) { return language.name == nameOrTag || language.tag == tag; });
  // Another country's dictionary serves, too.
  if (found == all.end() && tag.size() >= 2) {
    found = std::ranges::find_if(
        all, [&](const ProofLanguage& language) { return language.tag.starts_with(tag.substr(0, 2)); });
  }
  return found == all.end() ? nullptr : &*found;
}

std::string proofLanguageOf(const Publication* publication) {
  const std::string stored = publication ? languageTagOf(publication->proofLanguage) : std::string();
  // A desktop without a language speaks English.
  for (const std::string& wanted : {stored, programOptions().language, languageTag(), std::string("en_US")}) {
    const ProofLanguage* language = wanted.empty() ? nullptr : findLanguage(wanted);
    if (language) return language->tag;
  }
  return {};
}

void setProofLanguage(Publication& publication, std::string_view tag) {
  publication.proofLanguage = languageWord(tag);
  MarkModified();
  hyphenateAs(publication);
}

void hyphenateAs(const Publication& publication) {
  const std::string wanted = languageTagOf(publication.proofLanguage);
  if (wanted == proofing().hyphenation) return;
  proofing().hyphenation = wanted;
  wanted.empty() ? hyphenateInUsersLanguage() : setHyphenator(openHyphenator(wanted));
}

Speller* speller() {
  const std::string language = proofLanguageOf(openPublication());
  if (language.empty()) return nullptr;
  const auto [entry, isNew] = proofing().spellers.try_emplace(language);
  if (isNew && (entry->second = openSpeller(language))) {
    for (const std::string& word : personalWords(languageWord(language))) entry->second->add(word);
  }
  return entry->second.get();
}

// ---- Words

std::string GetCheckedWordForm(std::string_view text) {
  const auto belongs = [](char letter) {
    const std::uint8_t character = std::uint8_t(letter);
    return isLetter(character) || characterClass(character) == CharacterClass::Digit;
  };
  const auto first = std::ranges::find_if(text, belongs);
  const auto last = std::find_if(text.rbegin(), text.rend(), belongs).base();
  std::string word = first < last ? std::string(first, last) : std::string();
  std::erase_if(word, [](char letter) { return std::uint8_t(letter) < ' '; });  // marks of the story editor
  return word;
}

// "U.S", "e.g": single letters with stops between them.
static bool isInitials(std::string_view word) {
  for (std::size_t i = 0; i < word.size(); ++i) {
    if (i % 2 == 0 ? !isLetter(std::uint8_t(word[i])) : word[i] != '.') return false;
  }
  return word.size() % 2 == 1;
}

// "fsf.org", "http:"; what stands behind a slash comes as a word of its own.
static bool isAddress(std::string_view text) {
  constexpr std::string_view Starts[] = {"www.", "http:", "https:", "ftp:", "mailto:"};
  if (text.find('@') != std::string_view::npos) return true;
  if (std::ranges::any_of(Starts, [text](std::string_view start) { return text.starts_with(start); })) return true;
  for (std::size_t stop = text.find('.', 1); stop < text.size() - 1; stop = text.find('.', stop + 1)) {
    const bool joins =
        isLetter(std::uint8_t(text[stop - 1])) && characterClass(std::uint8_t(text[stop + 1])) == CharacterClass::Small;
    if (joins) return true;
  }
  return false;
}

// "License(s)" is two words for a dictionary.
static bool arePartsRight(Speller& dictionary, std::string_view word) {
  const auto joins = [](char letter) {
    return isLetter(std::uint8_t(letter)) ||
           std::string_view("0123456789-'\x92").find(letter) != std::string_view::npos;
  };
  for (auto at = word.begin(); at != word.end();) {
    const auto end = std::find_if_not(at, word.end(), joins);
    if (end == word.end() && at == word.begin()) return false;  // one part: it was looked up
    if (end - at > 1 && !dictionary.check({at, end})) return false;
    at = end == word.end() ? end : end + 1;
  }
  return true;
}

bool isSpeltRight(std::string_view text) {
  const std::string word = GetCheckedWordForm(text);
  const bool hasLetter = std::ranges::any_of(word, [](char letter) { return isLetter(std::uint8_t(letter)); });
  Speller* const dictionary = hasLetter && !isAddress(text.substr(text.find(word))) && word.size() <= LongestWord ? speller() : nullptr;
  if (!dictionary || dictionary->check(word)) return true;
  const std::size_t end = text.find(word) + word.size();
  const bool hasStop = end < text.size() && text[end] == '.';  // "etc." is a word with it
  return (hasStop && (isInitials(word) || dictionary->check(word + '.'))) || arePartsRight(*dictionary, word);
}

}  // namespace fv
