#include "companions/gallery_file.h"

#include <gtest/gtest.h>

#include <fstream>
#include <random>

#include "shared/storages.h"
#include "test_folder.h"

namespace fv::companions {

using Numbers = std::vector<int>;

static PictureRecord record(const std::string& path, Color color) {
  PictureRecord made{path, "", "Friday, January 01, 2027", 1234, Image(100, 80, 32)};
  made.thumbnail.fill(color);
  return made;
}

static std::vector<std::uint8_t> streamOf(const std::string& path, const std::string& storage,
                                          const std::string& name) {
  Storage root, inner;
  std::vector<std::uint8_t> bytes;
  openCompoundFile(path, {.write = false}, root);
  if (!storage.empty()) root.openStorage(storage, {.write = false}, inner);
  readWholeStream(storage.empty() ? root : inner, name, bytes);
  return bytes;
}

TEST(GalleryFile, KeepsWhatWasWrittenAndCommitted) {
  const TestFolder folder;
  const std::string path = folder / "party.GAL";
  GalleryFile file;
  ASSERT_EQ(file.create(), FileError::None);
  ASSERT_EQ(file.saveAs(path), FileError::None);
  file.close();
  EXPECT_EQ(streamOf(path, "", "BROWSER"), (std::vector<std::uint8_t>{0xCE, 0x3F, 0x3D, 3, 2, 0, 0, 0, 0, 0}));

  ASSERT_EQ(file.open(path), FileError::None);
  const std::vector<CategoryEntry> categories = {{0, "Animals"}, {1, "Bäume und Ähren"}, {2, "Čeština"}};
  for (const CategoryEntry& category : categories) EXPECT_EQ(file.addCategory(category.number), FileError::None);
  file.writeCategories(categories);
  file.writePicture(1, 0, record("/home/anna/pictures", {200, 30, 40}));
  file.writePictures(1, Numbers{0});
  ASSERT_EQ(file.commit(), FileError::None);
  file.writeCategories({});  // never committed
  file.close();

  ASSERT_EQ(file.open(path), FileError::None);
  EXPECT_EQ(file.categories(), categories);
  EXPECT_EQ(file.pictures(1), Numbers{0});
  const auto picture = file.picture(1, 0, GalleryFile::Read::All);
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->path, "/home/anna/pictures");
  EXPECT_EQ(picture->date, "Friday, January 01, 2027");
  EXPECT_EQ(picture->thumbnail.color(50, 40), (Color{200, 30, 40}));
  file.close();
  const std::vector<std::uint8_t> stored = streamOf(path, "BROWSER1", "0");
  EXPECT_EQ(stored[6], 20);  // one more than the path has letters, then two zeros behind them
  EXPECT_EQ(stored[8 + 19] + stored[8 + 20], 0);
}

TEST(GalleryFile, NumbersThatAreFreeAgainComeFirst) {
  GalleryFile file;
  file.create();
  std::vector<CategoryEntry> categories;
  for (int i = 0; i < 5; ++i) {
    const int number = file.freeCategory();
    EXPECT_EQ(number, i);
    file.addCategory(number);
    categories.push_back({number, std::to_string(i)});
    file.writeCategories(categories);
  }
  file.removeCategory(3);
  categories.erase(categories.begin() + 3);
  file.writeCategories(categories);
  EXPECT_EQ(file.freeCategory(), 3);
  // The list of free numbers is lost: the count is taken already.
  EXPECT_EQ(file.freeCategory(), 5);

  Numbers pictures;
  for (int i = 0; i < 3; ++i) {
    pictures.push_back(file.freePicture(0));
    file.writePicture(0, pictures.back(), record("a", White));
    file.writePictures(0, pictures);
  }
  file.removePicture(0, 1);
  EXPECT_EQ(file.freePicture(0), 1);
}

