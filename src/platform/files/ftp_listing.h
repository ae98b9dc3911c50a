// What FTP servers answer when they are asked for the files in a folder.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

struct FtpEntry {
  std::string name;
  std::uint64_t size = 0;
  std::int64_t modified = 0;  // seconds since 1970; 0: not told
  bool folder = false;
  bool link = false;  // to a file or a folder, the listing doesn't tell
};

inline constexpr std::size_t MostFtpEntries = 100'000;

// Lines of facts, as after MLSD, and those of Unix and Windows after LIST, which tell no time zone and at times no
// year: `now` is what they are seen from. "." and "..", names that are no plain names, and lines that nobody can read
// are left out. None: more than MostFtpEntries.
std::optional<std::vector<FtpEntry>> readFtpListing(std::string_view listing, std::int64_t now);

}  // namespace fv
