#include "shared/web_addresses.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "platform/files/trimmed.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

bool isHarmlessAddress(std::string_view address) {
  static constexpr std::string_view Programs[] = {"javascript", "vbscript", "data"};
  const std::size_t colon = address.find(':');
  if (colon == address.npos) return true;
  std::string scheme(address.substr(0, colon));
  std::erase_if(scheme, [](char letter) { return std::uint8_t(letter) <= ' '; });  // browsers pass over them
  return std::ranges::none_of(Programs, [&](std::string_view program) { return sameText(program, scheme); });
}

// Of a page beside this one, "news.html", there is no server to ask.
static bool beginsWithServer(std::string_view address) {
  static constexpr std::string_view FileTypes[] = {"htm", "html", "shtml", "php", "asp", "jsp", "cgi",
                                                   "pdf", "txt",  "doc",   "gif", "jpg", "png", "zip"};
  const std::string_view server = address.substr(0, address.find_first_of("/?#"));
  const std::string_view name = server.substr(0, server.find(':')), port = server.substr(name.size());
  const std::size_t dot = name.rfind('.');
  if (dot == name.npos || name.starts_with('.') || name.ends_with('.') || name.find_first_of("@ ") != name.npos ||
      port.find_first_not_of(":0123456789") != port.npos)
    return false;
  return std::ranges::none_of(FileTypes, [&](std::string_view type) { return sameText(type, name.substr(dot + 1)); });
}

std::string completeWebAddress(std::string text) {
  const std::string_view http = LoadStringRes(StringId::Http);
  text = trimmed(std::move(text));
  // An address may be pasted behind what stands in the field.
  if (sameText(text.substr(0, http.size()), http) && text.find('/', http.size()) == text.find("://", http.size()) + 1)
    text.erase(0, http.size());
  if (beginsWithServer(text)) text.insert(0, http);
  return sameText(text, http) || !isHarmlessAddress(text) ? std::string() : text;
}

}  // namespace fv
