// A gallery as it lies on the disk: a compound file of categories, each a list of pictures that stand elsewhere, with a
// small picture of each. What is written is held back until commit. Nothing in the file is trusted.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/files/compound_file.h"
#include "platform/graphics/image.h"

namespace fv::companions {

inline constexpr Size ThumbnailSize{100, 80};

struct PictureRecord {
  std::string path;  // as stored
  std::string second, date;
  std::uint32_t fileSize = 0;
  Image thumbnail;  // none: it could not be read
};

struct CategoryEntry {
  int number = 0;
  std::string name;
  friend bool operator==(const CategoryEntry&, const CategoryEntry&) = default;
};

class GalleryFile {
 public:
  FileError create();  // without a name
  // Where it cannot be changed it is shared with other readers.
  FileError open(const std::string& path);
  // What is there is replaced at the end, and from then on this is the new file.
  FileError saveAs(const std::string& path);
  FileError commit();
  void close();

  bool isWritable() const { return writable_; }
  bool isOldForm() const { return version_ < CurrentVersion; }  // names stand with the pictures there
  FileError convert();

  // One of each number and name.
  std::vector<CategoryEntry> categories() const;
  FileError writeCategories(std::span<const CategoryEntry> categories);
  std::vector<int> pictures(int category) const;
  FileError writePictures(int category, std::span<const int> pictures);

  enum class Read { Texts, All };
  std::optional<PictureRecord> picture(int category, int number, Read what) const;
  FileError writePicture(int category, int number, const PictureRecord& record);

  // Numbers of what was removed come first.
  int freeCategory();
  int freePicture(int category);
  FileError addCategory(int category);  // with no pictures
  FileError removeCategory(int category);
  FileError removePicture(int category, int number);

 private:
  static constexpr int CurrentVersion = 2;

  Storage storageOf(int category) const;
  int takeNumber(Storage& storage, std::size_t count, bool categories);

  Storage root_;
  bool writable_ = false;
  int version_ = CurrentVersion;
};

}  // namespace fv::companions
