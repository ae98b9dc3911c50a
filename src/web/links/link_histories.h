// Addresses that were typed before, the newest first.
#pragma once

#include <string>
#include <vector>

namespace fv {

enum class HyperlinkKind : std::uint16_t;

std::vector<std::string> linkHistory(HyperlinkKind kind);
void RememberLinkHistory(HyperlinkKind kind, const std::string& address);

}  // namespace fv
