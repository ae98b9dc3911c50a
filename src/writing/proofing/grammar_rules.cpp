/*
 * Gathers the errors of one sentence from several finders into one list, sorted by place and with
 * messages. checkSentence() runs them over a copy without index marks, drops what the level or the
 * user has switched off, explains the rest and only then moves the places back to the sentence as
 * it came. The finders append to the same list, and their order matters, as spelling looks at the
 * slips found before it. The texts come from a table in the session, which ruleTypes() shares.
 */
#include "writing/proofing/grammar_rules.h"

#include <algorithm>
#include <map>
#include <sstream>

#include "docfile/proof_language.h"
#include "model/shown_page.h"
#include "shared/session.h"
#include "shared/story_signs.h"
#include "shared/strings.h"
#include "shared/word_letters.h"
#include "writing/proofing/english_grammar.h"
#include "writing/proofing/phrase_lists.h"
#include "writing/proofing/rule_files.h"
#include "writing/proofing/sentence_words.h"
#include "writing/proofing/typing_slips.h"

namespace fv {

namespace {

struct RuleTexts {
  RuleType type;
  std::string language, message;
};

struct RuleTable {
  std::map<std::pair<int, int>, RuleTexts> rules;  // by kind and rule; rule 0 is the type itself
  std::string language;                            // that of the types below
  std::vector<RuleType> types;
};

}  // namespace

static constexpr int MisspeltKind = 1, TwoCapitalsKind = 7, ParsedKind = 60, PhraseKind = 160;

static RuleTable& ruleTable() {
  RuleTable& table = session().part<RuleTable>();
  // Read once; a file without rows leaves the map empty and is asked for again at the next call.
  if (!table.rules.empty()) return table;
  for (const auto& row : rowsOfRuleFile("grammar-rules.tsv", 7)) {
    const int kind = std::atoi(row[0].c_str()), rule = std::atoi(row[1].c_str());
    RuleTexts& texts = table.rules[{kind, rule}];
    // The columns are kind, rule, levels, language, name, message and explanation. The whole entry
    // is assigned, so of two rows with the same kind and rule the later one counts.
    texts = {{kind, row[4], row[6], {}}, row[3], row[5]};
    std::istringstream levels(row[2]);
    for (int level = 0; levels >> level;) texts.type.levels.push_back(level);
  }
  return table;
}

// The span points into the session's table, which is filled anew when the publication's language
// has changed, so it must not be kept beyond such a change.
std::span<const RuleType> ruleTypes() {
  RuleTable& table = ruleTable();
  const std::string language = proofLanguageOf(openPublication()).substr(0, 2);
  // Stores the new language and compares the former one in a single step.
  if (std::exchange(table.language, language) == language && !table.types.empty()) return table.types;
  table.types.clear();
  for (const auto& [number, texts] : table.rules) {
    const bool serves = texts.language.empty() || texts.language == language;
    const bool canCheck = number.first != ParsedKind || hasEnglishParser();
    if (number.second == 0 && serves && canCheck) table.types.push_back(texts.type);
  }
  return table.types;
}

static void explain(ProofError& error, std::string_view sentence) {
  const auto& rules = ruleTable().rules;
  const auto type = rules.find({error.kind, 0}), rule = rules.find({error.kind, error.rule});
  if (type == rules.end()) return;
  const std::string wrong = utf8OfLatin(sentence.substr(std::size_t(error.start), std::size_t(error.length)));
  // A rule without a row of its own takes the message of its type; the explanation comes from the
  // type in either case.
  error.message = fillPattern((rule == rules.end() ? type : rule)->second.message, {wrong});
  error.explanation = type->second.type.explanation;
}

// ---- Spelling

static void findMisspeltWords(std::string_view sentence, std::vector<ProofError>& errors) {
  for (auto at = sentence.begin(); at != sentence.end();) {
    const auto start = std::find_if_not(at, sentence.end(), isSeparator);
    at = std::find_if(start, sentence.end(), isSeparator);
    const std::string_view word(start, at);
    if (isSpeltRight(openPublication(), word)) continue;
    const std::string checked = GetCheckedWordForm(word);
    const int place = int(start - sentence.begin()) + int(word.find(checked));
    // A slip at the same place has told of this word already.
    const bool isTold = std::ranges::any_of(
        errors, [place](const ProofError& error) { return error.kind == TwoCapitalsKind && error.start == place; });
    if (!isTold) errors.push_back({.kind = MisspeltKind, .start = place, .length = int(checked.size())});
  }
}

// ---- All together

std::vector<ProofError> checkSentence(std::string_view sentence, CheckLevel level, const RuleStates& states,
                                      std::string_view paragraphBefore) {
  std::string text;  // without index marks
  std::vector<int> places;
  for (int i = 0; i < int(sentence.size()); ++i) {
    if (sentence[std::size_t(i)] == sign::IndexMark) continue;
    text += sentence[std::size_t(i)];
    places.push_back(i);
  }
  // Phrases, being kind 160, are looked for only with CheckLevel::All, while Spelling still lets
  // kinds 1 and 7 through.
  const int lastKind = level == CheckLevel::Spelling ? 50 : level == CheckLevel::Grammar ? 150 : 255;
  const auto isOn = [&](int kind) { return kind <= lastKind && !states.typesOff.contains(kind); };
  const auto isOff = [&](const ProofError& error) {
    return !isOn(error.kind) || states.rulesOff.contains({error.kind, error.rule});
  };
  std::vector<ProofError> errors;
  const std::vector<SentenceWord> words = wordsOfSentence(text);
  findTypingSlips(text, words, paragraphBefore, errors);
  // Slips that are off must go before spelling is checked: one left here would keep
  // findMisspeltWords() silent about a word of which the user is then told nothing.
  std::erase_if(errors, isOff);
  if (isOn(MisspeltKind)) findMisspeltWords(text, errors);
  if (isOn(PhraseKind)) findPhrases(text, words, errors);
  const bool english = proofLanguageOf(openPublication()).starts_with("en");
  // One call serves three kinds, so it runs if any of them is on; the sweep behind it takes out
  // those that are off, and single phrases whose rule is ignored.
  if (english && (isOn(60) || isOn(61) || isOn(62))) findEnglishErrors(text, words, errors);
  std::erase_if(errors, isOff);
  std::ranges::stable_sort(errors, {}, &ProofError::start);
  // With an index mark at 2 in a sentence of five signs, places holds 0, 1, 3, 4. An error at 1 of
  // length 2 ends at places[2] = 3 and becomes one of length 3, the mark included. The end is
  // looked up first, since start is overwritten; a length of 0 has no last letter and is left
  // alone.
  const auto toSentence = [&](int& start, int& length) {
    if (length == 0) return;
    const int last = places[std::size_t(start + length - 1)];
    start = places[std::size_t(start)];
    length = last + 1 - start;
  };
  for (ProofError& error : errors) {
    // Cuts the wrong words out of the text without marks, so it has to come before the places are
    // moved.
    explain(error, text);
    toSentence(error.start, error.length);
    toSentence(error.replacedStart, error.replacedLength);
  }
  return errors;
}

}  // namespace fv
