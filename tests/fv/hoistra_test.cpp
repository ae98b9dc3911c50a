#include <dlfcn.h>

#include "fv/test_program.h"
#include "platform/files/folders.h"
#include "platform/testing/answers.h"

namespace fv {
namespace {

class HoistraTest : public ProgramTest {};

// The library finds the windows, texts and state of the program that loads it.
TEST_F(HoistraTest, OpensItsDialogInTheProgram) {
  for (int time = 0; time < 2; ++time) {
    void* library = dlopen((folderOfCode(reinterpret_cast<void*>(&mainWindow)) + "/Hoistra.so").c_str(), RTLD_NOW);
    ASSERT_NE(library, nullptr) << dlerror();
    const auto copy = reinterpret_cast<int (*)(const char*, const char*)>(dlsym(library, "DoFtpCopy"));
    Answers answers;
    answers.dialog([](Dialog dialog) { EXPECT_EQ(dialog.caption(), "Specify Account Details - Upload Mode"); });
    EXPECT_EQ(copy("/tmp", ""), 0);
    dlclose(library);
    EXPECT_TRUE(mainWindow().isShown());
  }
}

}  // namespace
}  // namespace fv
