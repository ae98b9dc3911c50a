// Which files lie on an optical disc, and where one is mounted.
#pragma once

#include <string>
#include <string_view>

namespace fv {

inline constexpr std::string_view MountList = "/proc/self/mountinfo";

// Where the disc is mounted that holds the path; empty: none does.
std::string discOf(std::string_view path, std::string_view mounts = MountList);
std::string firstDisc(std::string_view mounts = MountList);

}  // namespace fv
