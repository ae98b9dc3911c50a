// Tables of rules that lie beside the program, where everybody can add to them: a row a line, its fields between tabs,
// in UTF-8. The first line names the fields.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace fv {

// Each row with so many fields, empty where the line has fewer. None without the file.
std::vector<std::vector<std::string>> rowsOfRuleFile(std::string_view name, std::size_t fields);

}  // namespace fv
