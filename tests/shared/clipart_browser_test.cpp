#include "shared/clipart_browser.h"

#include <gtest/gtest.h>

#include "platform/files/files.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "test_folder.h"
#include "test_samples.h"

namespace fv {

TEST(ClipartBrowser, GalleriesStandInTheSettings) {
  const TestSamples none;
  Session session;
  ClearSettings("Common\\GalleryCDNames");
  EXPECT_TRUE(clipartGalleries().empty());
  WriteSetting("Common\\GalleryCDNames", "Birds", ";;Disc 1;birds.gal");
  WriteSetting("Common\\GalleryCDNames", "Arts & Crafts", "one field");
  ASSERT_EQ(clipartGalleries().size(), 2u);
  EXPECT_EQ(clipartGalleries()[1].name, "Arts & Crafts");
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
  replaceWholeFile(folder / "clipvane", {});
  EXPECT_EQ(clipartBrowserPath(), folder / "clipvane");
  DeleteSetting("Directories", "ClipartBrowser");
}

}  // namespace fv
