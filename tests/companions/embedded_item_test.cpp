#include "companions/embedded_item.h"

#include "platform/graphics/metafiles/metafile_records.h"
#include "shared/clipart_contents.h"
#include "test_browser.h"

namespace fv::companions {

static std::optional<ClipartContents> contentsOf(const std::string& path) {
  std::vector<std::uint8_t> bytes;
  readWholeFile(path, bytes);
  return readClipartContents(bytes);
}

class EmbeddedItemTest : public BrowserTest {
 protected:
  EmbeddedItemTest() {
    browserState().embedded = true;
    browserState().publication = "Newsletter";
    replaceWholeFile(object, {});
  }
  const std::string object = folder / "object";
};

TEST_F(EmbeddedItemTest, GivesBackTheChosenPictureAndShowsItAgain) {
  addCategory("Boats");
  addPictures({drawing("dinghy.wmf"), photo("ferry.png")});
  saveGallery(folder / "lake.GAL");
  openEmbeddedItem(object);  // a new one
  EXPECT_TRUE(gallery().categories.empty());
  openGallery(folder / "lake.GAL");
  Answers answers;
  selectPicture(1);
  answers.box(BoxAnswer::Yes);
  EXPECT_TRUE(mayCloseEmbeddedItem());
  EXPECT_EQ(answers.last().text, "Update Newsletter?");
  const auto contents = contentsOf(object);
  ASSERT_TRUE(contents);
  EXPECT_EQ(contents->picture, folder / "ferry.png");
  EXPECT_EQ(detectMetafile(contents->drawing), MetafileKind::Plain);

  newGallery();
  openEmbeddedItem(object);
  EXPECT_EQ(gallery().path, folder / "lake.GAL");
  EXPECT_EQ(gallery().picture, 1);
  EXPECT_TRUE(mayCloseEmbeddedItem());  // nothing has changed

  // Where the file is gone the publication keeps its drawing.
  removeFile(folder / "ferry.png");
  answers.box(BoxAnswer::Cancel);
  updateEmbeddedItem();
  EXPECT_EQ(contentsOf(object), contents);
}

TEST_F(EmbeddedItemTest, APictureWithoutAGalleryGetsOne) {
  replaceWholeFile(object, writeClipartContents({"", "Boats", drawing("dinghy.wmf"), {1, 2}}));
  openEmbeddedItem(object);
  EXPECT_EQ(findCategory("Boats"), 0);
  EXPECT_EQ(names(), std::vector<std::string>{"dinghy.wmf"});
}

TEST(ClipartContents, LongTextsAndDrawingsComeBack) {
  const ClipartContents contents{std::string(254, 'a'), std::string(255, 'b'), "/c", {1, 2, 3}};
  const std::vector<std::uint8_t> bytes = writeClipartContents(contents);
  EXPECT_EQ(readClipartContents(bytes), contents);
  EXPECT_FALSE(readClipartContents(Bytes(bytes).first(bytes.size() - 1)));
  EXPECT_FALSE(readClipartContents({}));
}

}  // namespace fv::companions
