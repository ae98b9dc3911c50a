#include "shared/file_io.h"

#include <gtest/gtest.h>

#include "platform/testing/answers.h"
#include "platform/testing/test_application.h"
#include "shared/error_reporter.h"
#include "shared/file_header.h"
#include "shared/paths.h"
#include "shared/session.h"
#include "shared/storages.h"
#include "test_folder.h"

namespace fv {

TEST(FileIoTest, LinesEndInAllWaysOfWriting) {
  Session session;
  TestFolder folder;
  const FileHandle file = CreateNewFile(folder / "a");
  Storage root = createCompoundInMemory();
  const std::string_view text = "one\r\n\r\nlonger\rx\r\ry\n\rz";
  const std::vector<std::string> expected = {"one", "", "long", "er", "x", "", "y", "z"};
  ASSERT_TRUE(WriteFileBlock(asBytes(text), file));
  ASSERT_EQ(writeWholeStream(root, "a", asBytes(text)), FileError::None);
  SeekFile(file, 0, SeekFrom::Start);
  Stream stream;
  ASSERT_EQ(OpenStorageStream(root, "a", StorageModeCode::Read, stream), FileError::None);
  std::vector<std::string> fromFile, fromStream;
  for (std::string line; ReadTextLine(file, line, 4);) fromFile.push_back(line);
  for (std::string line; ReadTextLine(stream, line, 4);) fromStream.push_back(line);
  EXPECT_EQ(fromFile, expected);
  EXPECT_EQ(fromStream, expected);
  CloseFile(file);
}

TEST(FileIoTest, AFullDiskIsAskedAboutOnceAFile) {
  Session session;
  TestApplication application;
  const FileHandle file = OpenExistingFile("/dev/full", FileAccess::Write);
  if (file == NoFile) GTEST_SKIP();
  Answers answers;
  answers.box(BoxAnswer::Retry).box(BoxAnswer::Cancel);
  EXPECT_FALSE(WriteFileBlock(asBytes("text"), file));
  EXPECT_FALSE(WriteFileBlock(asBytes("text"), file));
  CloseFile(file);
  EXPECT_EQ(answers.asked().size(), 2u);
  EXPECT_EQ(session.part<FileIoState>().diskFullFile, NoFile);

  answers.box(BoxAnswer::Retry);
  int tries = 0;
  EXPECT_EQ(retryWhenFull([&] { return ++tries < 2 ? FileError::DiskFull : FileError::None; }), FileError::None);
  EXPECT_EQ(tries, 2);
}

TEST(FileIoTest, TheReaderKeepsItsPlaceAcrossBuffers) {
  Session session;
  TestFolder folder;
  std::vector<std::uint8_t> bytes(1024);
  for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] = std::uint8_t(i / 5);
  const FileHandle file = CreateNewFile(folder / "a");
  WriteFileBlock(bytes, file);
  for (std::size_t fill : {512, 100}) {
    BufferedReader reader(file, fill);
    std::vector<std::uint8_t> read;
    while (!reader.atEnd()) read.push_back(std::uint8_t(reader.next()));
    EXPECT_EQ(read, bytes);
    EXPECT_EQ(reader.next(), -1);
    EXPECT_TRUE(reader.seek(700));
    EXPECT_EQ(reader.peek(), bytes[700]);
    EXPECT_TRUE(reader.seek(3));
    EXPECT_EQ(reader.next(), bytes[3]);
    EXPECT_EQ(reader.position(), 4u);
  }
  CloseFile(file);
}

TEST(FileIoTest, ABackupHasTheOldContent) {
  Session session;
  TestFolder folder;
  replaceWholeFile(folder / "plan.fvp", asBytes("old"));
  replaceWholeFile(folder / "new", asBytes("new"));
  ASSERT_EQ(CopyFileWithBackup(folder / "new", folder / "plan.fvp", true), FileError::None);
  std::vector<std::uint8_t> bytes;
  readWholeFile(folder / "plan.bak", bytes);
  EXPECT_EQ(std::string(bytes.begin(), bytes.end()), "old");
  readWholeFile(folder / "plan.fvp", bytes);
  EXPECT_EQ(std::string(bytes.begin(), bytes.end()), "new");
}

