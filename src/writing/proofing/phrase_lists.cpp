/*
 * Looks for listed phrases in a sentence and makes an error with ready replacements of each one
 * found. The lists are kept in the session by language, the longest phrase first, so findPhrases()
 * takes the longest that fits at the beginning of a word and goes on behind it. errorOf() turns
 * the advice into alternatives, or has leaveOut() widen the range when the phrase is to go.
 * Phrases are compared with a folded copy but places are used in the sentence itself, so both must
 * have the same length.
 */
#include "writing/proofing/phrase_lists.h"

#include <algorithm>
#include <map>

#include "docfile/proof_language.h"
#include "model/shown_page.h"
#include "platform/files/dictionary_letters.h"
#include "shared/letter_case.h"
#include "shared/session.h"
#include "shared/strings.h"
#include "shared/word_letters.h"
#include "writing/proofing/rule_files.h"

namespace fv {

namespace {

struct Phrase {
  std::string text;    // in small letters
  std::string advice;  // alternatives between "|"; "-": the sentence is better without it
  bool hasCapital = false;
  int number = 0;  // stays the same when the list grows
};

struct PhraseLists {
  std::map<std::string, std::vector<Phrase>, std::less<>> languages;  // the longest first
};

}  // namespace

// An FNV-1a hash of the phrase's own letters: its row may move within the file, but a changed
// letter gives another number, and an ignored rule no longer matches. The shift keeps the result
// from being negative.
static int numberOf(std::string_view text) {
  std::uint32_t number = 2166136261u;
  for (const char letter : text) number = (number ^ std::uint8_t(letter)) * 16777619u;
  return int(number >> 1);
}

static const std::vector<Phrase>& phrases(const std::string& language) {
  auto& languages = session().part<PhraseLists>().languages;
  if (!languages.empty()) return languages[language];
  for (const auto& row : rowsOfRuleFile("phrases.tsv", 3)) {
    const std::string text = latinOfUtf8(row[1]);
    if (text.empty()) continue;
    languages[row[0]].push_back({loweredLetters(text), latinOfUtf8(row[2]), beginsWithCapital(text), numberOf(text)});
  }
  // Stable, so of two phrases of equal length the earlier row is tried first.
  for (auto& [name, list] : languages)
    std::ranges::stable_sort(list, std::greater(), [](const Phrase& phrase) { return phrase.text.size(); });
  return languages[language];
}

// The phrase goes with a comma behind it, and the next word begins the sentence if the phrase did.
static void leaveOut(std::string_view sentence, bool capital, ProofError& error) {
  const auto isPart = [](char letter) { return isGap(letter) || letter == ','; };
  const auto start = sentence.begin() + error.start, end = start + error.length;
  const auto next = std::find_if_not(end, sentence.end(), isPart),
             nextEnd = std::find_if_not(next, sentence.end(), isWordLetter);
  const std::string word(next, nextEnd);
  // In "Basically, it works" the next word is "it", so "It" replaces places 0 to 12. Where no word
  // follows, the phrase is deleted instead.
  error.deletes = word.empty();
  if (!error.deletes) error.alternatives = {capital ? withCapital(word) : word};
  // A deletion also takes the blanks and commas before the phrase: in "It works, basically." it
  // starts at 8 rather than 10 and is 11 long, which leaves "It works."
  const auto from =
      error.deletes ? std::find_if_not(std::reverse_iterator(start), sentence.rend(), isPart).base() : start;
  error.replacedStart = int(from - sentence.begin());
  error.replacedLength = int((error.deletes ? end : nextEnd) - from);
}

static ProofError errorOf(const Phrase& phrase, std::string_view sentence, int start, bool first) {
  ProofError error{.kind = 160, .rule = phrase.number, .start = start, .length = int(phrase.text.size())};
  // A German noun has its capital anywhere.
  const bool capital = beginsWithCapital(sentence.substr(std::size_t(start))) && (first || !phrase.hasCapital);
  std::string_view left = phrase.advice;
  if (left == "-") {
    leaveOut(sentence, capital, error);
    return error;
  }
  // ", weil": the comma joins the word before, unless one stands there or the sentence begins.
  if (left.starts_with(", ") && start > 1 && sentence[std::size_t(start) - 1] == ' ' &&
      isWordLetter(sentence[std::size_t(start) - 2])) {
    // A phrase at 10 with five letters gets the range from 9 with length 6, so the comma takes the
    // place of the blank.
    error.replacedStart = start - 1;
    error.replacedLength = error.length + 1;
  } else if (left.starts_with(", ")) {
    left.remove_prefix(2);
  }
  while (!left.empty()) {
    const std::string_view advice = left.substr(0, left.find('|'));
    // Nothing stands behind the last advice, hence the min(): "a|b" loses two signs, then one.
    left.remove_prefix(std::min(advice.size() + 1, left.size()));
    std::string& text =
        error.alternatives.emplace_back(capital ? withCapital(std::string(advice)) : std::string(advice));
    if (phrase.text.ends_with('\'') && !text.ends_with('\'')) text += ' ';  // "dans le but d'aider", "pour aider"
  }
  return error;
}

void findPhrases(std::string_view sentence, std::span<const SentenceWord> words, std::vector<ProofError>& errors) {
  std::string folded = loweredLetters(sentence);
  std::ranges::replace(folded, '\x92', '\'');
  std::ranges::replace_if(folded, isGap, ' ');
  const auto standsAt = [&](const Phrase& phrase, std::size_t at) {
    const std::size_t end = at + phrase.text.size();
    // A phrase must not end inside a longer word, but behind an apostrophe the next word follows
    // directly.
    const bool ends = end >= folded.size() || phrase.text.ends_with('\'') || !isWordLetter(folded[end]);
    return ends && std::string_view(folded).substr(at).starts_with(phrase.text);
  };
  const std::vector<Phrase>& all = phrases(proofLanguageOf(openPublication()).substr(0, 2));
  for (std::size_t at = 0; at < folded.size(); ++at) {
    // Only the beginning of a word is tried, so no phrase is found in the middle of one.
    if (!isWordLetter(folded[at]) || (at > 0 && isWordLetter(folded[at - 1]))) continue;
    const auto found = std::ranges::find_if(all, [&](const Phrase& phrase) { return standsAt(phrase, at); });
    if (found == all.end()) continue;
    // The first entry tells whether the phrase begins the sentence, so words must not be empty
    // once one is found.
    errors.push_back(errorOf(*found, sentence, int(at), int(at) == words[0].start));
    // To the last letter of the phrase; the loop's own step leads past it, so the phrases found do
    // not overlap.
    at += found->text.size() - 1;
  }
}

}  // namespace fv
