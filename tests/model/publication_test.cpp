#include "model/publication.h"

#include "model/frames/frame_page_in_force.h"
#include "model/pages/master_sides.h"
#include "model/pages/page_numbers.h"
#include "model/standard_objects.h"
#include "model/test_publication.h"
#include "shared/settings.h"

namespace fv {

TEST(PublicationTest, StartsWithOnePageAndItsStandardObjects) {
  TestPublication test;
  Publication& publication = test.publication();
  EXPECT_EQ(publication.pages.pageCount(), 1);
  EXPECT_EQ(publication.frames.pages.size(), 2u);
  EXPECT_FALSE(publication.modified);
  EXPECT_EQ(test.countOf(ModelEvent::PublicationOpened), 1);
  for (ObjectKindCode kind : {ObjectKindCode::Text, ObjectKindCode::Box, ObjectKindCode::RoundedBox,
                              ObjectKindCode::Oval, ObjectKindCode::Line, ObjectKindCode::Ole}) {
    EXPECT_TRUE(FindObjectOfType(kind));
  }
  MarkModified();
  EXPECT_TRUE(publication.modified);
  EXPECT_TRUE(test.errors.empty());
}

TEST(PublicationTest, KeepsTheOldOneWholeWhileAnotherIsRead) {
  TestPublication test;
  PageObject* box = test.box({0, 0, 10, 10});
  const FrameIndex frame = CreateFramePage(nullptr, {0, 0, 1000, 1000});
  SwitchToPage(framePage(frame)->id);
  editState().selected = box;

  std::unique_ptr<Publication> old = ReplacePublication(std::make_unique<Publication>());
  EXPECT_EQ(shownList(), nullptr);
  EXPECT_FALSE(editState().selected);
  std::unique_ptr<Publication> failed = ReplacePublication(std::move(old));
  EXPECT_EQ(editState().selected.get(), box);
  EXPECT_EQ(shownPage().layoutFrame, FramePageId(1));
  EXPECT_EQ(FindPageObject(box->id), box);

  ClosePublication(std::move(failed));
  EXPECT_EQ(editState().selected.get(), box);
  EXPECT_EQ(test.countOf(ModelEvent::PublicationClosed), 1);
}

TEST(PublicationTest, FindsStylesByName) {
  TestPublication test;
  PageObject* style = AddStyle(ObjectKindCode::Text, "Body");
  EXPECT_EQ(FindNamedStyle("body"), style);
  EXPECT_EQ(FindNamedStyle("body", style), nullptr);
  EXPECT_NE(FindObjectOfType(ObjectKindCode::Text), style);
  style->state = ObjectState::Deleted;
  EXPECT_EQ(FindNamedStyle("body"), nullptr);
}

TEST(PublicationTest, GivesStandardNamesToTextStylesOnly) {
  TestPublication test;
  FindNamedStyle("Header")->name = "Other";
  AddStyle(ObjectKindCode::Box, "Header");
  EnsureStandardStyles(test.publication());
  ASSERT_TRUE(FindNamedStyle("Header1"));
  EXPECT_TRUE(FindNamedStyle("Header1")->isText());
  EXPECT_EQ(FindNamedStyle("Contents-Title")->as<TextData>()->contentsLevel, -100);
}

TEST(PublicationTest, TakesNewStylesFromAFile) {
  ModelHooks hooks;
  hooks.importStylesheet = [](const std::string& file, ObjectChain& styles) {
    for (const char* name : {"Lead", "header", "Quote"}) {
      OwnedObject style = CreateObject(ObjectKindCode::Text);
      MakeNamedStyle(style.get());
      style->name = name;
      styles.append(std::move(style));
    }
    return file == "sheet";
  };
  TestPublication test(hooks);
  ObjectChain& styles = test.publication().standardObjects;
  const int before = styles.size();
  ImportTextStyles("missing");
  EXPECT_EQ(styles.size(), before);
  ImportTextStyles("sheet");
  EXPECT_EQ(styles.size(), before + 2);  // the one whose name is taken stays away
  EXPECT_EQ(styles.first()->name, "Lead");
  EXPECT_EQ(styles.first()->id.value, styles.first()->next()->id.value + 1);
}

TEST(PublicationTest, RemembersWhatNewFramesBeginWith) {
  {
    const Session session;
    frameDefaults() = {{-5, 20, 30, 40}, 3, 283};
    FrameDefaultsSetting(false);
  }
  TestPublication test;
  FrameDefaultsSetting(true);
  EXPECT_EQ(frameDefaults().margins, (Standoffs{-5, 20, 30, 40}));
  CreateFramePage(nullptr, {0, 0, 6000, 1000});
  EXPECT_EQ(countColumns(*framePage(FramePageId(1))->layout), 3);
  EXPECT_EQ(framePage(FramePageId(1))->layout->columns[2].top, 20);
  WriteSetting("General", "FrameDefaults", "7, x");  // the numbers that are missing stay
  FrameDefaultsSetting(true);
  EXPECT_EQ(frameDefaults().margins, (Standoffs{7, 20, 30, 40}));
}

TEST(PageTableTest, MovesPagesWithoutTheirSlots) {
  TestPublication test;
  PageTable& pages = test.publication().pages;
  for (int i = 0; i < 3; ++i) test.addPage();
  const std::vector<PageSlot> before = pages.order;
  MovePage(pages, PageNumber(1), PageNumber(3));
  EXPECT_EQ(pages.order, (std::vector{before[1], before[2], before[0], before[3]}));
  EXPECT_EQ(shownPage().number, PageNumber(3));  // the list shown went along
  EXPECT_EQ(PageNumberFromIndex(pages, before[0]), PageNumber(3));
  EXPECT_EQ(PageIndexFromNumber(pages, PageNumber(5)), NoPageSlot);
  EXPECT_EQ(nextSlots(pages), (std::vector<std::int16_t>{3, 2, 0, -1}));
  MovePage(pages, PageNumber(9), PageNumber(1));
  EXPECT_EQ(pages.order[2], before[0]);
}

TEST(PageTableTest, HoldsAThousandPages) {
  TestPublication test;
  PageTable& pages = test.publication().pages;
  while (pages.pageCount() < 999) InsertPageSlot(pages, nullptr, PagePlace::Last);
  EXPECT_TRUE(HasRoomForObjects(pages, 1));
  EXPECT_FALSE(HasRoomForObjects(pages, 2));
  EXPECT_NE(InsertPageSlot(pages, nullptr, PagePlace::First), NoPageSlot);
  EXPECT_EQ(InsertPageSlot(pages, nullptr, PagePlace::First), NoPageSlot);
}

TEST(PageTableTest, SurvivesDamagedLinks) {
  PageTable pages;
  pages.slots.resize(5);
  const Session session;
  TerminatePageChain(pages, PageSlot(1), std::vector<std::int16_t>{1, 0, 9, -1, -1}, 3,
                     {true, true, true, true, false});
  EXPECT_EQ(pages.order, (std::vector{PageSlot(1), PageSlot(0), PageSlot(2)}));  // 0 led back to 1; 2 has a page
}

TEST(PageTableTest, HasOneNumberStyleForAllPages) {
  TestPublication test;
  const PageNumber second = test.addPage();
  PageTableFlag(second, PageFlags::Modified, FlagOp::Set);
  PageTableFlag(PageNumber(1), PageFlags::UpperCase | PageFlags::Roman, FlagOp::Set);
  PageTableFlag(PageNumber(1), PageFlags::UpperCase, FlagOp::Set);
  EXPECT_FALSE(PageTableFlag(second, PageFlags::Roman));
  EXPECT_TRUE(PageTableFlag(second, PageFlags::UpperCase));
  EXPECT_TRUE(PageTableFlag(second, PageFlags::Modified));
}

TEST(PageTableTest, ComesAndGoesWithItsLists) {
  ModelHooks hooks;
  int loads = 0, shown = 0;
  hooks.pageShown = [&](PageNumber, VisitMode) { ++shown; };
  hooks.loadPage = [&](Publication&, PageNumber, PageNumber page, LoadMode) { return ++loads, page != PageNumber(3); };
  TestPublication test(hooks);
  test.addPage();
  test.addPage();
  ObjectList* first = shownList();
  EXPECT_TRUE(GoToObject(PageNumber(2), VisitMode::Command));
  EXPECT_FALSE(GoToObject(PageNumber(3), VisitMode::User));
  EXPECT_FALSE(GoToObject(PageNumber(4), VisitMode::User));
  EXPECT_EQ(shownPage().number, PageNumber(2));
  EXPECT_TRUE(IsPagePinned(shownPage(), PageNumber(1)));  // where the user is
  EXPECT_FALSE(IsPagePinned(shownPage(), PageNumber(2)));
  PageTable& pages = test.publication().pages;
  const PageLock lock(pages, PageIndexFromNumber(pages, PageNumber(2)));
  EXPECT_TRUE(IsPagePinned(shownPage(), PageNumber(2)));
  EXPECT_TRUE(GoToObject(PageNumber(1), VisitMode::User));
  EXPECT_TRUE(GoToObject(PageNumber(1), VisitMode::User));
  EXPECT_EQ(shownList(), first);
  EXPECT_EQ(loads, 3);
  EXPECT_EQ(shown, 2);
}

TEST(PageSizeTest, CentresPagesAndKeepsOddSides) {
  TestPublication test;
  const int code = PaperCodes::A5;
  const Point topLeft{-4209, -5953}, bottomRight{4209, 5953};
  SetListDefaults(nullptr, &code, &topLeft, &bottomRight);
  EXPECT_EQ(test.publication().pages.pageWidth, 8419);
  const ListDefaults defaults = GetListDefaults(nullptr);
  EXPECT_EQ(defaults.topLeft, topLeft);
  EXPECT_EQ(defaults.bottomRight, bottomRight);
  EXPECT_EQ(test.countOf(ModelEvent::PropertiesChanged), 1);
  SetListDefaults(nullptr, &code, &topLeft, &bottomRight);
  EXPECT_EQ(test.countOf(ModelEvent::PropertiesChanged), 1);
}

TEST(PageNumberTest, WritesEveryStyle) {
  constexpr int UpperRoman = PageFlags::Roman | PageFlags::UpperCase;
  constexpr int UpperLetters = PageFlags::Alphabetic | PageFlags::UpperCase;
  const struct {
    int number;
    int style;
    const char* text;
  } cases[] = {{4, UpperRoman, "IV"},
               {9, UpperRoman, "IX"},
               {40, UpperRoman, "XL"},
               {1994, UpperRoman, "MCMXCIV"},
               {4000, UpperRoman, "MMMM"},
               {4999, UpperRoman, "MMMMCMXCIX"},
               {5000, UpperRoman, "5000"},
               {1, UpperLetters, "A"},
               {26, UpperLetters, "Z"},
               {27, UpperLetters, "AA"},
               {52, UpperLetters, "ZZ"},
               {53, UpperLetters, "53"},
               {-2, PageFlags::Roman, "-ii"},
               {-2, PageFlags::Arabic, "-2"},
               {27, PageFlags::Alphabetic, "aa"},
               {4888, UpperRoman, "MMMMDCCCLXXXVIII"}};
  for (const auto& [number, style, text] : cases) EXPECT_EQ(FormatPageNumber(number, std::uint16_t(style)), text);

  TestPublication test;
  test.publication().firstPageNumber = -2;
  PageTableFlag(PageNumber(1), PageFlags::Roman, FlagOp::Set);
  EXPECT_EQ(FormatPageNumberOfSlot(PageSlot(0)), "-ii");
  EXPECT_EQ(FormatPageNumberText(DisplayPageNumber(PageNumber(3))), "0");
  EXPECT_EQ(FormatPageNumberOfSlot(PageSlot(7)), "#");
}

TEST(MasterSideTest, ShowsMastersOnTheirPages) {
  TestPublication test;
  test.publication().flags = PublicationFlags::DifferentMasters;
  test.addPage();
  GoToObject(PageNumber(2), VisitMode::User);
  PageObject* left = test.box({0, 0, 10, 10});
  PageObject* right = test.box({0, 0, 10, 10});
  left->objectFlags = ObjectFlags::LeftMaster;
  right->objectFlags = ObjectFlags::RightMaster;
  EXPECT_TRUE(IsObjectInCurrentView(left));
  EXPECT_FALSE(IsObjectInCurrentView(right));
  test.publication().flags = 0;
  EXPECT_TRUE(IsObjectInCurrentView(right));
  test.page().listFlags = 0;
  EXPECT_FALSE(IsObjectInCurrentView(right));
  viewWords().masterView = MasterView::Right;
  EXPECT_TRUE(IsObjectInCurrentView(right));
  EXPECT_FALSE(IsObjectInCurrentView(test.box({0, 0, 10, 10})));
}

TEST(MasterSideTest, FindsObjectsBesideThePage) {
  TestPublication test;
  const Rect page = GetListDefaults(&test.page()).rect();
  PageObject* beside = test.box({page.right + 1, 0, page.right + 100, 100});
  PageObject* touching = test.box({page.right, 0, page.right + 100, 100});
  EXPECT_TRUE(IsObjectOffPage(beside, OffPage::Pasteboard));
  EXPECT_FALSE(IsObjectOffPage(touching, OffPage::Pasteboard));
  test.group({beside, touching});  // members go with their group
  EXPECT_FALSE(IsObjectOffPage(beside, OffPage::Pasteboard));
}

}  // namespace fv
