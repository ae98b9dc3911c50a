#include "platform/files/hyphenation.h"

#include <hyphen.h>
#include <iconv.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <optional>

#include "platform/files/code_page.h"
#include "platform/files/hyphenation_patterns.h"

namespace fv {

namespace {

// A dictionary's letters against those of the page. None for a text that has others.
class Letters {
 public:
  explicit Letters(const std::string& dictionarySet)
      : toDictionary_(iconv_open(dictionarySet.c_str(), "CP1252")),
        toPage_(iconv_open("CP1252", dictionarySet.c_str())) {}
  ~Letters() {
    if (known()) iconv_close(toDictionary_), iconv_close(toPage_);
  }
  Letters(const Letters&) = delete;
  Letters& operator=(const Letters&) = delete;

  bool known() const { return toDictionary_ != iconv_t(-1) && toPage_ != iconv_t(-1); }
  std::optional<std::string> toDictionary(std::string_view text) const { return convert(toDictionary_, text); }
  std::optional<std::string> toPage(std::string_view text) const { return convert(toPage_, text); }

 private:
  static std::optional<std::string> convert(iconv_t way, std::string_view text) {
    std::string result(text.size() * 4, '\0');
    char* from = const_cast<char*>(text.data());
    char* to = result.data();
    std::size_t left = text.size(), room = result.size();
    if (iconv(way, &from, &left, &to, &room) == std::size_t(-1)) return std::nullopt;
    result.resize(result.size() - room);
    return result;
  }

