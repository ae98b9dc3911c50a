/*
 * Keeps the options of the checks in the session. Formality and the rules that are off belong to
 * the language of the open publication, and proofOptions() reads them anew when that language has
 * changed. Callers change them in place through the references and then call storeProofOptions(),
 * which writes them for that language.
 */
#include "writing/proofing/proof_options.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <sstream>

#include "docfile/language_files.h"
#include "docfile/proof_language.h"
#include "model/shown_page.h"
#include "platform/files/files.h"
#include "shared/session.h"

namespace fv {

namespace {

// In ascending order, since read() takes the first and last as the limits of a stored number.
constexpr std::array Levels{Formality::Formal, Formality::Standard, Formality::Informal};

struct ProofOptions {
  // Empty until the first read, so the first access finds a difference and reads.
  std::optional<std::uint32_t> language;  // whose these are
  Formality formality = Formality::Standard;
  std::map<Formality, RuleStates> states;
  SpellingOptions spelling;
  CheckRange range;
};

// A line of the file is a level with what is off there, "3: 6 61.2": a whole type, and one rule of another.
RuleStates readStates(std::istream& entries) {
  RuleStates states;
  for (std::string entry; entries >> entry;) {
    const std::size_t point = entry.find('.');
    // atoi stops at the point, so "61.2" gives type 61 here and rule 2 below.
    const int type = std::atoi(entry.c_str());
    if (point == std::string::npos) {
      states.typesOff.insert(type);
    } else {
      states.rulesOff.emplace(type, std::atoi(entry.c_str() + point + 1));
    }
  }
  return states;
}

std::string lineOf(Formality level, const RuleStates& states) {
  std::string line = std::to_string(int(level)) + ':';
  for (const int type : states.typesOff) line += ' ' + std::to_string(type);
  for (const auto& [type, rule] : states.rulesOff) line += ' ' + std::to_string(type) + '.' + std::to_string(rule);
  return line + '\n';
}

void read(ProofOptions& options, std::uint32_t language) {
  options.language = language;
  // A stored 0 becomes 3, and a 9 becomes 5.
  options.formality = Formality(std::clamp(storedFormality(language), int(Levels.front()), int(Levels.back())));
  options.states.clear();
  std::vector<std::uint8_t> bytes;
  // Without a file the states stay empty, and ruleStates() fills in the usual ones on demand.
  if (readWholeFile(fileOfLanguage(language, LanguageFile::Rules), bytes) != FileError::None) return;
  std::istringstream text(std::string(bytes.begin(), bytes.end()));
  for (std::string line; std::getline(text, line);) {
    std::istringstream entries(line);
    int level = 0;
    char colon = 0;
    // A line "3:" with nothing after it means that all is on, while a missing line means the usual
    // state. Lines of another form are passed over.
    if (entries >> level >> colon && colon == ':') options.states[Formality(level)] = readStates(entries);
  }
}

ProofOptions& proofOptions() {
  ProofOptions& options = session().part<ProofOptions>();
  const std::uint32_t language = proofLanguageWord(openPublication());
  if (options.language != language) read(options, language);
  return options;
}

}  // namespace

Formality& formality() { return proofOptions().formality; }

RuleStates usualRuleStates(Formality level) {
  RuleStates states;
  for (const RuleType& type : ruleTypes()) {
    if (std::ranges::find(type.levels, int(level)) == type.levels.end()) states.typesOff.insert(type.kind);
  }
  return states;
}

RuleStates& ruleStates(Formality level) {
  std::map<Formality, RuleStates>& states = proofOptions().states;
  const auto known = states.find(level);
  // The reference outlasts the adding of other levels, but not a change of language, which clears
  // the map.
  return known != states.end() ? known->second : states[level] = usualRuleStates(level);
}

void storeProofOptions() {
  const ProofOptions& options = proofOptions();
  std::string text;
  // Levels not used so far are written with their usual states.
  for (const Formality level : Levels) text += lineOf(level, ruleStates(level));
  storeFormality(*options.language, int(options.formality));
  // On a full disk they hold until the program ends.
  (void)replaceWholeFile(fileOfLanguage(*options.language, LanguageFile::Rules), asBytes(text));
}

// This and the range don't depend on the language, so nothing is read for them.
SpellingOptions& spellingOptions() { return session().part<ProofOptions>().spelling; }
CheckRange& checkRange() { return session().part<ProofOptions>().range; }

}  // namespace fv
