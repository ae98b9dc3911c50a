// The questions behind the browser's commands.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace fv::companions {

// A text that is not empty; none: the user gave up.
std::optional<std::string> askName(std::string_view prompt, std::string_view proposal, bool selected = true);

void askNewCategory();
void askCategoryName();
void askDeleteCategory();
void askCategory();
void askPictures();
void bringPictures(const std::vector<std::string>& paths);  // the user hears when none of them is one
void askToolbars();
void showAboutBox();

}  // namespace fv::companions
