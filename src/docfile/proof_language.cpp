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

bool isSpeltRight(std::string_view text) {
  const std::string word = GetCheckedWordForm(text);
  const bool hasLetter = std::ranges::any_of(word, [](char letter) { return isLetter(std::uint8_t(letter)); });
  const bool isAddress = text.find('@') != std::string_view::npos || text.starts_with("www.");
  Speller* const dictionary = hasLetter && !isAddress && word.size() <= LongestWord ? speller() : nullptr;
  if (!dictionary || dictionary->check(word)) return true;
  // "etc." is a word with its full stop, and a letter with one an initial.
  const std::size_t end = text.find(word) + word.size();
  const bool hasStop = end < text.size() && text[end] == '.';
  return hasStop && (word.size() == 1 || dictionary->check(word + '.'));
}

}  // namespace fv
