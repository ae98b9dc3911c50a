#include "shared/clipart_browser.h"

#include <gtest/gtest.h>

#include "shared/file_io.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "test_folder.h"
#include "test_samples.h"

namespace fv {

TEST(ClipartBrowser, GalleriesFillTheMenu) {
  const TestSamples none;
  Session session;
  MenuItems menu;
  ClearSettings("Common\\GalleryCDNames");
  EXPECT_EQ(FillGalleryMenu(menu, 6020), 0);
  WriteSetting("Common\\GalleryCDNames", "Birds", ";;Disc 1;birds.gal");
  WriteSetting("Common\\GalleryCDNames", "Arts & Crafts", "one field");
  EXPECT_EQ(FillGalleryMenu(menu, 6020), 2);
  EXPECT_EQ(menu[1].text, "Arts && Crafts");
  EXPECT_EQ(menu[1].id, 6021);
  EXPECT_EQ(clipartGalleries()[0].disc, "Disc 1");
  EXPECT_EQ(clipartGalleries()[0].place, "birds.gal");
  EXPECT_EQ(clipartGalleries()[1].place, "");
}

TEST(ClipartBrowser, IsThereWhenItsFileIs) {
  const TestSamples none;
  Session session;
  const TestFolder folder;
  EXPECT_FALSE(HasClipartBrowser());
  WriteSetting("Directories", "ClipartBrowser", folder / "clipvane");
  EXPECT_FALSE(HasClipartBrowser());
  CloseFile(CreateNewFile(folder / "clipvane"));
  EXPECT_EQ(clipartBrowserPath(), folder / "clipvane");
  DeleteSetting("Directories", "ClipartBrowser");
}

}  // namespace fv
