/*
 * Answers questions about single English words from short tables and from how words begin or end,
 * without a dictionary of its own. partner() reads a table of pairs both ways for otherNumber(),
 * which for words outside the tables swaps the ending and lets its caller's isWord judge the
 * result. The table of verbs serves verbBehind() as well, so a row added there changes both.
 * Nothing is remembered between calls, as the tables are constant, and an empty answer means that
 * there is nothing to suggest.
 */
#include "writing/proofing/english_words.h"

#include <algorithm>
#include <cctype>
#include <set>
#include <utility>

#include "platform/files/dictionary_letters.h"

namespace fv {

using WordSet = std::set<std::string_view>;
using Pairs = std::span<const std::pair<std::string_view, std::string_view>>;

static bool isVowel(char letter) { return std::string_view("aeiou").find(letter) != std::string_view::npos; }
static bool startsWithAny(std::string_view word, std::initializer_list<std::string_view> starts) {
  return std::ranges::any_of(starts, [word](std::string_view start) { return word.starts_with(start); });
}

// ---- "a" and "an"

// Letters are called by their names ("an MP"), but for those that many read as a word ("a NATO plan", "an LP").
static Article articleBeforeCapitals(char first) {
  if (std::string_view("AEIO").find(first) != std::string_view::npos) return Article::An;
  return std::string_view("FHLMNRSXU").find(first) != std::string_view::npos ? Article::Either : Article::A;
}

Article articleBefore(std::string_view text) {
  const std::string word = loweredLetters(text);
  // The text may be empty: word[0] is then the closing zero, which is no digit, and the check of
  // the size below answers Either.
  if (std::isdigit(std::uint8_t(word[0]))) {
    const std::string_view number = std::string_view(word).substr(0, word.find_first_not_of("0123456789"));
    // Only the digits up to the first other sign count, so "11th" and "11,000" both leave "11".
    // Two digits or five, as in "18000", are spoken with eleven or eighteen in front; "110" and
    // "1800" are not taken so and get "a". A leading 8, as in "80", is enough by itself.
    const bool eleven =
        (number.starts_with("11") || number.starts_with("18")) && (number.size() == 2 || number.size() == 5);
    return word[0] == '8' || eleven ? Article::An : Article::A;
  }
  if (word.size() < 2) return Article::Either;
  const bool capitals = std::ranges::none_of(text, [](char letter) { return std::islower(std::uint8_t(letter)); });
  if (capitals) return articleBeforeCapitals(text[0]);
  if (startsWithAny(word, {"hour", "honest", "honor", "honour", "heir"})) return Article::An;
  if (startsWithAny(word, {"herb", "histor", "hotel", "hallucin", "habitual", "heroic"})) return Article::Either;
  // Has to come before the list below, as the first that fits decides: "unintended" meets "unin"
  // here and gets "an", before the shorter "uni", meant for "uniform", could give it "a". Likewise
  // "onerous" meets "oner" before "one".
  if (startsWithAny(word, {"unin", "unim", "unid", "oner"})) return Article::An;
  // Written with a vowel but spoken with a consonant: "useful", "European", "once".
  const bool soundsOtherwise =
      startsWithAny(word, {"uni", "unanim", "use", "usu", "usa", "usi", "eu", "ewe", "one", "once", "ubi", "uto", "uti",
                           "uter", "ura", "ure", "uri", "uku", "u-"});
  return isVowel(word[0]) && !soundsOtherwise ? Article::An : Article::A;
}

// ---- Confused words

std::span<const ConfusedPair> confusedPairs() {
  // Static, since the span that is returned only points into it. A word may stand in several
  // pairs, as "their" does, so whoever wants all its rivals has to read to the end.
  static constexpr ConfusedPair Pairs[] = {
      {"its", "it's"},      {"your", "you're"},   {"their", "there"},      {"there", "they're"}, {"their", "they're"},
      {"whose", "who's"},   {"lose", "loose"},    {"quite", "quiet"},      {"here", "hear"},     {"now", "know"},
      {"no", "know"},       {"past", "passed"},   {"accept", "except"},    {"piece", "peace"},   {"advice", "advise"},
      {"affect", "effect"}, {"to", "too", false}, {"then", "than", false}, {"of", "have", false}};
  return Pairs;
}

// ---- Numbers

static constexpr std::pair<std::string_view, std::string_view> Verbs[] = {
    {"is", "are"},        {"was", "were"},     {"has", "have"},       {"does", "do"},
    {"doesn't", "don't"}, {"isn't", "aren't"}, {"wasn't", "weren't"}, {"hasn't", "haven't"}};

// Reads either way: "are" finds "is" as "is" finds "are". The answer points into the table and
// lives as long as that does.
static std::string_view partner(Pairs pairs, std::string_view word) {
  for (const auto& [one, several] : pairs) {
    if (word == one) return several;
    if (word == several) return one;
  }
  return {};
}

// Tells that number matters near such a word, not which number: "this" and "these" count alike.
static bool tellsNumber(std::string_view word) {
  static const WordSet Words{"a",       "an",    "one",   "each",  "every", "this", "another", "two",  "three",
                             "four",    "five",  "six",   "seven", "eight", "nine", "ten",     "many", "few",
                             "several", "these", "those", "both",  "all",   "most", "he",      "she",  "it",
                             "they",    "we",    "you",   "i",     "who",   "that", "which"};
  return Words.contains(word);
}

// The order of the tests matters: "cities" gives "city" and "boxes" gives "box" before a mere "s"
// is cut, "glass" and "bus" give nothing, and only then does "houses" give "house". The result may
// be no word at all ("shoes" gives "sho"), so otherNumber() asks isWord. It also refuses words of
// under three letters, which the look at the last letter but one relies on.
static std::string endedOtherwise(const std::string& word) {
  const auto without = [&](std::size_t count) { return word.substr(0, word.size() - count); };
  const auto endsWith = [&](std::initializer_list<std::string_view> ends) {
    return std::ranges::any_of(ends, [&](std::string_view end) { return word.ends_with(end); });
  };
  if (word.ends_with("ies")) return without(3) + 'y';
  if (endsWith({"ches", "shes", "sses", "xes", "oes"})) return without(2);
  if (endsWith({"ss", "us", "is"})) return {};
  if (word.ends_with('s')) return without(1);
  if (word.ends_with('y') && !isVowel(word[word.size() - 2])) return without(1) + "ies";
  return word + (endsWith({"ch", "sh", "x"}) ? "es" : "s");
}

std::vector<std::string> otherNumber(const std::string& word, std::string_view before, std::string_view beforeThat,
                                     const std::function<bool(std::string_view)>& isWord) {
  static constexpr std::pair<std::string_view, std::string_view> Always[] = {{"this", "these"}, {"go", "goes"}};
  static constexpr std::pair<std::string_view, std::string_view> Odd[] = {{"man", "men"},        {"woman", "women"},
                                                                          {"child", "children"}, {"person", "people"},
                                                                          {"foot", "feet"},      {"tooth", "teeth"}};
  // They have a form with "s", which is another word or hardly ever meant.
  static const WordSet Fixed{"where", "when", "what", "how",   "why",     "new",   "old",    "after", "before", "full",
                             "must",  "can",  "may",  "might", "will",    "would", "should", "could", "but",    "and",
                             "or",    "for",  "from", "with",  "own",     "same",  "other",  "first", "last",   "next",
                             "good",  "best", "more", "most",  "less",    "much",  "only",   "just",  "also",   "very",
                             "then",  "than", "not",  "now",   "here",    "there", "over",   "under", "up",     "down",
                             "out",   "off",  "on",   "in",    "at",      "by",    "to",     "of",    "into",   "such",
                             "many",  "few",  "free", "open",  "thought", "you",   "who"};
  static const WordSet Owners{"the", "my", "your", "his", "her", "our", "their"};
  // Answered whatever stands before them, and ahead of the check for length, which would turn "is"
  // and "go" away.
  for (const Pairs pairs : {Pairs(Verbs), Pairs(Always)}) {
    if (const std::string_view found = partner(pairs, word); !found.empty()) return {std::string(found)};
  }
  // An owner counts only two words back: in "the dog bark" it makes "bark" worth a look and
  // "barks" is offered, whereas "dog", right behind "the", is left alone, as either number fits
  // there.
  const bool near = tellsNumber(before) || tellsNumber(beforeThat) || Owners.contains(beforeThat);
  if (word.size() < 3 || Fixed.contains(word) || !near) return {};
  // Before the endings, which would make "mans" of "man".
  if (const std::string_view found = partner(Odd, word); !found.empty()) return {std::string(found)};
  std::string other = endedOtherwise(word);
  return !other.empty() && isWord(other) ? std::vector{other} : std::vector<std::string>();
}

std::string_view verbBehind(std::string_view pronoun, std::string_view verb) {
  static const WordSet One{"he", "she", "it"}, Several{"they", "we", "you", "i"};
  // "am" is in no row of Verbs, so it is settled ahead of the loop.
  if (pronoun == "i" && (verb == "is" || verb == "are")) return "am";
  for (const auto& [one, several] : Verbs) {
    // "they is" meets the row of "is" and "are" and gives "are"; "she have" gives "has". "do"
    // passes behind he, she and it, as in "does she do it", and so does "i was", though "i"
    // otherwise goes with the second column.
    if (One.contains(pronoun) && verb == several && verb != "do") return one;
    if (Several.contains(pronoun) && verb == one && !(pronoun == "i" && verb == "was")) return several;
  }
  return {};
}

}  // namespace fv
