// Words of the same meaning, from the collections of this computer. Words are letters of the Windows Latin-1 page.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

class Speller;

struct Meaning {
  std::string partOfSpeech;  // as the collection calls it; may be empty
  std::vector<std::string> synonyms;
};

class Thesaurus {
 public:
  virtual ~Thesaurus() = default;
  // Whatever the case of its letters; a form that is not there is looked up by its stem.
  virtual std::vector<Meaning> look(std::string_view word) = 0;
};

// Null when there is no collection of the language, in whatever country.
std::unique_ptr<Thesaurus> openThesaurus(std::string_view language);
// "th_de_DE_v2.dat", with its index beside it. The speller knows the stems of words; without one they are not looked
// up.
std::unique_ptr<Thesaurus> openThesaurusFile(const std::string& texts, std::unique_ptr<Speller> speller);

}  // namespace fv