TEST(FileIoTest, OnlyFilesWithTheirHeaderAreOpened) {
  Session session;
  TestFolder folder;
  FileInfoHeader read;
  replaceWholeFile(folder / "a", fileInfoHeaderLayout.image({.kind = FileKind::Stylesheet, .rewriteCounter = 3}));
  const FileHandle file = OpenFileByKind(folder / "a", FileAccess::Read, read);
  EXPECT_EQ(GetFilePosition(file), 64u);
  EXPECT_EQ(read.kind, FileKind::Stylesheet);
  EXPECT_EQ(read.rewriteCounter, 3);
  CloseHeaderFile(file);
  replaceWholeFile(folder / "b", asBytes("short"));
  EXPECT_EQ(OpenFileByKind(folder / "b", FileAccess::Read, read), NoFile);

  std::vector<int> codes;
  ErrorCatcher catcher([&](int code) { codes.push_back(code); });
  CloseFile(NoFile);
  CloseHeaderFile(NoFile);
  EXPECT_EQ(codes, (std::vector{19999, 19998}));
}

TEST(PathsTest, PartsOfPaths) {
  struct Case {
    const char *path, *folder, *name, *extension, *backup;
  };
  for (const Case& each :
       {Case{"/a.b/c", "/a.b/", "c", "", "/a.b/c.bak"}, Case{"/a/b\\c.fvp", "/a/", "b\\c.fvp", "fvp", "/a/b\\c.bak"},
        Case{"a:b.c.FVP", "", "a:b.c.FVP", "FVP", "a:b.c.bak"}, Case{"plan", "", "plan", "", "plan.bak"}}) {
    EXPECT_EQ(GetPathDirectory(each.path), each.folder);
    EXPECT_EQ(GetPathFileName(each.path), each.name);
    EXPECT_EQ(GetFileExtension(each.path), each.extension);
    EXPECT_EQ(MakeBackupName(each.path), each.backup);
  }
  EXPECT_EQ(pathOfRecord("D:\\a\\b.tif"), "/a/b.tif");
  EXPECT_EQ(pathOfRecord("/a/b\\c.tif"), "/a/b\\c.tif");
}

TEST(StoragesTest, CodesSayWhatHappensToElementsThatExist) {
  Storage root = createCompoundInMemory(), pages, again;
  ASSERT_EQ(CreateSubStorage(root, "Pages", StorageModeCode::MakeOrOpen, pages), FileError::None);
  ASSERT_EQ(writeWholeStream(pages, "a", {}), FileError::None);
  ASSERT_EQ(CreateSubStorage(root, "Pages", StorageModeCode::MakeOrOpen, again), FileError::None);
  EXPECT_TRUE(again.has("a"));
  EXPECT_EQ(OpenSubStorage(root, "Ole", StorageModeCode::Edit, again), FileError::NotFound);
  EXPECT_EQ(OpenSubStorage(root, "Ole", StorageModeCode::OpenOrMake, again), FileError::None);
  ASSERT_EQ(CreateSubStorage(root, "Pages", StorageModeCode::Replace, again), FileError::None);
  EXPECT_FALSE(again.has("a"));
  EXPECT_EQ(EnumerateElementNames(root), (std::vector<std::string>{"Ole", "Pages"}));

  const FileError errors[] = {FileError::None, FileError::NotFound, FileError::InUse, FileError::DiskFull,
                              FileError::Damaged};
  const int codes[] = {0, 2, 3, 6, 0};
  for (int i = 0; i < 5; ++i) EXPECT_EQ(MapStorageError(errors[i]), codes[i]);
}

}  // namespace fv
