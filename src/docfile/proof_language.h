// The language in which a publication is written, and what its dictionary knows. Words are letters of stories.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

class Speller;
class Thesaurus;
struct Publication;

struct ProofLanguage {
  std::string tag;         // "de_AT"; one that the settings name has its name here, too
  std::string name;        // "German (Austria)"
  std::uint32_t word = 0;  // as publications store it
  // The dictionary files of one that the settings name, without endings.
  std::string words;
  std::string hyphens;
  std::string synonyms;
};
const std::vector<ProofLanguage>& proofLanguages();  // with a dictionary on this computer, by name

// As publications store it: two numbers for the language, two for the country.
std::uint32_t languageWord(std::string_view tag);
std::string languageTagOf(std::uint32_t word);

// That of the publication; of one without a language, or with one that is not here, the user's.
std::string proofLanguageOf(const Publication* publication);
std::string writtenLanguageOf(const Publication* publication);  // also without a dictionary
std::uint32_t proofLanguageWord(const Publication* publication);

// Words break as in that language wherever text is placed from now on.
void setProofLanguage(Publication& publication, std::string_view tag);
void hyphenateAs(const Publication& publication);  // one that was opened

// Of its language, with the user's own words; null without a dictionary.
Speller* speller(const Publication* publication);

std::unique_ptr<Thesaurus> thesaurusOf(const Publication* publication);  // of its language; null without one

// To that dictionary and to the user's own words. False when it could not be kept; the user was told.
bool addPersonalWord(const Publication* publication, std::string_view word);

// Without the signs around it.
std::string GetCheckedWordForm(std::string_view text);
// Anything that is no word, or longer than the dictionary takes, is right.
bool isSpeltRight(const Publication* publication, std::string_view text);

}  // namespace fv
