#include "web/site/site_files.h"

#include <gtest/gtest.h>

#include "model/doors.h"
#include "model/publication.h"
#include "model/test_publication.h"
#include "platform/files/files.h"
#include "platform/testing/answers.h"
#include "platform/testing/test_application.h"
#include "test_folder.h"

namespace fv {

class SiteFilesTest : public testing::Test, protected TestApplication, protected TestPublication {
 protected:
  SiteFilesTest() {
    for (const char* name : {"site", "a", "b"}) makeFolder(folder / name);
  }
  std::string write(const std::string& name, std::string_view content) {
    replaceWholeFile(folder / name, asBytes(content));
    return folder / name;
  }
  std::string read(const std::string& name) {
    std::vector<std::uint8_t> bytes;
    readWholeFile(folder / name, bytes);
    return {bytes.begin(), bytes.end()};
  }
  static std::string linkTo(HyperlinkKind kind, const std::string& target, SiteFiles& files, PageSlot page = {}) {
    HyperlinkRecord link;
    link.linkKind = kind;
    link.target = target;
    link.targetPage = page;
    return HtmlLinkAttribute(AddHyperlink(link), files);
  }
  SiteFiles newSite() { return {.folder = folder / "site", .used = {"index.html"}}; }
  TestFolder folder;
};

TEST_F(SiteFilesTest, TextsCantBecomeMarkup) {
  EXPECT_EQ(escaped("A < B \"C\" Straße & “Söhne”"),
            "A &lt; B &quot;C&quot; Stra&#223;e &amp; &#8220;S&#246;hne&#8221;");
}

TEST_F(SiteFilesTest, PagesStayInTheirFolder) {
  for (const char* name : {"../../home", "..\\home", "a\nb", "index"}) {
    const SiteFiles files{.baseName = name};
    EXPECT_EQ(HtmlPageFileName(files, 1) + HtmlPageFileName(files, 2), "index.htmlindex-page2.html") << name;
  }
}

TEST_F(SiteFilesTest, LinkedFilesComeAlongOnceAndReplaceNothing) {
  write("site/plan.txt", "the user's own");
  const struct {
    std::string file, content, name;
  } cases[] = {
      {"a/index.html", "a", "index1.html"},
      {"a/plan.txt", "a", "plan1.txt"},
      {"b/plan.txt", "b", "plan2.txt"},
      {"a/plan.txt", "a", "plan1.txt"},
      {"a/Menu #1.pdf", "m", "Menu %231.pdf"},
      {"a/x:\"<\n.txt", "x", "x%3A&quot;&lt;%0A.txt"},
      {"site/plan.txt", "the user's own", "plan.txt"},
  };
  for (int time = 0; time < 2; ++time) {  // published twice, the site has no more files than before
    SiteFiles files = newSite();
    for (const auto& each : cases) {
      const std::string link = linkTo(HyperlinkKind::File, write(each.file, each.content), files);
      EXPECT_EQ(link, "href=\"" + each.name + "\">");
    }
    EXPECT_EQ(read("site/plan.txt") + read("site/plan1.txt") + read("site/plan2.txt"), "the user's ownab");
    EXPECT_EQ(listFolder(folder / "site").size(), 6u);
  }
}

TEST_F(SiteFilesTest, WhatLeadsNowhereIsNoLink) {
  SiteFiles files = newSite();
  openPublication()->barredLinks = {write("a/secret.txt", "mine")};
  EXPECT_EQ(linkTo(HyperlinkKind::File, folder / "a/secret.txt", files), "") << "from somebody else's publication";
  EXPECT_EQ(linkTo(HyperlinkKind::File, folder / "a/none.txt", files), "");
  EXPECT_EQ(linkTo(HyperlinkKind::Page, "", files, PageSlot(77)), "");
  EXPECT_EQ(linkTo(HyperlinkKind::None, "x", files), "");
  EXPECT_EQ(linkTo(HyperlinkKind::Page, "", files, slotOfList(shownList())), "href=\"index.html\">");
  files.onePerPage = false;
  EXPECT_EQ(linkTo(HyperlinkKind::Page, "", files, slotOfList(shownList())), "href=\"#page_1\">");
  EXPECT_EQ(linkTo(HyperlinkKind::Mail, "a@b.example", files), "href=\"mailto:a@b.example\">");
}

TEST_F(SiteFilesTest, NoProgramsStandInLinks) {
  SiteFiles files = newSite();
  for (const char* program : {"javascript:alert(1)", " JavaScript:alert(1)", "java\nscript:alert(1)",
                              "\x01java\tscript\r:alert(1)", "vbscript:x", "DATA:text/html,<script>"})
    EXPECT_EQ(linkTo(HyperlinkKind::InternetPage, program, files), "") << program;
  for (const char* address : {"https://club.org/a:b", "news.html", "data.html#javascript:", "tel:+49301234", "data"})
    EXPECT_NE(linkTo(HyperlinkKind::InternetPage, address, files), "") << address;
}

TEST_F(SiteFilesTest, AFileThatCantBeWrittenIsToldOnce) {
  makeFolder(folder / "site/index.html");
  SiteFiles files = newSite();
  Answers answers;
  answers.box(BoxAnswer::Ok);
  EXPECT_FALSE(writeSiteFile(files, "index.html", asBytes("page")));
  EXPECT_FALSE(writeSiteFile(files, "index-page2.html", asBytes("page")));
  EXPECT_EQ(copySiteFile(files, "a.txt", write("a/a.txt", "a")), "");
  EXPECT_TRUE(answers.last().text.starts_with("Unable to create file " + folder.path()));
  EXPECT_EQ(listFolder(folder / "site").size(), 1u);
}

}  // namespace fv
