/*
 * Finds the breaks in a word with libhyphen and leads a word that a break has respelled back to
 * its first spelling. A word is lowered and put into the dictionary's letters, the library marks
 * the breaks, and changes to the spelling are brought back to the page and fitted into the word as
 * it was given. The way back tries the respellings collected from the patterns and lets the way
 * forth confirm each guess. The hyphenator owns the library's dictionary from its construction to
 * its end.
 */
#include "platform/files/hyphenation.h"

#include <hyphen.h>

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "platform/files/code_page.h"
#include "platform/files/dictionary_letters.h"
#include "platform/files/hyphenation_patterns.h"

namespace fv {

namespace {

// The word with a part replaced. New letters are capitals where all they replace are.
std::string withPart(std::string_view word, std::size_t start, std::size_t count, std::string part) {
  const std::string_view old = word.substr(start, count);
  if (!old.empty() && loweredLetters(old) != old && std::all_of(old.begin(), old.end(), [](char letter) {
        return std::uint8_t(letter) == upperCase(std::uint8_t(letter));
      })) {
    for (char& letter : part) letter = char(upperCase(std::uint8_t(letter)));
  }
  return std::string(word.substr(0, start)) + part + std::string(word.substr(start + count));
}

// What a break does to the letters around it, as "ff" to "ff" and "f".
struct Respelling {
  std::string original;
  std::string before;
  std::string after;
  friend bool operator==(const Respelling&, const Respelling&) = default;
};

// Takes over patterns.dictionary and frees it. dictionary_ has to stay declared before letters_,
// which is built from it.
class DictionaryHyphenator : public Hyphenator {
 public:
  explicit DictionaryHyphenator(const HyphenationPatterns& patterns)
      : dictionary_(patterns.dictionary), letters_(dictionary_->utf8 ? "UTF-8" : dictionary_->cset) {
    for (const ChangedBreak& rule : patterns.changed) addRespelling(rule);
  }
  ~DictionaryHyphenator() override { hnj_hyphen_free(dictionary_); }

  bool usable() const { return letters_.known(); }

  WordBreaks breaks(std::string_view word) override;
  std::string originalSpelling(std::string_view changedWord, BreakPoints points) override;

 private:
  void addRespelling(const ChangedBreak& rule);

  HyphenDict* dictionary_;
  DictionaryLetters letters_;
  std::vector<Respelling> respellings_;
};

// Positions count letters of the page, one byte each, even where the dictionary is in UTF-8 and
// the text handed over is longer than the word.
WordBreaks DictionaryHyphenator::breaks(std::string_view word) {
  WordBreaks breaks;
  if (word.empty() || word.size() > MaxLetters) return breaks;
  const std::optional<std::string> text = letters_.toDictionary(loweredLetters(word));
  if (!text) return breaks;

  // The library asks for room for five bytes more than the word has.
  std::string hyphens(text->size() + 5, '\0');
  char** replacements = nullptr;
  int *positions = nullptr, *cuts = nullptr;
  const int failed = hnj_hyphen_hyphenate2(dictionary_, text->c_str(), int(text->size()), hyphens.data(), nullptr,
                                           &replacements, &positions, &cuts);
  // Stops before the last letter, as no line can break behind the end of a word. An odd level
  // allows a break, an even one forbids it.
  for (std::size_t i = 0; !failed && i + 1 < word.size(); ++i) {
    if (hyphens[i] % 2 == 0) continue;
    if (!replacements || !replacements[i]) {
      breaks.points |= breakAfter(int(i) + 1);
      continue;
    }
    const std::optional<std::string> part = letters_.toPage(replacements[i]);
    const std::size_t hyphen = part ? part->find('=') : std::string::npos;
    // In "Schiffahrt" the break is at i = 4 with position 1 and cut 2, so start is 4. "ff=f"
    // replaces the two letters there: the word becomes "Schifffahrt", and its break stands after
    // letter 4 + 2 = 6.
    const int start = int(i) + 1 - positions[i];
    if (hyphen == std::string::npos || start < 0 || cuts[i] < 0 || std::size_t(start + cuts[i]) > word.size()) continue;
    const std::string joined = part->substr(0, hyphen) + part->substr(hyphen + 1);
    const std::string changed = withPart(word, std::size_t(start), std::size_t(cuts[i]), joined);
    // BreakPoints has no bits for a longer word.
    if (changed.size() <= MaxLetters) breaks.changed.push_back({changed, breakAfter(start + int(hyphen))});
  }
  // The library allocates these arrays and leaves them to the caller, with a place for each byte
  // of its text, not for each letter of the word. They are freed after a failure too.
  for (std::size_t i = 0; replacements && i < text->size(); ++i) std::free(replacements[i]);
  std::free(replacements);
  std::free(positions);
  std::free(cuts);
  return breaks;
}

// Many patterns can make the same change, so each is kept once. One that the page can't express is
// dropped, since no word here could show it.
void DictionaryHyphenator::addRespelling(const ChangedBreak& rule) {
  const auto original = letters_.toPage(rule.original);
  const auto before = letters_.toPage(rule.before), after = letters_.toPage(rule.after);
  if (!original || !before || !after) return;
  const Respelling respelling{*original, *before, *after};
  if (std::ranges::find(respellings_, respelling) == respellings_.end()) respellings_.push_back(respelling);
}

// Looks at each allowed point for a respelling whose halves meet there. "Schifffahrt" with point 6
// has "ff" before it and "f" behind it, which gives "Schiffahrt". The letters alone prove little,
// so the result counts only if breaks() turns it into the same word with the same point.
std::string DictionaryHyphenator::originalSpelling(std::string_view changedWord, BreakPoints points) {
  if (changedWord.size() > MaxLetters) return {};
  const std::string lower = loweredLetters(changedWord);
  for (std::size_t at = 1; at < changedWord.size(); ++at) {
    if (!(points & breakAfter(int(at)))) continue;
    for (const Respelling& respelling : respellings_) {
      const std::size_t before = respelling.before.size(), count = before + respelling.after.size();
      if (before > at || lower.compare(at - before, count, respelling.before + respelling.after) != 0) continue;
      const std::string original = withPart(changedWord, at - before, count, respelling.original);
      for (const ChangedSpelling& changed : breaks(original).changed) {
        if (changed.points == breakAfter(int(at)) && loweredLetters(changed.word) == lower) return original;
      }
    }
  }
  return {};
}

std::map<std::string, std::string> dictionaries() { return installedDictionaries("hyphen", "hyph_", ".dic"); }

}  // namespace

std::unique_ptr<Hyphenator> openHyphenator(std::string_view language) {
  const std::string path = dictionaryFor(language, dictionaries());
  return path.empty() ? nullptr : openHyphenationFile(path);
}

std::unique_ptr<Hyphenator> openHyphenationFile(const std::string& path) {
  const HyphenationPatterns patterns = loadHyphenationPatterns(path);
  if (!patterns.dictionary) return nullptr;
  auto hyphenator = std::make_unique<DictionaryHyphenator>(patterns);
  // The hyphenator already owns the dictionary, so leaving here frees it.
  if (!hyphenator->usable()) return nullptr;
  return hyphenator;
}

}  // namespace fv
