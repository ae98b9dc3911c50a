#include "platform/desktop/desktop.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "platform/desktop/locale_formats.h"
#include "platform/desktop/sudden_end.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/testing/test_application.h"

namespace fv {

class DesktopTest : public testing::Test, protected TestApplication {};

TEST_F(DesktopTest, ProgramsStartWithTheirArgumentsAsTheyAre) {
  EXPECT_FALSE(Process::start("/no/such/program", {}));
  const Process test = Process::start("test", {"a b; $(c)", "=", "a b; $(c)"});
  ASSERT_TRUE(test);
  EXPECT_TRUE(test.waitForEnd(5000));
  EXPECT_EQ(test.exitCode(), 0);
  const Process inFolder = Process::start("test", {"-e", "passwd"}, "/etc");
  EXPECT_TRUE(inFolder.waitForEnd(5000));
  EXPECT_EQ(inFolder.exitCode(), 0);
  const Process sleeper = Process::start("sleep", {"60"});
  EXPECT_FALSE(sleeper.waitForEnd(50));
  EXPECT_TRUE(sleeper.waitForIdle(5000));
  EXPECT_TRUE(sleeper.isRunning());
  sleeper.stop();
  EXPECT_TRUE(sleeper.waitForEnd(5000));
  EXPECT_EQ(sleeper.exitCode(), -1);
}

TEST_F(DesktopTest, WorkIsKeptWhenTheSystemEndsTheProgram) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto endBy = [](int signal) {
    setLastWords([](SuddenEnd) { std::fputs("work kept", stderr); });
    ::raise(signal);
    handleWaitingEvents();
  };
  EXPECT_EXIT(endBy(SIGTERM), testing::KilledBySignal(SIGTERM), "work kept");
  EXPECT_EXIT(endBy(SIGHUP), testing::KilledBySignal(SIGHUP), "work kept");
}

TEST_F(DesktopTest, TimesFollowTheClockThatIsTurned) {
  ::setenv("TZ", "UTC", 1);
  clock.setSeconds(946'684'800 + 86'400 * 59 + 3'600 * 13 + 65);  // in a leap year
  EXPECT_EQ(localTime(), (LocalTime{2000, 2, 29, 13, 1, 5, 2}));
  clock.turn(1000);
  EXPECT_EQ(localTime().second, 6);
}

}  // namespace fv
