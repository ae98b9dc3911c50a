#include "web/dialogs/internet_templates.h"

#include <gtest/gtest.h>

#include "docfile/preferences.h"
#include "platform/files/implode.h"
#include "platform/testing/answers.h"
#include "platform/testing/test_application.h"
#include "shared/file_header.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "test_folder.h"
#include "web/dialogs/internet_access.h"

namespace fv {
namespace {

std::vector<std::uint8_t> contentOf(const std::string& path) {
  std::vector<std::uint8_t> bytes;
  readWholeFile(path, bytes);
  return bytes;
}

class InternetTemplatesTest : public testing::Test, protected TestApplication {
 protected:
  InternetTemplatesTest() {
    programOptions().extensions[std::size_t(StoredFile::Template)] = "fvt";
    WriteSetting("Directories", "InternetDir", folder.path() + "/");
    imitateInternet(true);
  }
  void put(const std::string& name, Bytes bytes) {
    makeFolder(folder.path() + "/" + name.substr(0, name.find('/')));
    EXPECT_EQ(replaceWholeFile(folder / name, bytes), FileError::None);
  }

  Session session;
  TestFolder folder;
};

TEST_F(InternetTemplatesTest, ATemplateIsFoundByItsCategoryAndFetchedOnce) {
  const std::vector<std::uint8_t> content(5000, 'x');
  put("Food_&_Drink/Menu Card.fvy", content);
  std::vector<std::uint8_t> packed(64);
  FileInfoHeader header;
  header.state = FileState(22);
  fileInfoHeaderLayout.patch(packed, header);
  std::ranges::copy(implode(content), std::back_inserter(packed));
  put("Food_&_Drink/Menu Card.fvt", packed);

  ASSERT_TRUE(ConnectTemplateServer());
  EXPECT_EQ(ListInternetCategories(), std::vector<std::string>{"Food & Drink"});
  EXPECT_EQ(ListInternetTemplates("Food & Drink"), std::vector<std::string>{"Menu Card"});

  const InternetTemplate menu{"Food & Drink", "Menu Card"};
  const std::int64_t before = clock.milliseconds();
  const std::string preview = FetchInternetTemplateFile(menu, TemplateFile::Preview);
  EXPECT_EQ(contentOf(preview), content);
  EXPECT_EQ(clock.milliseconds() - before, 6 * 500);
  EXPECT_EQ(FetchInternetTemplateFile(menu, TemplateFile::Preview), preview);
  EXPECT_EQ(clock.milliseconds() - before, 6 * 500) << "it is here already";
  EXPECT_EQ(contentOf(FetchInternetTemplateFile(menu, TemplateFile::Whole)), content) << "unpacked";
  CloseTemplateServer();
  EXPECT_FALSE(fileExists(preview));
}

TEST_F(InternetTemplatesTest, WhatFailedIsToldAndCanBeTriedAgain) {
  ASSERT_TRUE(ConnectTemplateServer());
  const InternetTemplate missing{"Clubs", "Chess"};
  EXPECT_EQ(FetchInternetTemplateFile(missing, TemplateFile::Whole), "");
  put("Clubs/Chess.fvt", std::vector<std::uint8_t>(10, 'y'));
  EXPECT_NE(FetchInternetTemplateFile(missing, TemplateFile::Whole), "");
  CloseTemplateServer();

  Answers answers;
  answers.box(BoxAnswer::Ok).box(BoxAnswer::Ok);
  WriteSetting("Directories", "InternetDir", folder / "gone/");
  EXPECT_FALSE(ConnectTemplateServer());
  EXPECT_NE(answers.last().text.find("server name could not be resolved"), std::string::npos);
  CloseTemplateServer();
  imitateInternet(false);
  EXPECT_FALSE(ConnectTemplateServer()) << "the program has no connection of its own";
}

}  // namespace
}  // namespace fv
