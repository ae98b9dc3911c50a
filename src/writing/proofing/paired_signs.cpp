/*
 * Finds brackets and quotes whose partner is missing, in one pass from left to right. loneSigns()
 * keeps the signs that are still open, each with the one that would close it, and a closing sign
 * takes away the latest that it fits. Brackets show their side themselves, quotes only by their
 * neighbours.
 */
#include "writing/proofing/paired_signs.h"

#include <algorithm>

#include "shared/story_signs.h"
#include "shared/word_letters.h"

namespace fv {

static constexpr std::string_view Openers = "([{", Closers = ")]}", Quotes = "\"\x84\x93\x94\xab\xbb";

// "a) this, b) that", "1)", and faces such as ":-)".
static bool standsAlone(std::string_view text, std::size_t place) {
  // What stands between the last blank and the sign decides: "a", "10" and ":-" are short enough,
  // "100" is not. An opener among it, as in "(]", makes the sign a real mismatch.
  std::size_t start = place;
  while (start > 0 && !isGap(text[start - 1])) --start;
  const std::string_view before = text.substr(start, place - start);
  return !before.empty() && before.size() < 3 && before.find_first_of("([{") == before.npos;
}

enum class Side { Opens, Closes, Either };

// The same sign opens in one language and closes in another, so its neighbours tell.
static Side sideOfQuote(std::string_view text, std::size_t place) {
  const bool blankBefore = place == 0 || isGap(text[place - 1]);
  const bool blankBehind = place + 1 == text.size() || isGap(text[place + 1]);
  if (blankBefore && blankBehind) return Side::Either;  // French has blanks within
  // In ("yes") the first quote has a bracket before it and a letter behind it, so it opens; the
  // second has them the other way round and closes.
  const bool opens = blankBefore || (!blankBehind && isWordLetter(text[place + 1]) && !isWordLetter(text[place - 1]));
  return opens ? Side::Opens : Side::Closes;
}

static char closingQuote(char opening) {
  switch (opening) {
    case '\x84':
      return '\x93';
    case '\x93':
      return '\x94';
    case '\xab':
      return '\xbb';
    case '\xbb':
      return '\xab';
    default:
      return opening;
  }
}

std::vector<LoneSign> loneSigns(std::string_view text) {
  std::vector<LoneSign> open, lone;
  // Takes out only the sign it finds. Later ones stay open and are reported in the end, as the "["
  // in "(a [b)".
  const auto close = [&](auto belongs) {
    const auto found = std::find_if(open.rbegin(), open.rend(), belongs);
    if (found == open.rend()) return false;
    open.erase(std::next(found).base());
    return true;
  };
  for (std::size_t at = text.find_first_of("()[]{}\"\x84\x93\x94\xab\xbb"); at != text.npos;
       at = text.find_first_of("()[]{}\"\x84\x93\x94\xab\xbb", at + 1)) {
    const char letter = text[at];
    if (const std::size_t kind = Openers.find(letter); kind != Openers.npos) {
      if (at + 1 < text.size() && (text[at + 1] == ',' || text[at + 1] == '.')) continue;  // one that is spoken of
      open.push_back({int(at), Closers[kind]});
    } else if (Closers.find(letter) != Closers.npos) {
      const bool closes = close([&](const LoneSign& sign) { return sign.partner == letter; });
      if (!closes && !standsAlone(text, at)) lone.push_back({int(at), 0});
    } else {
      const Side side = sideOfQuote(text, at);
      // Between blanks a quote closes only if an open one waits for this very sign, else it opens.
      // One that clearly closes takes any open quote, so mixed styles pass, and if none is open it
      // is not reported.
      const auto isQuote = [&](const LoneSign& sign) {
        return side == Side::Either ? sign.partner == letter : Quotes.find(sign.partner) != Quotes.npos;
      };
      const bool closes = side != Side::Opens && close(isQuote);
      if (!closes && side != Side::Closes) open.push_back({int(at), closingQuote(letter)});
    }
  }
  std::erase_if(open, [](const LoneSign& sign) { return sign.place == 0 && Quotes.find(sign.partner) != Quotes.npos; });
  // Closing signs come first, then those left open, so the list as a whole is not in the order of
  // places.
  lone.insert(lone.end(), open.begin(), open.end());
  return lone;
}

}  // namespace fv
