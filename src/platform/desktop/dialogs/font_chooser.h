// The lists of fonts and of their styles in a dialog. Each font shows its name in its own letters. The dialog's
// listener hands on its events and adds what else the dialog has.
#pragma once

#include <string>
#include <string_view>

#include "platform/desktop/dialogs/dialog.h"
#include "platform/graphics/fonts/font_face.h"

namespace fv {

// "Regular", "Bold Italic".
std::string styleName(const FontFace& face);

// The name of a family in its own letters, in the interface font where it has none for it.
void paintFontName(Surface& surface, const Rect& rect, std::string_view family, Color color);

class FontChooser {
 public:
  enum Item : int { Fonts = 1136, Styles = 1137 };

  // What the lists begin with; an unknown family stands in the field and is no choice.
  void opening(Dialog dialog, std::string_view family, int weight = 400, bool italic = false);
  // True when another face was chosen.
  bool command(Dialog dialog, int id, int notification);

  const FontFace* face() const { return face_; }  // none without a choice

 private:
  void showStyles(Dialog dialog, std::string_view family, int weight, bool italic);

  const FontFace* face_ = nullptr;
};

}  // namespace fv
