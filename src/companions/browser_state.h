// How the browser was started and what it keeps for its user, beside the open gallery.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/desktop/dialogs/message_box.h"
#include "platform/desktop/windows/window.h"

namespace fv {
enum class StringId : int;
}

namespace fv::companions {

struct BrowserState {
  Window window;
  std::uint32_t owner = 0;      // number of the window that pictures are chosen for; 0: none
  bool embedded = false;        // it shows an object of the owner's publication
  std::string publication;      // with that object
  bool referencePrint = false;  // catalogues for a printed book: crop marks, page numbers
  bool relativePaths = false;   // pictures below the clipart folder are stored so that it can move
};
BrowserState& browserState();

std::string preference(std::string_view key);
void setPreference(std::string_view key, std::string_view text);

// Over the browser's window, with its name.
BoxAnswer showBox(std::string_view text, unsigned type);
BoxAnswer showBox(StringId text, unsigned type);

}  // namespace fv::companions
