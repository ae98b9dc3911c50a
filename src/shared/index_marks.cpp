#include "shared/index_marks.h"

#include <algorithm>

#include "shared/word_letters.h"

namespace fv {

// The last slash parts an entry, so a main one may hold others. Those of a sub entry stand behind a backslash.
static constexpr std::string_view Slash = "/", SlashOfSub = "\\/";

static std::string replaced(std::string text, std::string_view old, std::string_view with) {
  for (std::size_t at = text.find(old); at != std::string::npos; at = text.find(old, at + with.size()))
    text.replace(at, old.size(), with);
  return text;
}

std::string IndexMark::text() const {
  const std::string_view gap = main.ends_with('\\') ? " " : "";  // else that would hide the slash behind it
  return main + std::string(gap) + '/' + replaced(sub, Slash, SlashOfSub);
}

std::string IndexMark::shown() const { return sub.empty() ? main : main + '/' + sub; }

IndexMark ParseIndexEntry(std::string_view text) {
  std::size_t slash = text.rfind('/');
  while (slash != std::string_view::npos && slash > 0 && text[slash - 1] == '\\') slash = text.rfind('/', slash - 1);
  if (slash == std::string_view::npos) slash = std::min(text.rfind('/'), text.size());
  const std::string sub = withoutOuterGaps(text.substr(std::min(slash + 1, text.size())));
  return {withoutOuterGaps(text.substr(0, slash)), replaced(sub, SlashOfSub, Slash)};
}

}  // namespace fv
