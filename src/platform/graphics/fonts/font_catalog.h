// The fonts of this computer: families, their faces, and stand-ins for missing ones.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/fonts/font_face.h"

namespace fv {

class FontCatalog {
 public:
  FontCatalog();
  ~FontCatalog();

  // Sorted without regard to case. "Arial", "Times New Roman", "Courier New" and "Symbol" are among them even where
  // this computer lacks them; their stand-ins show them.
  const std::vector<std::string>& families();
  std::vector<const FontFace*> faces(std::string_view family);  // by style, then weight; empty for an unknown family
  bool has(std::string_view family);

  // The face nearest to the wish: of that family, else of a stand-in. Never fails.
  const FontFace& match(std::string_view family, int weight = 400, bool italic = false);

  // Looks again when fonts were installed or removed since, and tells whether they were. Faces that were given out
  // before can still be used.
  bool refresh();

  // From now on only these files count, so that tests measure the same everywhere; none brings the computer's back.
  void useFiles(std::vector<std::string> files);

 private:
  struct State;
  State& state();
  std::unique_ptr<State> state_;
  std::vector<std::unique_ptr<State>> earlier_;
  std::vector<std::string> files_;
};

// The one catalogue of this process. Nothing is read before the first question.
FontCatalog& fontCatalog();

}  // namespace fv
