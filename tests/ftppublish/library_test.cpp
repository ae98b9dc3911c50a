#include <gtest/gtest.h>

#include "platform/files/folders.h"
#include "test_folder.h"

namespace fv {
namespace {

// On a screen of its own, whose user only knows Escape.
TEST(FtpLibrary, ServesAProgramThatKnowsNothingOfOurs) {
  TestFolder folder;
  const std::string programs = folderOfCode(reinterpret_cast<const void*>(&outputOf));
  const std::string call = programs + "/ftp_caller " + programs + "/Hoistra.so /tmp";
  const std::string user = "while kill -0 $caller 2>/dev/null; do xdotool key Escape; sleep 0.3; done";
  const std::string command =
      "unset QT_QPA_PLATFORM; export LSAN_OPTIONS=detect_leaks=0 XDG_CONFIG_HOME=" + folder.path() +
      "; timeout 300 xvfb-run -a -s -noreset sh -c '" + call + " & caller=$!; " + user + "'";
  EXPECT_EQ(outputOf(command), "0 0\n0 0\n");
}

}  // namespace
}  // namespace fv
