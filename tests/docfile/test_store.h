// A publication with a working file in a folder of its own:
//
//   TestStore store;
//   store.box({0, 0, 100, 100});
//   ASSERT_TRUE(store.save("plan.fvp"));
//   store.open("plan.fvp");
#pragma once

#include "docfile/doors.h"
#include "docfile/files/open_publication.h"
#include "docfile/files/save_publication.h"
#include "docfile/files/working_file.h"
#include "shared/settings.h"
#include "test_files.h"
#include "test_folder.h"

namespace fv {

struct TestStore : TestPublication {
  TestFolder folder;

  TestStore() {
    std::vector<std::string> arguments{"/ini", folder / "work"};
    InitSettingsLocation(arguments);
    WriteSetting("Options", "NumberUndos", "100");
    connectFileStore(modelHooks());
    CreatePublication("Test");
  }

  bool save(const std::string& name) { return SavePublication(folder / name, SaveMode::User); }
  bool saveAgain() { return SavePublication("", SaveMode::User); }
  bool autosave() { return SavePublication("", SaveMode::Autosave); }
  Publication* open(const std::string& name, int flags = 0, OpenFailure* failure = nullptr) {
    return OpenPublication(folder / name, PageNumber(1), flags, failure);
  }
  void turnTo(int page) { EXPECT_TRUE(GoToObject(PageNumber(page), VisitMode::User)); }
  std::vector<std::uint8_t> fileBytes(const std::string& name) {
    std::vector<std::uint8_t> bytes;
    EXPECT_EQ(readWholeFile(folder / name, bytes), FileError::None);
    return bytes;
  }
  Streams streams(const std::string& name) {
    Storage root;
    EXPECT_EQ(openCompoundFile(folder / name, {.write = false}, root), FileError::None);
    return streamsOf(root);
  }
};

}  // namespace fv
