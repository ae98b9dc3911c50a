// Calls from one program of this user to a window of another.
#pragma once

#include <cstdint>
#include <string_view>

namespace fv {

inline constexpr std::size_t LongestMessage = 259;  // bytes of the text

bool windowExists(std::uint32_t window);

// Waits for the answer of that window's message handler, at most 5 seconds; false when there is no such window, the
// text is too long or nobody answers. The sender may be 0.
bool sendToWindow(std::uint32_t window, int number, std::string_view text, std::uint32_t sender = 0);

}  // namespace fv
