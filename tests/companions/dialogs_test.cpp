#include "companions/browser_dialogs.h"
#include "companions/internet_preferences.h"
#include "companions/tour_launcher.h"
#include "shared/dialog_texts.h"
#include "shared/resource_tables.h"
#include "test_browser.h"

namespace fv::companions {

class BrowserDialogs : public BrowserTest {};

TEST_F(BrowserDialogs, CategoriesAreNamedOnceAndDeletedAfterAQuestion) {
  addCategory("Birds");
  Answers answers;
  const auto type = [](const char* name) {
    return [name](Dialog dialog) {
      typeInto(dialog, 1001, "");
      pressEnter(dialog);  // nothing happens without a name
      typeInto(dialog, 1001, name);
      pressEnter(dialog);
    };
  };
  answers.dialog(type("Birds")).box(BoxAnswer::Ok);
  askNewCategory();
  answers.dialog(type("Boats"));
  askNewCategory();
  EXPECT_EQ(gallery().category, 1);
  answers.dialog([](Dialog dialog) { doubleClickEntry(dialog, 10, 0); });
  askCategory();
  EXPECT_EQ(gallery().category, 0);
  answers.box(BoxAnswer::Yes);
  askDeleteCategory();
  EXPECT_EQ(answers.last().text, "Delete the Birds category?");
  ASSERT_EQ(gallery().categories.size(), 1U);
  EXPECT_EQ(gallery().currentCategory()->name, "Boats");
}

TEST_F(BrowserDialogs, BarsAreShownAsTheirTicksSay) {
  Answers answers;
  answers.dialog([](Dialog dialog) {
    EXPECT_TRUE(dialog.item(400).isSelected(1));
    dialog.item(400).setSelected(1, false);
    clickItem(dialog, 200);
    clickItem(dialog, 1);
  });
  askToolbars();
  EXPECT_EQ(preference("Options"), std::to_string(0x43));
  EXPECT_LT(thumbnailView().place().left, 10);
}

TEST_F(BrowserDialogs, AProxyNeedsAName) {
  constexpr std::string_view Section = "Common\\Internet";
  Answers answers;
  answers.dialog([](Dialog dialog) {
    EXPECT_FALSE(dialog.item(121).isEnabled());
    clickItem(dialog, 112);
    clickItem(dialog, 1);
    typeInto(dialog, 121, "proxy.example.org");
    clickItem(dialog, 1);
  });
  answers.box(BoxAnswer::Ok);
  askInternetPreferences();
  EXPECT_EQ(ReadSetting(Section, "InternetAccessType"), "3");
  answers.dialog([](Dialog dialog) {
    clickItem(dialog, 111);
    clickItem(dialog, 1);
  });
  askInternetPreferences();
  EXPECT_EQ(ReadSetting(Section, "InternetAccessType"), "1");
  EXPECT_EQ(ReadSetting(Section, "InternetProxyName"), "proxy.example.org");
}

TEST_F(BrowserDialogs, EveryTextFits) {
  for (const TextRow& row : dialogTexts) {
    const DialogDescription description = describeDialog(row.id);
    if (!description.name.starts_with("Clip") && !description.name.starts_with("Tour")) continue;
    SCOPED_TRACE(description.name);
    DialogListener listener;
    const Dialog dialog = createDialog(browserState().window, description, listener);
    EXPECT_EQ(layoutFaults(dialog), std::vector<std::string>());
    dialog.close(DialogCancel);
  }
}

TEST(TourLauncher, TakesOnlyWhatAHelpPageWrites) {
  struct Case {
    std::string_view line;
    std::string file, title;
  };
  for (const Case& each : {Case{"FV50 DEMO first.html [My tour] x", "first.html", "My tour"},
                           Case{"FV50 DEMO a.exe title", "a.exe", "itle"}, Case{"", "", ""},
                           Case{"fv50 DEMO a.exe [T]", "", ""}, Case{"FV50  DEMO a.exe [T]", "", ""},
                           Case{"FV50 DEMO a.exe", "", ""}, Case{"FV50 DEMO ../a.exe [T]", "", ""}}) {
    SCOPED_TRACE(each.line);
    TourRequest request;
    EXPECT_EQ(readTourRequest(each.line, request), !each.file.empty());
    if (each.file.empty()) continue;
    EXPECT_EQ(request.file, each.file);
    EXPECT_EQ(request.title, each.title);
  }
}

}  // namespace fv::companions
