// The designs of the Portfolio: objects that stand on no page, known by a name and a number. They come from the page as
// copies or by leaving it, and go back as copies.
#pragma once

#include <string>
#include <vector>

#include "model/objects/objects.h"

namespace fv {

struct Design {
  std::string name;
  int number = 0;
  PageObject* object = nullptr;
};
std::vector<Design> portfolioDesigns();  // by name

// The selected object; the user knows why it can't be one. Its number, or 0.
enum class KeepDesign { Move, Copy };
int addToPortfolio(KeepDesign how);
// With its top left corner there, and selected.
bool copyFromPortfolio(int number, Point corner);

void renameDesign(int number, const std::string& name);
void deleteDesign(int number);

}  // namespace fv
