// Items of lists begin with a typed mark in Rich Text Format, and have it as part of their look here.
#pragma once

#include <cstddef>

#include "exchange/texts/imported_text.h"
#include "exchange/texts/rtf_looks.h"
#include "text/stories/text_state.h"

namespace fv {

class RtfLists {
 public:
  // For each paragraph in turn, with the words that its mark takes. A number that would not count so here stays typed.
  void read(ImportedParagraph& paragraph, std::size_t markWords, const RtfShape& shape);

 private:
  ListCount count_;
};

}  // namespace fv
