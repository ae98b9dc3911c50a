// Whether words are spelt right, from the dictionaries of this computer. Words are letters of the Windows Latin-1 page.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

class Speller {
 public:
  virtual ~Speller() = default;
  virtual bool check(std::string_view word) = 0;
  virtual std::vector<std::string> suggestions(std::string_view word) = 0;  // the likeliest first
  virtual std::vector<std::string> stems(std::string_view word) = 0;        // "house" of "houses"
  virtual void add(std::string_view word) = 0;                              // right from now on
};

// Languages with a dictionary, as "de_DE" or "fr", sorted.
std::vector<std::string> spellingLanguages();

// Null when there is no dictionary of the language, in whatever country.
std::unique_ptr<Speller> openSpeller(std::string_view language);
std::unique_ptr<Speller> openSpellingFile(const std::string& words);  // "de_DE.dic", with its rules beside it

}  // namespace fv
