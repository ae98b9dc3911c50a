#include "writing/proofing/typing_slips.h"

#include <algorithm>

#include "docfile/proof_language.h"
#include "model/shown_page.h"
#include "platform/files/dictionary_letters.h"
#include "shared/letter_case.h"
#include "shared/story_signs.h"
#include "shared/word_letters.h"
#include "text/stories/story_codes.h"
#include "writing/proofing/paired_signs.h"

namespace fv {

static bool isCapital(char letter) { return characterClass(std::uint8_t(letter)) == CharacterClass::Capital; }
static bool isSmall(char letter) { return characterClass(std::uint8_t(letter)) == CharacterClass::Small; }
static bool isRight(std::string_view word) { return isSpeltRight(openPublication(), word); }

static std::string_view between(std::string_view sentence, const SentenceWord& word, const SentenceWord& next) {
  return sentence.substr(std::size_t(word.end()), std::size_t(next.start - word.end()));
}

// ---- Words

static bool endsWithStop(std::string_view text) { return std::string_view(".!?").find(text.back()) < 3; }

// An entry of a list, or the words that lead to the first one.
static bool leadsToEntry(std::string_view paragraph) {
  const std::string text = withoutOuterGaps(paragraph);
  if (text.empty() || endsWithStop(text)) return false;
  return isSmall(text.front()) || std::string_view(",;:").find(text.back()) < 3;  // else it is a heading
}

static void findSmallStarts(std::string_view sentence, std::span<const SentenceWord> words,
                            std::string_view paragraphBefore, std::vector<ProofError>& errors) {
  const auto beginsSentence = [&](std::size_t i) {
    if (i == 0) {
      // Entries of lists may begin as they like. Only the last one ends with a full stop, if any.
      const bool isWhole = words.size() > 3 && endsWithStop(sentence) && !leadsToEntry(paragraphBefore);
      return isWhole && words[0].start == 0 && between(sentence, words[0], words[1]) == " ";
    }
    const bool stop = between(sentence, words[i - 1], words[i]) == ". " && words[i - 1].text.size() > 2;
    return stop && isRight(words[i - 1].text) &&
           endsSentence(sentence.substr(0, std::size_t(words[i - 1].end()) + 1), isRight);
  };
  for (std::size_t i = 0; i < words.size(); ++i) {
    const SentenceWord& word = words[i];
    if (!std::ranges::all_of(word.text, isSmall) || !beginsSentence(i)) continue;
    errors.push_back({.kind = 3,
                      .start = word.start,
                      .length = int(word.text.size()),
                      .alternatives = {withCapital(std::string(word.text))}});
  }
}

static void findRepeatedWords(std::string_view sentence, std::span<const SentenceWord> words,
                              std::vector<ProofError>& errors) {
  // "That he had had enough", "nous nous levons", "wenn sie sie sieht".
  static constexpr std::string_view MayRepeat[] = {"had",  "that", "ha",   "ho",  "bye", "no",  "very",  "now", "there",
                                                   "blah", "nous", "vous", "non", "oui", "die", "der",   "das", "sie",
                                                   "den",  "ja",   "nein", "so",  "bla", "si",  "knock", "tut"};
  for (std::size_t i = 1; i < words.size(); ++i) {
    const SentenceWord &first = words[i - 1], &second = words[i];
    const bool isWord = std::ranges::any_of(second.text, [](char letter) { return isLetter(std::uint8_t(letter)); });
    if (first.lower != second.lower || !isWord || std::ranges::find(MayRepeat, second.lower) != std::end(MayRepeat))
      continue;
    // What stands on both sides of a tab or a line's end belongs to two columns or lines.
    const auto joins = [](char letter) { return isGap(letter) && letter != '\t' && !endsLine(letter); };
    if (!std::ranges::all_of(between(sentence, first, second), joins)) continue;
    errors.push_back({.kind = 4,
                      .start = second.start,
                      .length = int(second.text.size()),
                      .replacedStart = first.end(),
                      .replacedLength = second.end() - first.end(),
                      .deletes = true});
  }
}

static void findTwoCapitals(std::span<const SentenceWord> words, std::vector<ProofError>& errors) {
  for (const SentenceWord& word : words) {
    const std::string_view text = word.text;
    if (text.size() < 3 || !isCapital(text[0]) || !isCapital(text[1]) || !std::ranges::all_of(text.substr(2), isSmall))
      continue;
    const std::string usual = withCapital(loweredLetters(text));
    if (isRight(text) || !isRight(usual)) continue;  // "IDs"
    errors.push_back({.kind = 7, .start = word.start, .length = int(text.size()), .alternatives = {usual}});
  }
}

// ---- Blanks

// Shown with the words beside it, since nobody can read an alternative that is a blank.
static void addBlanksError(std::string_view sentence, int rule, std::size_t start, std::size_t end,
                           std::string_view right, std::vector<ProofError>& errors) {
  std::size_t from = start, to = end;
  while (from > 0 && isWordLetter(sentence[from - 1])) --from;
  while (to < sentence.size() && isWordLetter(sentence[to])) ++to;
  std::string whole(sentence.substr(from, start - from));
  whole.append(right).append(sentence.substr(end, to - end));
  errors.push_back({.kind = 6, .rule = rule, .start = int(from), .length = int(to - from), .alternatives = {whole}});
}

static void findBlanks(std::string_view sentence, std::vector<ProofError>& errors) {
  const bool french = proofLanguageOf(openPublication()).starts_with("fr");
  const auto isBlank = [&](std::size_t at) {
    return at < sentence.size() && (sentence[at] == ' ' || sentence[at] == '\xa0');
  };
  const auto endsThere = [&](std::size_t at) { return at >= sentence.size() || isGap(sentence[at]); };
  for (std::size_t at = 0; at < sentence.size(); ++at) {
    const char letter = sentence[at], before = at ? sentence[at - 1] : ' ';
    const std::string_view sign = sentence.substr(at, 1);
    if (isBlank(at) && before != ' ' && isBlank(at + 1)) {
      const std::size_t end = std::min(sentence.find_first_not_of(" \xa0", at), sentence.size());
      // Some put two behind a full stop.
      if (isWordLetter(before) && end < sentence.size() && isWordLetter(sentence[end]))
        addBlanksError(sentence, 1, at, end, " ", errors);
    } else if ((french ? std::string_view(",.") : std::string_view(",.;:!?")).find(letter) != std::string_view::npos) {
      const auto isSmallAt = [&](std::size_t place) { return place < sentence.size() && isSmall(sentence[place]); };
      const bool blank = isBlank(at - 1) && at > 1 && isWordLetter(sentence[at - 2]);
      // "The folder . is this one": a full stop ends the sentence.
      const bool ends = letter == '.' ? at + 1 == sentence.size() : endsThere(at + 1);
      const bool joins = (letter == ',' || letter == ';') && isSmallAt(at + 1) && isSmallAt(at + 2) &&
                         (blank || (isSmallAt(at - 2) && isSmallAt(at - 1)));  // not "s,m,h"
      const std::string right = joins ? std::string(sign) + ' ' : std::string(sign);
      if (blank && (ends || joins)) {
        addBlanksError(sentence, 2, at - 1, at + 1, right, errors);
      } else if (joins) {
        addBlanksError(sentence, 3, at, at + 1, right, errors);
      }
    } else if (letter == '(' && isBlank(at + 1)) {
      addBlanksError(sentence, 4, at, at + 2, sign, errors);
    } else if (letter == ')' && isBlank(at - 1) && sentence[at - 1] != '(') {
      addBlanksError(sentence, 4, at - 1, at + 1, sign, errors);
    }
  }
}

// ---- Brackets and quotes

static void findLoneSigns(std::string_view sentence, std::vector<ProofError>& errors) {
  for (const LoneSign& sign : loneSigns(sentence))
    errors.push_back({.kind = 8, .rule = sign.partner ? 1 : 2, .start = sign.place, .length = 1});
}

void findTypingSlips(std::string_view sentence, std::span<const SentenceWord> words, std::string_view paragraphBefore,
                     std::vector<ProofError>& errors) {
  findSmallStarts(sentence, words, paragraphBefore, errors);
  findRepeatedWords(sentence, words, errors);
  findTwoCapitals(words, errors);
  findBlanks(sentence, errors);
  findLoneSigns(sentence, errors);
}

}  // namespace fv
