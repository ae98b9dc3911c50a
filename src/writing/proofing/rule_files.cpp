#include "writing/proofing/rule_files.h"

#include <algorithm>
#include <cstdint>

#include "platform/files/files.h"
#include "shared/paths.h"
#include "shared/settings.h"

namespace fv {

std::vector<std::vector<std::string>> rowsOfRuleFile(std::string_view name, std::size_t fields) {
  std::vector<std::uint8_t> bytes;
  readWholeFile(joinPath(ProgramFolder(), name), bytes);
  std::string_view left = asText(bytes);
  const auto takeUpTo = [](std::string_view& from, char end) {
    const std::string_view taken = from.substr(0, from.find(end));
    from.remove_prefix(std::min(taken.size() + 1, from.size()));
    return taken;
  };
  std::vector<std::vector<std::string>> rows;
  takeUpTo(left, '\n');
  while (!left.empty()) {
    std::string_view line = takeUpTo(left, '\n');
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (line.empty()) continue;
    std::vector<std::string>& row = rows.emplace_back(fields);
    for (std::string& field : row) field = takeUpTo(line, '\t');
  }
  return rows;
}

}  // namespace fv
