#include "platform/files/discs.h"

#include <filesystem>
#include <fstream>
#include <sstream>
#include <vector>

namespace fv {

namespace {

struct Mount {
  std::string place;
  bool disc = false;
};

// Blanks and line ends in names stand as a backslash with three octal digits.
std::string plainName(std::string_view written) {
  std::string name;
  for (std::size_t i = 0; i < written.size(); ++i) {
    if (written[i] != '\\' || i + 3 >= written.size()) {
      name += written[i];
      continue;
    }
    name += char((written[i + 1] - '0') << 6 | (written[i + 2] - '0') << 3 | (written[i + 3] - '0'));
    i += 3;
  }
  return name;
}

std::vector<Mount> mountsOf(std::string_view list) {
  std::vector<Mount> mounts;
  std::ifstream file{std::string(list)};
  for (std::string line; std::getline(file, line);) {
    std::istringstream words(line);
    std::string word, place, system;
    for (int i = 0; i < 5; ++i) words >> place;
    while (words >> word && word != "-") {
    }
    if (words >> system) mounts.push_back({plainName(place), system == "iso9660" || system == "udf"});
  }
  return mounts;
}

bool holds(const std::string& place, const std::string& path) {
  return path.starts_with(place) && (place.ends_with('/') || path.size() == place.size() || path[place.size()] == '/');
}

std::string realPath(std::string_view path) {
  std::error_code failure;
  const std::filesystem::path real = std::filesystem::weakly_canonical(path, failure);
  return failure ? std::string(path) : real.string();
}

// Of several in each other the innermost has the file, of several at one place the last.
Mount mountOf(const std::string& path, std::string_view mounts) {
  Mount found{.place = "/"};
  for (const Mount& mount : mountsOf(mounts))
    if (holds(mount.place, path) && mount.place.size() >= found.place.size()) found = mount;
  return found;
}

}  // namespace

std::string driveOf(std::string_view path, std::string_view mounts) { return mountOf(realPath(path), mounts).place; }

std::string discOf(std::string_view path, std::string_view mounts) {
  const Mount mount = mountOf(realPath(path), mounts);
  return mount.disc ? mount.place : std::string();
}

bool isOnAbsentDisc(std::string_view path, std::string_view mounts, std::string_view drives) {
  const std::string real = realPath(path), mounted = mountOf(real, mounts).place;
  std::ifstream list{std::string(drives)};
  for (std::string line; std::getline(list, line);) {
    std::istringstream words(line);
    std::string device, place, systems;
    words >> device >> place >> systems;
    const bool reads = systems.find("iso9660") != systems.npos || systems.find("udf") != systems.npos;
    if (reads && !device.starts_with('#') && holds(plainName(place), real) && mounted != plainName(place)) return true;
  }
  for (const std::string_view removable : {"/media/", "/run/media/"})
    if (real.starts_with(removable) && !mounted.starts_with(removable)) return true;
  return false;
}

std::string firstDisc(std::string_view mounts) {
  for (const Mount& mount : mountsOf(mounts))
    if (mount.disc) return mount.place;
  return {};
}

}  // namespace fv
