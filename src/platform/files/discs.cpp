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

}  // namespace

std::string discOf(std::string_view path, std::string_view mounts) {
  std::error_code failure;
  std::filesystem::path real = std::filesystem::weakly_canonical(path, failure);
  if (failure) real = path;
  // Of several in each other the innermost has the file, of several at one place the last.
  Mount found;
  for (const Mount& mount : mountsOf(mounts))
    if (holds(mount.place, real.string()) && mount.place.size() >= found.place.size()) found = mount;
  return found.disc ? found.place : std::string();
}

std::string firstDisc(std::string_view mounts) {
  for (const Mount& mount : mountsOf(mounts))
    if (mount.disc) return mount.place;
  return {};
}

}  // namespace fv