  iconv_t toDictionary_;
  iconv_t toPage_;
};

std::string lowered(std::string_view word) {
  std::string lower(word);
  for (char& letter : lower) letter = char(lowerCase(std::uint8_t(letter)));
  return lower;
}

// The word with a part replaced. New letters are capitals where all they replace are.
std::string withPart(std::string_view word, std::size_t start, std::size_t count, std::string part) {
  const std::string_view old = word.substr(start, count);
  if (!old.empty() && lowered(old) != old && std::all_of(old.begin(), old.end(), [](char letter) {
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
};

class DictionaryHyphenator : public Hyphenator {
 public:
  DictionaryHyphenator(std::string path, HyphenDict* dictionary)
      : path_(std::move(path)), dictionary_(dictionary), letters_(dictionary->utf8 ? "UTF-8" : dictionary->cset) {}
  ~DictionaryHyphenator() override { hnj_hyphen_free(dictionary_); }

  bool usable() const { return letters_.known(); }

  WordBreaks breaks(std::string_view word) override;
  std::string originalSpelling(std::string_view changedWord, BreakPoints points) override;

 private:
  const std::vector<Respelling>& respellings();

  std::string path_;
  HyphenDict* dictionary_;
  Letters letters_;
  std::optional<std::vector<Respelling>> respellings_;
};

WordBreaks DictionaryHyphenator::breaks(std::string_view word) {
  WordBreaks breaks;
  if (word.empty() || word.size() > MaxLetters) return breaks;
  const std::optional<std::string> text = letters_.toDictionary(lowered(word));
  if (!text) return breaks;

  std::string hyphens(text->size() + 5, '\0');
  char** replacements = nullptr;
  int *positions = nullptr, *cuts = nullptr;
  const int failed = hnj_hyphen_hyphenate2(dictionary_, text->c_str(), int(text->size()), hyphens.data(), nullptr,
                                           &replacements, &positions, &cuts);
  for (std::size_t i = 0; !failed && i + 1 < word.size(); ++i) {
    if (hyphens[i] % 2 == 0) continue;
    if (!replacements || !replacements[i]) {
      breaks.points |= breakAfter(int(i) + 1);
      continue;
    }
    const std::optional<std::string> part = letters_.toPage(replacements[i]);
    const std::size_t hyphen = part ? part->find('=') : std::string::npos;
    const int start = int(i) + 1 - positions[i];
    if (hyphen == std::string::npos || start < 0 || cuts[i] < 0 || std::size_t(start + cuts[i]) > word.size()) continue;
    const std::string joined = part->substr(0, hyphen) + part->substr(hyphen + 1);
    const std::string changed = withPart(word, std::size_t(start), std::size_t(cuts[i]), joined);
    if (changed.size() <= MaxLetters) breaks.changed.push_back({changed, breakAfter(start + int(hyphen))});
  }
  for (std::size_t i = 0; replacements && i < text->size(); ++i) std::free(replacements[i]);
  std::free(replacements);
  std::free(positions);
  std::free(cuts);
  return breaks;
}

// From rules like "schif1fahrt/ff=f,5,2": five letters on, two are replaced. Without numbers all letters are.
const std::vector<Respelling>& DictionaryHyphenator::respellings() {
  if (respellings_) return *respellings_;
  respellings_.emplace();
  std::ifstream file(path_);
  for (std::string line; std::getline(file, line);) {
    const std::size_t slash = line.find('/'), hyphen = line.find('=', slash);
    if (line[0] == '%' || line[0] == '#' || slash == std::string::npos || hyphen == std::string::npos) continue;
    const std::optional<std::string> rule = letters_.toPage(line.substr(0, slash));
    const std::size_t comma = std::min(line.find(',', hyphen), line.find_last_not_of("\r ") + 1);
    const auto before = letters_.toPage(line.substr(slash + 1, hyphen - slash - 1));
    const auto after = letters_.toPage(line.substr(hyphen + 1, comma - hyphen - 1));
    if (!rule || !before || !after) continue;
    std::string pattern;
    std::copy_if(rule->begin(), rule->end(), std::back_inserter(pattern),
                 [](char letter) { return letter != '.' && (letter < '0' || letter > '9'); });
    std::size_t start = 1, count = pattern.size();
    if (comma < line.size() && std::sscanf(line.c_str() + comma, ",%zu,%zu", &start, &count) != 2) continue;
    if (start < 1 || start > pattern.size()) continue;
    const Respelling respelling{pattern.substr(start - 1, count), *before, *after};
    const bool known = std::any_of(respellings_->begin(), respellings_->end(), [&](const Respelling& other) {
      return other.original == respelling.original && other.before == respelling.before &&
             other.after == respelling.after;
    });
    if (!known) respellings_->push_back(respelling);
  }
  return *respellings_;
}

std::string DictionaryHyphenator::originalSpelling(std::string_view changedWord, BreakPoints points) {
  if (changedWord.size() > MaxLetters) return {};
  const std::string lower = lowered(changedWord);
  for (std::size_t at = 1; at < changedWord.size(); ++at) {
    if (!(points & breakAfter(int(at)))) continue;
    for (const Respelling& respelling : respellings()) {
      const std::size_t before = respelling.before.size(), count = before + respelling.after.size();
      if (before > at || lower.compare(at - before, count, respelling.before + respelling.after) != 0) continue;
      const std::string original = withPart(changedWord, at - before, count, respelling.original);
      for (const ChangedSpelling& changed : breaks(original).changed) {
        if (changed.points == breakAfter(int(at)) && lowered(changed.word) == lower) return original;
      }
    }
  }
  return {};
}

// By language, from the folders in which the desktop keeps data; the first of a name counts.
std::map<std::string, std::string> dictionaries() {
  const char* folders = std::getenv("XDG_DATA_DIRS");
  std::string left = folders && *folders ? folders : "/usr/local/share:/usr/share";
  std::map<std::string, std::string> found;
  while (!left.empty()) {
    const std::string folder = left.substr(0, left.find(':'));
    left.erase(0, folder.size() + 1);
    std::error_code missing;
    for (const auto& entry : std::filesystem::directory_iterator(folder + "/hyphen", missing)) {
      const std::string name = entry.path().stem().string();
      if (name.starts_with("hyph_") && entry.path().extension() == ".dic") found.emplace(name.substr(5), entry.path());
    }
  }
  return found;
}

}  // namespace

std::vector<std::string> hyphenationLanguages() {
  std::vector<std::string> languages;
  for (const auto& [language, path] : dictionaries()) languages.push_back(language);
  return languages;
}

std::unique_ptr<Hyphenator> openHyphenator(std::string_view language) {
  const auto known = dictionaries();
  const std::string plain(language.substr(0, language.find('_')));
  auto found = known.find(std::string(language));
  if (found == known.end()) found = known.find(plain);
  if (found == known.end()) found = known.lower_bound(plain + "_");
  if (found == known.end() || found->first.substr(0, found->first.find('_')) != plain) return nullptr;
  return openHyphenationFile(found->second);
}

std::unique_ptr<Hyphenator> openHyphenationFile(const std::string& path) {
  HyphenDict* dictionary = loadHyphenationPatterns(path);
  if (!dictionary) return nullptr;
  auto hyphenator = std::make_unique<DictionaryHyphenator>(path, dictionary);
  if (!hyphenator->usable()) return nullptr;
  return hyphenator;
}

}  // namespace fv
