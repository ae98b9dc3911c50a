// The browser with its window, a folder for galleries and some pictures in it.
#pragma once

#include <gtest/gtest.h>

#include "companions/browser_state.h"
#include "companions/browser_window.h"
#include "companions/gallery.h"
#include "companions/thumbnail_view.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/metafiles/metafile_recorder.h"
#include "platform/testing/answers.h"
#include "platform/testing/dialog_user.h"
#include "platform/testing/test_application.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "test_folder.h"

namespace fv::companions {

class BrowserTest : public testing::Test, protected TestApplication {
 protected:
  BrowserTest() {
    removeFolder(configFolder() + "/folvanta");
    WriteSetting("Browser\\2.0\\GraphicImportFilters", "PNG", "I,vloacc10,png,R");
    WriteSetting("Browser\\2.0\\GraphicImportFilters", "Photo CD", "I,another,pcd,R");
    EXPECT_TRUE(createBrowserWindow());
    newGallery();
  }

  std::string drawing(const std::string& name, Color color = {200, 30, 40}) {
    MetafileRecorder recorder(MetafileKind::Placeable, {100, 50}, 100);
    recorder.fillRect(Rect{0, 0, 100, 50}, Brush::solid(color));
    replaceWholeFile(folder / name, writeMetafile(recorder.finish()));
    return folder / name;
  }
  std::string photo(const std::string& name) {
    Image image(40, 20, 32);
    image.fill({0, 90, 180});
    replaceWholeFile(folder / name, writePicture(image, {.format = PictureFormat::Png, .palette = {}}));
    return folder / name;
  }
  static std::vector<std::string> names() {
    std::vector<std::string> found;
    for (const GalleryPicture& picture : gallery().pictures)
      found.push_back(picture.path.substr(picture.path.rfind('/') + 1));
    return found;
  }
  static Point middleOf(int place) {
    const Rect card = viewLayout().cellOf(place);
    return {(card.left + card.right) / 2, (card.top + card.bottom) / 2};
  }

  Session session;
  TestFolder folder;
};

}  // namespace fv::companions
