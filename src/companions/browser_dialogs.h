// The questions behind the browser's commands.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace fv::companions {

// A text that is not empty; none: the user gave up.
std::optional<std::string> askName(std::string_view prompt, std::string_view proposal, bool selected = true);

void askNewCategory();
void askCategoryName();
void askDeleteCategory();
void askCategory();
void askPictures();
void askToolbars();
void showAboutBox();

}  // namespace fv::companions
