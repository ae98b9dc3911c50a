#include "platform/files/files.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "platform/files/folders.h"
#include "test_folder.h"

namespace fv {

namespace {

std::string contentOf(const std::string& path) {
  std::vector<std::uint8_t> bytes;
  EXPECT_EQ(readWholeFile(path, bytes), FileError::None) << path;
  return {bytes.begin(), bytes.end()};
}

int modeOf(const std::string& path) {
  struct stat facts;
  return stat(path.c_str(), &facts) == 0 ? facts.st_mode & 0777 : -1;
}

}  // namespace

TEST(FilesTest, AReplacementTakesTheNameAtTheEndOrNotAtAll) {
  TestFolder folder;
  ASSERT_EQ(replaceWholeFile(folder / "real", asBytes("old")), FileError::None);
  chmod((folder / "real").c_str(), 0640);
  std::filesystem::create_symlink("real", folder / "link");
  {
    FileReplacement dropped(folder / "link");
    ASSERT_EQ(copyFile(folder / "real", dropped.path()), FileError::None);
  }
  EXPECT_EQ(contentOf(folder / "real"), "old");
  ASSERT_EQ(replaceWholeFile(folder / "link", asBytes("new")), FileError::None);
  EXPECT_EQ(contentOf(folder / "real"), "new");
  EXPECT_EQ(modeOf(folder / "real"), 0640);
  EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
  EXPECT_EQ(listFolder(folder.path()).size(), 2u);
}

TEST(FilesTest, SaysWhyItFails) {
  TestFolder folder;
  ASSERT_EQ(replaceWholeFile(folder / "a", asBytes("text")), FileError::None);
  File writer, other;
  ASSERT_EQ(openFile(folder / "a", FileAccess::ReadWrite, writer), FileError::None);
  EXPECT_EQ(openFile(folder / "a", FileAccess::Read, other), FileError::InUse);
  EXPECT_EQ(replaceWholeFile(folder / "a", {}), FileError::InUse);
  writer.close();
  ASSERT_EQ(openFile(folder / "a", FileAccess::Read, writer), FileError::None);
  EXPECT_EQ(openFile(folder / "a", FileAccess::Read, other), FileError::None);
  writer.close();
  other.close();

  EXPECT_EQ(openFile(folder / "b", FileAccess::Read, other), FileError::NotFound);
  EXPECT_EQ(openFile(folder.path(), FileAccess::Read, other), FileError::IsFolder);
  EXPECT_EQ(removeFile(folder.path()), FileError::IsFolder);
  EXPECT_EQ(createPrivateFile(folder / "a", other), FileError::Exists);
  ASSERT_EQ(createPrivateFile(folder / "c", other), FileError::None);
  EXPECT_EQ(modeOf(folder / "c"), 0600);
  other.close();
  if (openFile("/dev/full", FileAccess::Write, other) == FileError::None) {
    EXPECT_EQ(writeFile(other, asBytes("text")), FileError::DiskFull);
  }
  other.close();
}

TEST(FilesTest, PatternsFindNamesInAnyCase) {
  struct Case {
    const char *name, *pattern;
    bool matches;
  };
  for (const Case& each : {Case{"photo.GIF", "*.gif", true},
                           {"photo.gif.txt", "*.gif", false},
                           {"README", "*.*", true},
                           {"fvbak001.tmp", "fvbak*.*", true},
                           {"my.fvbak", "fvbak*.*", false},
                           {"aXbXc", "a*b*c", true},
                           {"öl", "?l", true},
                           {"", "?", false},
                           {"a*", "a*", true}}) {
    EXPECT_EQ(matchesPattern(each.name, each.pattern), each.matches) << each.name << " " << each.pattern;
  }
}

TEST(FilesTest, TimesOfStoredRecordsAreLocalAndInStepsOfTwoSeconds) {
  setenv("TZ", "UTC-1", 1);
  tzset();
  EXPECT_EQ(dosTimeOf(946684799), (DosTime{20 << 9 | 1 << 5 | 1, 0 << 11 | 59 << 5 | 29}));  // 1 January 2000, 0:59:59
  EXPECT_EQ(dosTimeOf(0), DosTime{});
  unsetenv("TZ");
  tzset();
}

}  // namespace fv
