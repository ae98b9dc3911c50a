#include "writing/proofing/english_grammar.h"

#include <algorithm>
#include <chrono>
#include <initializer_list>
#include <memory>
#include <optional>

#include "docfile/proof_language.h"
#include "model/shown_page.h"
#include "platform/files/dictionary_letters.h"
#include "platform/files/sentence_parser.h"
#include "shared/letter_case.h"
#include "shared/session.h"
#include "shared/story_signs.h"
#include "writing/proofing/english_words.h"

namespace fv {

namespace {

enum Kind { RepeatedWord = 4, Agreement = 60, Confusion = 61, WrongArticle = 62 };

struct EnglishParser {
  std::optional<std::unique_ptr<SentenceParser>> parser;  // none while nobody has asked
};

using List = std::initializer_list<std::string_view>;
bool isIn(std::string_view word, List list) { return std::ranges::find(list, word) != list.end(); }

}  // namespace

static SentenceParser* parser() {
  auto& parser = session().part<EnglishParser>().parser;
  if (!parser) parser = openSentenceParser("en");
  return parser->get();
}

bool hasEnglishParser() { return parser() != nullptr; }

static ProofError errorAt(Kind kind, int rule, const SentenceWord& word, std::string_view right) {
  std::string alternative(right);
  if (beginsWithCapital(word.text) && word.text != "I") alternative = withCapital(alternative);
  return {
      .kind = kind, .rule = rule, .start = word.start, .length = int(word.text.size()), .alternatives = {alternative}};
}

static int ruleOf(std::string_view word, std::string_view other) {
  const auto pairs = confusedPairs();
  const auto found = std::ranges::find_if(pairs, [&](const ConfusedPair& pair) {
    return (pair.one == word && pair.other == other) || (pair.one == other && pair.other == word);
  });
  return int(found - pairs.begin()) + 1;
}

// ---- What the word beside it tells

// The word that is right instead of the one in the middle; empty when that may stay.
static std::string_view confusedWith(std::string_view before, std::string_view word, std::string_view next) {
  static constexpr std::string_view Comparing[] = {
      "more",   "less",    "rather",  "other",    "better",   "worse",   "fewer",   "larger",  "smaller",
      "bigger", "greater", "higher",  "lower",    "older",    "younger", "longer",  "shorter", "easier",
      "harder", "faster",  "slower",  "cheaper",  "stronger", "weaker",  "richer",  "poorer",  "closer",
      "nearer", "deeper",  "wider",   "brighter", "darker",   "heavier", "warmer",  "colder",  "simpler",
      "safer",  "nicer",   "happier", "taller",   "smarter",  "quicker", "broader", "newer"};
  if (word == "of" && next != "course" && isIn(before, {"should", "could", "would", "must", "might"})) return "have";
  if (word == "then" && !next.empty() && std::ranges::find(Comparing, before) != std::end(Comparing)) return "than";
  if (word == "its" &&
      isIn(next, {"a", "an", "the", "not", "been", "just", "all", "very", "too", "so", "better", "no"}))
    return "it's";
  if (word == "it's" && next == "own") return "its";
  if (word == "your" && isIn(next, {"a", "an", "the", "not", "going", "welcome", "very", "so", "too", "never"}))
    return "you're";
  if (word == "you're" && next == "own") return "your";
  if (word == "their" &&
      isIn(next, {"is", "are", "was", "were", "will", "has", "have", "isn't", "aren't", "wasn't", "can", "must"}))
    return "there";
  if (word == "to" && isIn(next, {"much", "many", "late", "often", "soon", "bad"}) &&
      isIn(before, {"is", "are", "was", "were", "be", "been", "it's", "that's", "far", "way", "much", "not"}))
    return "too";
  if (word == "know" && next == "matter") return "no";
  return {};
}

static std::string_view articleInstead(const SentenceWord& word, const SentenceWord& next) {
  const std::string_view article = word.lower;
  if (!isIn(article, {"a", "an"})) return {};
  if (word.text == "A" && word.start > 1) return {};  // "Type A errors"
  // It is a letter there, too: "A is for apple".
  if (isIn(next.lower, {"is", "are", "was", "and", "or", "in", "of", "on", "at", "as", "if", "it", "an", "i"}))
    return {};
  const Article right = articleBefore(next.text);
  if (right == Article::Either || (right == Article::An) == (article == "an")) return {};
  return right == Article::An ? "an" : "a";
}

// "Two hour" makes a whole sentence for the parser, because of "a two hour flight".
static bool lacksPlural(std::string_view before, std::string_view word, std::string_view next) {
  const bool several =
      isIn(before, {"two", "three", "four", "five", "six", "seven", "eight", "nine", "ten", "several"});
  const bool ends = next.empty() || isIn(next, {"ago", "later", "before", "after", "and", "but"});
  return several && ends &&
         isIn(word, {"second", "minute", "hour", "day", "week", "month", "year", "mile", "dollar", "time"});
}

static bool beginsClause(std::string_view sentence, std::span<const SentenceWord> words, std::size_t i) {
  if (i == 0 || sentence[std::size_t(words[i - 1].end())] == ',') return true;
  return isIn(words[i - 1].lower, {"but", "because", "when", "while", "so", "then", "what", "before", "after", "since",
                                   "although", "where", "until"});
}

static void findByNeighbors(std::string_view sentence, std::span<const SentenceWord> words,
                            std::vector<ProofError>& errors) {
  const auto joins = [&](std::size_t i) {  // with the next word
    return i + 1 < words.size() && words[i + 1].start == words[i].end() + 1 &&
           sentence[std::size_t(words[i].end())] == ' ';
  };
  for (std::size_t i = 0; i < words.size(); ++i) {
    const std::string_view word = words[i].lower, next = joins(i) ? words[i + 1].lower : std::string_view();
    const std::string_view before = i > 0 && joins(i - 1) ? words[i - 1].lower : std::string_view();
    if (const auto right = confusedWith(before, word, next); !right.empty())
      errors.push_back(errorAt(Confusion, ruleOf(word, right), words[i], right));
    if (lacksPlural(before, word, next)) errors.push_back(errorAt(Agreement, 1, words[i], words[i].lower + 's'));
    if (next.empty()) continue;
    if (const auto right = articleInstead(words[i], words[i + 1]); !right.empty())
      errors.push_back(errorAt(WrongArticle, 1, words[i], right));
    const auto verb = verbBehind(word, next);
    if (!verb.empty() && beginsClause(sentence, words, i)) errors.push_back(errorAt(Agreement, 1, words[i + 1], verb));
  }
}

// ---- What makes a whole sentence

// "The house by the lake." has no verb, and no fault.
static bool isCaption(std::string_view sentence) {
  std::string text = "This is " + std::string(sentence);
  text[8] = loweredLetters(text.substr(8, 1))[0];
  return parser()->parse(text).whole;
}

// Of the forms that these words could have instead, those that make the sentence whole, the likeliest first.
static void findByParser(std::string_view sentence, std::span<const SentenceWord> words,
                         std::vector<ProofError>& errors) {
  constexpr int Neighbors = 2, MostLeftOut = 2;
  constexpr std::chrono::milliseconds LongEnough(300);  // a sentence that takes longer passes as right
  const auto start = std::chrono::steady_clock::now();
  const auto isRight = [](std::string_view word) { return isSpeltRight(openPublication(), word); };
  if (sentence.find(sign::Field) != std::string_view::npos) return;  // which may stand for any words
  if (!parser() || !std::ranges::all_of(words, isRight, &SentenceWord::text)) return;
  const ParsedSentence parsed = parser()->parse(sentence, true);
  if (parsed.whole || parsed.leftOut.empty() || parsed.leftOut.size() > MostLeftOut) return;
  struct Whole {
    ProofError error;
    double cost;
  };
  std::vector<Whole> found;
  const auto attempt = [&](Kind kind, const SentenceWord& word, std::string_view other) {
    ProofError error = errorAt(kind, kind == Confusion ? ruleOf(word.lower, other) : 1, word, other);
    std::string changed(sentence);
    changed.replace(std::size_t(word.start), word.text.size(), error.alternatives[0]);
    const ParsedSentence tried = parser()->parse(changed);
    if (tried.whole) found.push_back({std::move(error), tried.cost});
  };
  const auto isNear = [&](int i) {
    return std::ranges::any_of(parsed.leftOut, [&](int place) {
      const auto word = std::ranges::find_if(
          words, [place](const SentenceWord& word) { return word.start <= place && place <= word.end(); });
      return word != words.end() && std::abs(int(word - words.begin()) - i) <= Neighbors;
    });
  };
  for (int i = 0; i < int(words.size()); ++i) {
    if (!isNear(i)) continue;
    if (std::chrono::steady_clock::now() - start > LongEnough) return;
    const SentenceWord& word = words[std::size_t(i)];
    for (const ConfusedPair& pair : confusedPairs()) {
      if (pair.parserTells && word.lower == pair.one) attempt(Confusion, word, pair.other);
      if (pair.parserTells && word.lower == pair.other) attempt(Confusion, word, pair.one);
    }
    const auto before = [&](int count) { return i < count ? std::string_view() : words[std::size_t(i - count)].lower; };
    for (const std::string& other : otherNumber(word.lower, before(1), before(2), isRight))
      attempt(Agreement, word, other);
  }
  if (found.empty() || isCaption(sentence)) return;
  std::ranges::stable_sort(found, {}, &Whole::cost);
  ProofError& best = found[0].error;
  for (std::size_t i = 1; i < found.size(); ++i) {
    const ProofError& other = found[i].error;
    if (other.start == best.start) best.alternatives.push_back(other.alternatives[0]);
  }
  errors.push_back(std::move(best));
}

void findEnglishErrors(std::string_view sentence, std::span<const SentenceWord> words,
                       std::vector<ProofError>& errors) {
  findByNeighbors(sentence, words, errors);
  // Another fault, such as a word that stands twice, would have the parser look for one more.
  const auto breaksSentence = [](const ProofError& error) {
    return error.kind == RepeatedWord || (error.kind >= Agreement && error.kind <= WrongArticle);
  };
  if (std::ranges::none_of(errors, breaksSentence)) findByParser(sentence, words, errors);
}

}  // namespace fv
