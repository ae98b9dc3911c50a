// The publications and Portfolio files that were open last, for their menus and the first page of the program.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace fv {

enum class RecentList { Publications, Portfolios };

std::vector<std::string> recentFiles(RecentList list);  // the newest first
// To the top, and into the settings at once.
void noteRecentFile(RecentList list, const std::string& path);
void noteOpenPublication();

// The menu item of that command; empty while there is no such file or fewer are shown.
std::string recentFileText(int command);
void openRecentFile(int command);

// Folder and name, with "..." where folders were left out.
enum class PathLimit { Menu = 20, Wide = 25 };
std::string ShortenPathForDisplay(std::string_view path, PathLimit limit = PathLimit::Menu);
std::string escapedForMenu(std::string text);  // every "&" twice

}  // namespace fv
