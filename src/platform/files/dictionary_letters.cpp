#include "platform/files/dictionary_letters.h"

#include <iconv.h>

#include <cstdlib>
#include <filesystem>

#include "platform/files/code_page.h"

namespace fv {

DictionaryLetters::DictionaryLetters(const std::string& characterSet)
    : toDictionary_(iconv_open(characterSet.c_str(), "CP1252")), toPage_(iconv_open("CP1252", characterSet.c_str())) {}

DictionaryLetters::~DictionaryLetters() {
  if (toDictionary_ != iconv_t(-1)) iconv_close(toDictionary_);
  if (toPage_ != iconv_t(-1)) iconv_close(toPage_);
}

bool DictionaryLetters::known() const { return toDictionary_ != iconv_t(-1) && toPage_ != iconv_t(-1); }

static std::optional<std::string> convert(iconv_t way, std::string_view text) {
  std::string result(text.size() * 4, '\0');
  char* from = const_cast<char*>(text.data());
  char* to = result.data();
  std::size_t left = text.size(), room = result.size();
  if (iconv(way, &from, &left, &to, &room) == std::size_t(-1)) return std::nullopt;
  result.resize(result.size() - room);
  return result;
}

std::optional<std::string> DictionaryLetters::toDictionary(std::string_view text) const {
  return convert(toDictionary_, text);
}

std::optional<std::string> DictionaryLetters::toPage(std::string_view text) const { return convert(toPage_, text); }

std::string loweredLetters(std::string_view word) {
  std::string lower(word);
  for (char& letter : lower) letter = char(lowerCase(std::uint8_t(letter)));
  return lower;
}

std::map<std::string, std::string> installedDictionaries(std::string_view folder, std::string_view beginning,
                                                         std::string_view end) {
  const char* folders = std::getenv("XDG_DATA_DIRS");
  std::string left = folders && *folders ? folders : "/usr/local/share:/usr/share";
  std::map<std::string, std::string> found;
  while (!left.empty()) {
    const std::filesystem::path data = left.substr(0, left.find(':'));
    left.erase(0, data.native().size() + 1);
    std::error_code missing;
    for (const auto& entry : std::filesystem::directory_iterator(data / folder, missing)) {
      const std::string name = entry.path().filename().string();
      if (name.size() <= beginning.size() + end.size() || !name.starts_with(beginning) || !name.ends_with(end))
        continue;
      found.emplace(name.substr(beginning.size(), name.size() - beginning.size() - end.size()), entry.path());
    }
  }
  return found;
}

std::string dictionaryFor(std::string_view language, const std::map<std::string, std::string>& installed) {
  const std::string plain(language.substr(0, language.find('_')));
  auto found = installed.find(std::string(language));
  if (found == installed.end()) found = installed.find(plain);
  if (found == installed.end()) found = installed.lower_bound(plain + "_");
  return found != installed.end() && found->first.substr(0, found->first.find('_')) == plain ? found->second : "";
}

}  // namespace fv
