// Galleries as documents: opened and saved from the menu, with the questions that belong to it, and those open last.
#pragma once

#include <string>
#include <vector>

namespace fv::companions {

// Changes are saved or given up first. False: the user wants to stay.
bool mayCloseGallery();
void beginNewGallery();
void openOtherGallery();                           // asks which
bool openGalleryInstead(const std::string& path);  // of the one that is open
bool saveOpenGallery();
bool saveGalleryAs();
// Where nobody can be asked any more: what was changed stands first among those open last.
void keepGallery();

inline constexpr int MostRecentGalleries = 4;
std::vector<std::string> recentGalleries();  // the newest first
void noteRecentGallery(const std::string& path);

}  // namespace fv::companions