static void writeOldGallery(const std::string& path) {
  Storage root, first, second;
  createCompoundFile(path, {}, root);
  ByteWriter header, index;
  header.u32(0x033D3FCE);
  header.u16(1);
  header.u32(3);
  for (const int number : {0, 7, 0}) header.u32(std::uint32_t(number));  // one stands there twice
  writeWholeStream(root, "BROWSER", header.bytes);
  index.u16(4);
  for (const char c : std::string_view("Sea\xE9", 4)) index.u8(std::uint8_t(c));
  index.u8(0);
  index.u32(2);
  index.u32(5);
  index.u32(6);
  root.createStorage("BROWSER0", {}, first);
  writeWholeStream(first, "BROWSER0", index.bytes);
  root.createStorage("BROWSER7", {}, second);
  writeWholeStream(second, "BROWSER7", ByteWriter{{1, 0, 'B', 0, 0, 0, 0, 0}}.bytes);
}

TEST(GalleryFile, AnOldGalleryBecomesOneOfToday) {
  const TestFolder folder;
  const std::string path = folder / "old.gal";
  writeOldGallery(path);
  GalleryFile file;
  ASSERT_EQ(file.open(path), FileError::None);
  const std::vector<CategoryEntry> categories = {{0, "Seaé"}, {7, "B"}};
  EXPECT_TRUE(file.isOldForm());
  EXPECT_EQ(file.categories(), categories);
  ASSERT_EQ(file.convert(), FileError::None);
  ASSERT_EQ(file.commit(), FileError::None);
  file.close();
  ASSERT_EQ(file.open(path), FileError::None);
  EXPECT_FALSE(file.isOldForm());
  EXPECT_EQ(file.categories(), categories);
  EXPECT_EQ(file.pictures(0), (Numbers{5, 6}));
  EXPECT_FALSE(file.picture(0, 5, GalleryFile::Read::All));  // named, but not there
}

// Whatever a byte says, what can be read is read, and nothing else happens.
TEST(GalleryFile, DamagedOnesDoNoHarm) {
  const TestFolder folder;
  const std::string path = folder / "whole.GAL", damaged = folder / "damaged.GAL";
  GalleryFile file;
  file.create();
  file.writeCategories(std::vector<CategoryEntry>{{0, "Animals"}, {1, "Boats"}});
  for (const int category : {0, 1}) {
    file.addCategory(category);
    for (const int number : {0, 1, 2}) file.writePicture(category, number, record("/pictures/boat.wmf", White));
    file.writePictures(category, Numbers{0, 1, 2});
  }
  file.saveAs(path);
  file.close();
  std::vector<std::uint8_t> bytes;
  readWholeFile(path, bytes);
  std::mt19937 random(19);
  int opened = 0;
  for (int i = 0; i < 200; ++i) {
    std::vector<std::uint8_t> wrong = bytes;
    for (unsigned count = 1 + random() % 6; count > 0; --count) wrong[random() % wrong.size()] = std::uint8_t(random());
    if (random() % 8 == 0) wrong.resize(random() % wrong.size());
    std::ofstream(damaged, std::ios::binary).write(reinterpret_cast<const char*>(wrong.data()), std::ssize(wrong));
    GalleryFile each;
    if (each.open(damaged) != FileError::None) continue;
    ++opened;
    for (const CategoryEntry& category : each.categories()) {
      for (const int number : each.pictures(category.number)) {
        const auto picture = each.picture(category.number, number, GalleryFile::Read::All);
        EXPECT_TRUE(!picture || picture->thumbnail.isNull() || picture->thumbnail.size() == ThumbnailSize);
      }
    }
  }
  EXPECT_GT(opened, 50);
}

TEST(GalleryFile, ReadersShareOneThatCannotBeChanged) {
  const TestFolder folder;
  const std::string path = folder / "shared.GAL";
  GalleryFile first, second;
  first.create();
  first.saveAs(path);
  EXPECT_EQ(second.open(path), FileError::InUse);
  first.close();
  setReadOnly(path, true);
  EXPECT_EQ(first.open(path), FileError::None);
  EXPECT_EQ(second.open(path), FileError::None);
  EXPECT_FALSE(second.isWritable());
  EXPECT_NE(second.writeCategories({}), FileError::None);
}

}  // namespace fv::companions
