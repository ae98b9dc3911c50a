#include "shared/settings.h"

#include <gtest/gtest.h>

#include "platform/files/settings_store.h"
#include "shared/samples.h"
#include "shared/session.h"
#include "test_folder.h"
#include "test_samples.h"

namespace fv {

using Names = std::vector<std::string>;

class SettingsTest : public testing::Test {
 protected:
  SettingsTest() {
    removeFolder(configFolder());
    makeFolder(configFolder());
  }
  Session session;
  SettingsStore user{configFolder() + "/folvanta/settings"};
  SettingsStore machine{systemConfigFolder() + "/folvanta/settings"};
};

TEST_F(SettingsTest, AMissingValueIsTheMachinesOrTheDefaultAndStays) {
  machine.write("Folvanta\\5.0\\Options", "NumberUndos", "7");
  machine.write("Folvanta\\5.0\\Page", "PageSize", "A3");
  machine.write("Common\\Internet", "InternetProxyName", "proxy");
  machine.save();
  EXPECT_EQ(ReadSetting("Options", "SmartQuotes"), "ON");
  EXPECT_EQ(ReadSetting("Options", "NumberUndos"), "7");
  EXPECT_EQ(ReadSetting("Recent FVP List", "File12"), "");
  EXPECT_EQ(ReadSetting("CustomPages", "Mine", "1,2"), "1,2");
  EXPECT_EQ(ReadSetting("Common\\Internet", "InternetProxyName"), "proxy");
  EXPECT_TRUE(WriteSetting("Options", "SmartQuotes", "OFF"));
  EXPECT_EQ(user.read("Options", "NumberUndos"), "7");
  EXPECT_EQ(user.read("Options", "SmartQuotes"), "OFF");
  EXPECT_EQ(user.read("CustomPages", "Mine"), "1,2");

  machine.write("Folvanta\\5.0\\Options", "NumberUndos", "8");
  machine.save();
  EXPECT_EQ(ReadSetting("Options", "NumberUndos"), "7");
}

TEST_F(SettingsTest, SamplesAreFoundWhereNothingElseIsSet) {
  const TestSamples none;
  makeFolder(sampleFile("tours"));
  {
    SettingsStore samples(sampleFile("settings"));
    samples.write("Folvanta\\5.0\\Directories", "DemoDir", "tours");
    samples.write("Common\\Internet", "InternetProxyName", "sample");
  }
  EXPECT_EQ(sampleFolder("DemoDir"), sampleFile("tours"));
  EXPECT_EQ(ReadSetting("Common\\Internet", "InternetProxyName"), "sample");
  WriteSetting("Common\\Internet", "InternetProxyName", "mine");
  EXPECT_EQ(ReadSetting("Common\\Internet", "InternetProxyName"), "mine");
  WriteSetting("Directories", "DemoDir", "/nowhere");
  EXPECT_EQ(sampleFolder("DemoDir"), "");
}

TEST_F(SettingsTest, AnEmptyListIsTakenFromTheMachineUntilItIsWrittenAnew) {
  machine.write("Folvanta\\5.0\\CustomPages", "Card", "1,1");
  machine.write("Folvanta\\5.0\\CustomPages", "Flyer", "2,2");
  machine.save();
  EXPECT_EQ(SettingNames("CustomPages"), (Names{"Card", "Flyer"}));
  {
    SettingsBurst burst;
    ClearSettings("CustomPages");
    WriteSetting("CustomPages", "Poster", "3,3");
    EXPECT_EQ(user.keys("CustomPages"), Names());
  }
  EXPECT_EQ(user.keys("CustomPages"), Names{"Poster"});
  EXPECT_EQ(SettingNames("CustomPages"), Names{"Poster"});
  WriteSetting("Help\\WebSites", "Home", "www.example.org#x");
  EXPECT_EQ(SettingSections("Help"), Names{"WebSites"});
}

TEST_F(SettingsTest, ANewInstallationBeginsFromTheMachinesSettings) {
  EXPECT_TRUE(WriteSetting("Options", "NumberUndos", "3"));
  EXPECT_EQ(user.read("", "ICount"), "1");
  {
    Session next;
    EXPECT_EQ(ReadSetting("Options", "NumberUndos"), "3");
  }
  machine.write("Folvanta\\5.0", "ICount", "2");
  machine.save();
  Session next;
  EXPECT_EQ(ReadSetting("Options", "NumberUndos"), "100");
  EXPECT_TRUE(WriteSetting("Options", "SmartQuotes", "ON"));
  EXPECT_EQ(user.read("", "ICount"), "2");
}

TEST_F(SettingsTest, TheSwitchChoosesTheFolders) {
  TestFolder folder;
  const std::string stored = configFolder() + "/folvanta",
                    program = programFilePath().substr(0, programFilePath().rfind('/'));
  struct Case {
    Names arguments, left;
    std::string local, program;
  };
  for (const Case& each : {Case{{"/INI", folder / "x/", "plan.fvp"}, {"plan.fvp"}, folder / "x", program},
                           Case{{"-ini", "*" + folder.path() + "/"}, {}, folder.path(), folder.path()},
                           Case{{"/initial/plan.fvp"}, {"/initial/plan.fvp"}, stored, program},
                           Case{{"/ini"}, {}, stored, program}, Case{{}, {}, stored, program}}) {
    Session run;
    Names arguments = each.arguments;
    InitSettingsLocation(arguments);
    EXPECT_EQ(arguments, each.left);
    EXPECT_EQ(LocalConfigFolder(), each.local);
    EXPECT_EQ(ProgramFolder(), each.program);
    EXPECT_TRUE(folderExists(each.local));
  }
  WriteSetting("Directories", "LocalConfigDir", "/proc/none");  // brought along from another login
  const Session run;
  EXPECT_EQ(LocalConfigFolder(), stored);
}

}  // namespace fv
