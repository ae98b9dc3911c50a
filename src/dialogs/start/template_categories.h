// Templates by category, as the settings name them from the top, and the wizard page on which a category is chosen.
#pragma once

#include <string>
#include <vector>

namespace fv {

struct ListedTemplate {
  std::string path;
  int disc = 0;  // on which it lies; 0: none
};
std::vector<std::string> templateNames(const std::vector<std::string>& categories);
ListedTemplate templateCalled(const std::string& name, const std::vector<std::string>& categories);
std::string templateFile(const std::string& name, const std::vector<std::string>& categories);  // where it lies now

void registerTemplateCategories();

}  // namespace fv
