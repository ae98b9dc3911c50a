#include "docfile/file_hooks.h"
#include "platform/testing/answers.h"
#include "test_store.h"

namespace fv {

TEST(LostPicturesTest, OneThatTheUserFindsLeadsToTheOthers) {
  TestStore store;
  makeFolder(store.folder / "pictures");
  const std::string paths[] = {store.folder / "moon.bmp", store.folder / "pictures/sea.bmp",
                               store.folder / "pictures/owl.bmp"};
  for (const std::string& path : paths) replaceWholeFile(path, Bytes(), DiskWait::None);
  SetFileHooks({.choosePicture = [&](PictureEntry&) { return paths[1]; }});
  for (const char* path : {"C:\\PICS\\MOON.BMP", "C:\\PICS\\SEA.BMP", "C:\\PICS\\OWL.BMP"}) {
    const PictureEntry entry{.pictureType = PictureTypeCode::BmpFile, .path = path};
    store.add(ObjectKindCode::Picture)->as<PictureData>()->geometry.pictureEntry =
        std::int16_t(AddPictureEntry(&entry));
  }
  ASSERT_TRUE(store.save("plan.fvp"));

  Answers answers;
  answers.box(BoxAnswer::Yes).box(BoxAnswer::Yes);  // to look for it, and to show what is beside it
  ASSERT_TRUE(store.open("plan.fvp"));
  for (std::size_t i = 0; i < std::size(paths); ++i) EXPECT_EQ(store.publication().pictures.entries[i]->path, paths[i]);
}

}  // namespace fv
