// Headers and footers: texts of a master page that stand at its margins and keep their place there.
#pragma once

#include <string>

#include "model/objects/objects.h"
#include "model/view_words.h"

namespace fv {

enum class HeaderKind { Header, Footer };

// What a wizard shows of one: lines of text, in which fields have their names, as in "Page <Page Number>".
struct HeaderText {
  std::string text;
  int alignment = 4;  // as in TextAlignment
  friend bool operator==(const HeaderText&, const HeaderText&) = default;
};

PageObject* findHeader(HeaderKind kind, MasterView side);
HeaderText readHeader(PageObject* header);
// Without an undo step. What has no text is taken away.
void writeHeader(HeaderKind kind, MasterView side, const HeaderText& wanted);

// After the size of the pages or their margins changed.
void RepositionHeadersFooters();

}  // namespace fv
