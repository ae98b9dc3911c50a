// The open gallery: its categories and the pictures of the current one. Each change is in the file's transaction at
// once; saving commits it.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "companions/gallery_file.h"

namespace fv::companions {

// Numbered as the commands that choose them.
enum class ViewMode { SmallPictures = 32771, PictureDetails, FitToWindow };

struct GalleryPicture {
  int category = 0, number = 0;
  std::string path;  // whole
  std::string second, date;
  std::uint32_t fileSize = 0;
  std::optional<bool> isThere;  // none: not looked for yet
};

struct GalleryCategory {
  int number = 0;
  std::string name;
  int pictureCount = 0;
};

struct Gallery {
  GalleryFile file;
  std::string path;  // empty: it has no name yet
  std::vector<GalleryCategory> categories;
  std::vector<GalleryPicture> pictures;  // of the current category
  int category = -1, picture = -1;
  ViewMode mode = ViewMode::SmallPictures;
  ViewMode modeBefore = ViewMode::SmallPictures;  // one picture filled the window
  bool modified = false;

  GalleryCategory* currentCategory() { return category < 0 ? nullptr : &categories[std::size_t(category)]; }
  GalleryPicture* currentPicture() { return picture < 0 ? nullptr : &pictures[std::size_t(picture)]; }
};
Gallery& gallery();

// Told after each change of categories or pictures.
void whenGalleryChanges(std::function<void()> changed);

void newGallery();
// The user hears why not. A disc that is missing is asked for.
bool openGallery(const std::string& path);
bool saveGallery(const std::string& path);
std::string galleryName();  // for people

void selectCategory(int place);
int findCategory(const std::string& name);  // -1: none
std::vector<GalleryPicture> picturesOf(int place);
bool addCategory(const std::string& name);
bool renameCategory(const std::string& name);  // the current one, as the next
void deleteCategory();

// Files that are no pictures are passed over; the last one that was added is selected. False: all of them were no
// pictures.
bool addPictures(const std::vector<std::string>& paths);
void removePicture(int place);
void updatePicture(const GalleryPicture& picture);  // its record, from a path that has changed
// Another way of storing paths, for the whole category.
void storePathsAnew();
void movePicture(int place, int category);
Image thumbnailOf(const GalleryPicture& picture);  // none: it cannot be read

}  // namespace fv::companions
