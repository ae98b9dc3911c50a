/*
 * Builds the pattern automaton of a libhyphen dictionary itself and plants it in a dictionary that
 * the library made from the settings alone. Each line of the file is either a setting, kept as
 * text, or a pattern, which becomes a Rule and goes into the automaton of its level. After the
 * last line the library loads the settings, and each automaton replaces the states of its level.
 * Along the way, patterns that respell a word also leave a ChangedBreak for the caller.
 */
#include "platform/files/hyphenation_patterns.h"

#include <hyphen.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <optional>
#include <string_view>
#include <vector>

namespace fv {

namespace {

// The library releases its dictionary with free, so all that is put into it must come from malloc.
// At least one byte is asked for, since malloc may answer null for none.
template <class T>
T* copied(const T* from, std::size_t count) {
  T* copy = static_cast<T*>(std::malloc(std::max<std::size_t>(1, count * sizeof(T))));
  std::copy_n(from, count, copy);
  return copy;
}

// With the zero at the end, as the library reads plain C strings.
char* copied(const std::string& text) { return copied(text.c_str(), text.size() + 1); }

// "schif1fahrt/ff=f,5,2" says that a break there puts "ff=f" in the place of two letters from the fifth on.
struct Rule {
  std::string letters;
  std::string values;  // a digit before, between and after them
  std::optional<std::string> replacement;
  int start = 0;
  int count = 0;
};

// How many bytes the first characters take, at most all there are. In UTF-8 the bytes of the form
// 10xxxxxx belong to the character before them: two characters of "für" are three bytes.
std::size_t bytesOf(std::string_view letters, int characters, bool utf8) {
  std::size_t bytes = 0;
  for (; characters > 0 && bytes < letters.size(); --characters) {
    do ++bytes;
    while (utf8 && bytes < letters.size() && (letters[bytes] & 0xC0) == 0x80);
  }
  return bytes;
}

Rule readRule(std::string_view line, bool utf8) {
  Rule rule;
  const std::size_t slash = line.find('/');
  // There is one value more than letters. A digit overwrites the last value, a letter adds a new 0
  // behind itself: "a1b" gives the letters "ab" and the values "010".
  rule.values = "0";
  for (const char sign : line.substr(0, slash)) {
    if (sign >= '0' && sign <= '9') {
      rule.values.back() = sign;
    } else {
      rule.letters += sign;
      rule.values += '0';
    }
  }
  const int dot = rule.letters.starts_with('.');
  if (slash == std::string_view::npos) {
    // The library lines the values up by their end, so zeros in front say nothing: "010" becomes
    // "10". One digit stays even if all are 0.
    rule.values.erase(0, std::min(rule.values.find_first_not_of('0'), rule.values.size() - 1));
    return rule;
  }
  // With a replacement the zeros in front stay, because start is counted from the first letter.
  // Only the value before a leading '.' goes, as that sign is no letter of the word.
  rule.values.erase(0, std::size_t(dot));
  const std::string change(line.substr(slash + 1));
  const std::size_t comma = change.find(',');
  rule.replacement = change.substr(0, comma);
  const std::string_view word = std::string_view(rule.letters).substr(std::size_t(dot));
  // Without numbers the replacement stands for the whole word; sscanf leaves untouched what it
  // doesn't find. The file counts from 1, so ",5,2" becomes start 4 and count 2 where each letter
  // is one byte.
  int start = 1, count = int(word.size());
  if (comma != std::string::npos) std::sscanf(change.c_str() + comma, ",%d,%d", &start, &count);
  rule.start = int(bytesOf(word, start - 1, utf8));
  rule.count = int(bytesOf(word.substr(std::size_t(rule.start)), count, utf8));
  return rule;
}

bool isComment(const std::string& line) { return line.empty() || line[0] == '%' || line[0] == '#'; }

// For "schif1fahrt/ff=f,5,2" this gives "ff" as original, "ff" before and "f" after. The dots mark
// the ends of a word and go first, because start doesn't count them. None for a pattern without a
// replacement or one without '='.
std::optional<ChangedBreak> changeBy(const Rule& rule) {
  const std::size_t hyphen = rule.replacement ? rule.replacement->find('=') : std::string::npos;
  std::string letters = rule.letters;
  std::erase(letters, '.');
  if (hyphen == std::string::npos || rule.start < 0 || std::size_t(rule.start) > letters.size()) return std::nullopt;
  return ChangedBreak{letters.substr(std::size_t(rule.start), std::size_t(std::max(0, rule.count))),
                      rule.replacement->substr(0, hyphen), rule.replacement->substr(hyphen + 1)};
}

// Where char is signed, letters beyond ASCII are negative; without the first test they would end
// the line. The carriage return of a Windows file goes here too.
void cutAtBlank(std::string& line) {
  line.erase(std::find_if(line.begin(), line.end(), [](char sign) { return sign >= 0 && sign <= ' '; }), line.end());
}

// All beginnings of all patterns. Where the next letter leads nowhere, the fallback is the longest end of what was read
// that begins a pattern too.
class Automaton {
 public:
  // Walks along the letters as far as they are known and adds states for the rest. If the same
  // letters come twice, the later rule takes the place of the earlier.
  void add(Rule rule) {
    int at = 0;
    for (const char letter : rule.letters) {
      int next = follow(at, letter);
      if (next < 0) {
        next = int(states_.size());
        // The new state goes to the front of the list of ways. States are named by index, as
        // push_back may move them.
        states_.push_back({letter, states_[std::size_t(at)].firstWay});
        states_[std::size_t(at)].firstWay = next;
      }
      at = next;
    }
    states_[std::size_t(at)].rule = int(rules_.size());
    rules_.push_back(std::move(rule));
  }

