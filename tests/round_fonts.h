// Fonts with round widths for tests of text; fonts/make_fonts.py tells their measures.
#pragma once

#include <string>

#include "platform/graphics/fonts/font_catalog.h"
#include "test_data.h"

namespace fv {

// As long as it lives, "Round Widths" in its four styles is the only family; it stands in for all others.
struct RoundFonts {
  RoundFonts() {
    std::vector<std::string> files;
    for (const char* style : {"regular", "bold", "italic", "bold_italic"}) {
      files.push_back(testFile("fonts/round_" + std::string(style) + ".ttf"));
    }
    fontCatalog().useFiles(std::move(files));
  }
  ~RoundFonts() { fontCatalog().useFiles({}); }
};

}  // namespace fv
