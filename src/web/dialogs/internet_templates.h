// Templates on a server, in folders that are their categories. Each has a small file for its preview; files are fetched
// when they are first asked for, and stay for the run.
#pragma once

#include <string>
#include <vector>

namespace fv {

bool ConnectTemplateServer();  // false: the user was told why
void CloseTemplateServer();

// As they are shown, in the order of the server, up to the number that a page has room for.
std::vector<std::string> ListInternetCategories();
std::vector<std::string> ListInternetTemplates(const std::string& category);

struct InternetTemplate {
  std::string category;  // both as they are listed
  std::string name;
};
enum class TemplateFile { Preview, Whole };
// A copy on this machine; empty: it could not be fetched, and may be asked for again.
std::string FetchInternetTemplateFile(const InternetTemplate& wanted, TemplateFile file);

}  // namespace fv
