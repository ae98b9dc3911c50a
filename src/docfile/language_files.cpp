#include "docfile/language_files.h"

#include <algorithm>
#include <array>
#include <sstream>

#include "platform/files/folders.h"
#include "shared/settings.h"

namespace fv {

using Options = std::array<std::string, 5>;  // two names, 1, how many words are checked at once, the level
static constexpr std::size_t LevelToken = 4;

static std::string keyOf(std::uint32_t language) { return "ProofOptions" + std::to_string(language & 0xFFF); }

static std::string joined(const Options& options) {
  std::string all;
  for (const std::string& option : options) all += (all.empty() ? "" : ",") + option;
  return all;
}

static std::string storedOptions(std::uint32_t language, const Options& usual) {
  return ReadSetting("General", keyOf(language), joined(usual));
}

static Options optionsOf(std::uint32_t language) {
  const std::string code = std::to_string(language & 0xFFF);
  Options options{"dict" + code + ".pd", "prof" + code + ".prf", "1", "200", "4"};
  std::istringstream stored(storedOptions(language, options));
  std::string value;
  for (std::string& option : options) {
    if (std::getline(stored, value, ',') && !value.empty() && value.find('/') == std::string::npos) option = value;
  }
  return options;
}

std::string fileOfLanguage(std::uint32_t language, LanguageFile file) {
  return LocalConfigFolder() + '/' + optionsOf(language)[std::size_t(file)];
}

int storedFormality(std::uint32_t language) { return std::atoi(optionsOf(language)[LevelToken].c_str()); }

void storeFormality(std::uint32_t language, int level) {
  Options options = optionsOf(language);
  if (std::ranges::count(storedOptions(language, options), ',') < 2) return;  // somebody's own, with names alone
  options[LevelToken] = std::to_string(level);
  WriteSetting("General", keyOf(language), joined(options));
}

}  // namespace fv
