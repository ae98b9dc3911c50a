#include "shared/system_services.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "platform/testing/test_application.h"
#include "shared/program_state.h"
#include "shared/session.h"

namespace fv {

TEST(TempFiles, ArePrivateAndGoWithTheProgram) {
  std::string path, like;
  {
    Session session;
    const TempFile file = MakeTempFileName("picture");
    path = file.path;
    struct stat status {};
    ASSERT_EQ(stat(path.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
    EXPECT_EQ(status.st_size, 0);
    EXPECT_EQ(MakeTempFileName("picture", file.number).path, path);
    EXPECT_NE(MakeTempFileName("picture").path, path);
    EXPECT_FALSE(fileExists(MakeTempFileName("picture", 4711).path));

    like = MakeTempFileNameLike("/home/me/A \"fine\" day.tiff", "bmp");
    EXPECT_TRUE(fileExists(like));
    EXPECT_EQ(like.substr(like.rfind('/') + 1, 3), "Afi");
    EXPECT_TRUE(like.ends_with(".bmp"));
  }
  EXPECT_FALSE(fileExists(path));
  EXPECT_FALSE(fileExists(like));
}

TEST(KeysNow, ReadAsUpDuringATour) {
  TestApplication application;
  const Window window = application.openWindow();
  Session session;
  application.player.press(window.content(), {10, 10}).run();
  EXPECT_TRUE(SafeGetKeyState(MouseButton::Left));
  programState().demoPlayback = true;
  EXPECT_FALSE(SafeGetKeyState(MouseButton::Left));
  application.player.release(window.content(), {10, 10}).run();
}

// What comes out of a publication opens pages, and nothing else.
TEST(WebBrowser, TakesNoOtherSchemes) {
  for (const char* address : {"mailto:name@example.com", "javascript:alert(1)", "FTP://example.com/file"}) {
    EXPECT_FALSE(LaunchWebBrowser(address)) << address;
  }
}

TEST(Screens, PlacesOfWindows) {
  TestApplication application;
  const Window window = application.openWindow();
  const Rect screen = GetFullScreenArea();
  EXPECT_TRUE(IsRectOnScreen({screen.left, screen.top, screen.right + 100, screen.bottom}));
  EXPECT_FALSE(IsRectOnScreen({screen.right, screen.top, screen.right + 100, screen.bottom}));
  EXPECT_FALSE(IsRectOnScreen({10, 10, 10, 20}));
  EXPECT_FALSE(IsRectOnScreen({-200, -200, -100, -100}));
}

}  // namespace fv