  // To be called when all rules are added, since the fallbacks depend on all of them. The states
  // that the library made are freed first, with the strings and ways they own.
  void moveInto(HyphenDict& dictionary) {
    setFallbacks();
    for (int i = 0; i < dictionary.num_states; ++i) {
      std::free(dictionary.states[i].match);
      std::free(dictionary.states[i].repl);
      std::free(dictionary.states[i].trans);
    }
    std::free(dictionary.states);
    dictionary.num_states = int(states_.size());
    // Cleared memory leaves match and repl null where no pattern ends.
    dictionary.states = static_cast<HyphenState*>(std::calloc(states_.size(), sizeof(HyphenState)));
    std::vector<HyphenTrans> ways;
    for (std::size_t i = 0; i < states_.size(); ++i) {
      HyphenState& state = dictionary.states[i];
      if (states_[i].rule >= 0) {
        const Rule& rule = rules_[std::size_t(states_[i].rule)];
        state.match = copied(rule.values);
        if (rule.replacement) state.repl = copied(*rule.replacement);
        state.replindex = static_cast<signed char>(rule.start);
        state.replcut = static_cast<signed char>(rule.count);
      }
      state.fallback_state = states_[i].fallback;
      ways.clear();
      forEachWay(int(i), [&](int next) { ways.push_back({states_[std::size_t(next)].letter, next}); });
      state.num_trans = int(ways.size());
      state.trans = copied(ways.data(), ways.size());
    }
  }

 private:
  // Index 0 is the start, where nothing is read yet. As no way leads back to it, 0 can also mean
  // "no way".
  struct State {
    char letter = 0;   // that leads here
    int otherWay = 0;  // from the same state; 0 after the last
    int firstWay = 0;
    int rule = -1;
    int fallback = 0;
  };

  template <class Visit>
  void forEachWay(int from, const Visit& visit) const {
    for (int next = states_[std::size_t(from)].firstWay; next != 0; next = states_[std::size_t(next)].otherWay) {
      visit(next);
    }
  }

  int follow(int from, char letter) const {
    int next = states_[std::size_t(from)].firstWay;
    while (next != 0 && states_[std::size_t(next)].letter != letter) next = states_[std::size_t(next)].otherWay;
    return next == 0 ? -1 : next;
  }

  // Goes through the states by length, so the fallback of a shorter beginning is ready when a
  // longer one needs it. With "abc" and "bc" as patterns, "ab" falls back to "b"; from there 'c'
  // leads on, so "abc" falls back to "bc". Only the start has -1, which ends the search.
  void setFallbacks() {
    states_[0].fallback = -1;
    std::vector<int> order = {0};  // shorter beginnings first
    for (std::size_t i = 0; i < order.size(); ++i) {
      forEachWay(order[i], [&](int next) {
        const char letter = states_[std::size_t(next)].letter;
        int other = states_[std::size_t(order[i])].fallback;
        while (other >= 0 && follow(other, letter) < 0) other = states_[std::size_t(other)].fallback;
        states_[std::size_t(next)].fallback = other < 0 ? 0 : follow(other, letter);
        order.push_back(next);
      });
    }
  }

  std::vector<State> states_{State()};
  std::vector<Rule> rules_;
};

}  // namespace

HyphenationPatterns loadHyphenationPatterns(const std::string& path) {
  HyphenationPatterns patterns;
  std::ifstream file(path);
  std::string line;
  if (!std::getline(file, line)) return patterns;
  // The first line names the letter set, and it must lead the settings too, since the library
  // expects it there.
  const bool utf8 = line.starts_with("UTF-8");

  // The library reads the settings, which say how the levels work together; the patterns come from here.
  std::string settings = line + "\n";
  std::vector<Automaton> levels(1);
  while (std::getline(file, line)) {
    if (isComment(line)) continue;
    if (line.starts_with("NEXTLEVEL")) levels.emplace_back();
    if (line.starts_with("NOHYPHEN") || line.starts_with("NEXTLEVEL") || line.find("HYPHENMIN") != std::string::npos) {
      settings += line + "\n";
      continue;
    }
    cutAtBlank(line);
    if (line.empty()) continue;
    Rule rule = readRule(line, utf8);
    // Has to come before the rule is moved away in the next step.
    if (auto change = changeBy(rule)) patterns.changed.push_back(std::move(*change));
    levels.back().add(std::move(rule));
  }
  // The stream reads from the buffer of settings itself, which must stay unchanged until it is
  // closed.
  FILE* text = fmemopen(settings.data(), settings.size(), "r");
  HyphenDict* dictionary = text ? hnj_hyphen_load_file(text) : nullptr;
  if (text) std::fclose(text);
  if (!dictionary) return {};
  // A dictionary of one level gets another above it, which parts words at their own hyphens.
  HyphenDict* level = levels.size() == 1 ? dictionary->nextlevel : dictionary;
  // Both chains run in the order of the file, and each automaton goes into the level at the same
  // place. Once moved, the states belong to the dictionary, and the caller frees them with it.
  for (Automaton& automaton : levels) {
    if (!level) break;
    automaton.moveInto(*level);
    level = level->nextlevel;
  }
  patterns.dictionary = dictionary;
  return patterns;
}

}  // namespace fv
