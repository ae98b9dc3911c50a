#include "web/site/site_files.h"

#include "platform/files/code_page.h"

namespace fv {

std::string escaped(std::string_view text) {
  std::string html;
  for (const char32_t character : charactersOfUtf8(text)) {
    switch (character) {
      case U'&':
        html += "&amp;";
        break;
      case U'<':
        html += "&lt;";
        break;
      case U'>':
        html += "&gt;";
        break;
      case U'"':
        html += "&quot;";
        break;
      default:
        if (character < 128) {
          html += char(character);
        } else {
          html += "&#" + std::to_string(std::uint32_t(character)) + ";";
        }
    }
  }
  return html;
}

}  // namespace fv
