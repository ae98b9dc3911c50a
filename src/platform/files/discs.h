// On which drive files lie, which of them are optical discs, and where one is mounted.
#pragma once

#include <string>
#include <string_view>

namespace fv {

inline constexpr std::string_view MountList = "/proc/self/mountinfo";

// Where the drive is mounted that holds the path, or would hold it.
std::string driveOf(std::string_view path, std::string_view mounts = MountList);
// The same for an optical disc; empty: the path lies on none.
std::string discOf(std::string_view path, std::string_view mounts = MountList);
std::string firstDisc(std::string_view mounts = MountList);
// A path on a disc that is not in its drive now: it leads into the drive's folder, or into one that comes and goes with
// what is put into the machine.
inline constexpr std::string_view DriveList = "/etc/fstab";
bool isOnAbsentDisc(std::string_view path, std::string_view mounts = MountList, std::string_view drives = DriveList);

}  // namespace fv
