#include "companions/catalogue.h"

#include <cmath>
#include <regex>

#include "platform/graphics/paper/pdf_document.h"
#include "test_browser.h"

namespace fv::companions {

class CatalogueTest : public BrowserTest {
 protected:
  struct Word {
    int page;
    double left, right;  // points
  };

  void fill(const std::string& category, int pictures) {
    addCategory(category);
    std::vector<std::string> paths;
    for (int i = 1; i <= pictures; ++i) paths.push_back(drawing(category + std::to_string(i) + ".wmf"));
    addPictures(paths);
  }

  CatalogueResult draw(const CatalogueOptions& options) {
    const std::string path = folder / "catalogue.pdf";
    const auto document = makePdfDocument(path, {});
    const CatalogueResult result = drawCatalogue(*document, options);
    EXPECT_TRUE(document->finish());
    boxes_ = outputOf("pdftotext -bbox '" + path + "' -");
    return result;
  }
  int pages() const { return count("<page "); }

  Word find(const std::string& text) const {
    const std::regex word("xMin=\"([0-9.]+)\"[^>]*xMax=\"([0-9.]+)\"[^>]*>" + text + "<");
    std::smatch found;
    if (!std::regex_search(boxes_, found, word)) return {};
    const std::string before = boxes_.substr(0, std::size_t(found.position(0)));
    return {count("<page ", before), std::stod(found[1]), std::stod(found[2])};
  }

 private:
  int count(const std::string& part) const { return count(part, boxes_); }
  static int count(const std::string& part, const std::string& text) {
    int found = 0;
    for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++found;
    return found;
  }
  std::string boxes_;
};

TEST_F(CatalogueTest, EachCategoryBeginsAPage) {
  fill("Birds", 3);
  addCategory("Nothing");
  fill("Boats", 80);
  EXPECT_TRUE(draw({}).finished);
  EXPECT_EQ(pages(), 3);
  EXPECT_NEAR(find("Birds").left, 72, 1);
  const Word caption = find("Birds2");
  EXPECT_NEAR((caption.left + caption.right) / 2, (1440 + 1300 + 600) / 20., 1);
  EXPECT_EQ(find("Boats1").page, 2);
  EXPECT_EQ(find("Boats80").page, 3);
  draw({.category = 0});
  EXPECT_EQ(pages(), 1);
}

TEST_F(CatalogueTest, AReferenceNumbersItsPagesOnTheOuterSide) {
  fill("Birds", 3);
  fill("Boats", 50);
  const CatalogueResult all = draw({.category = 0, .reference = true, .startPage = 7, .footer = "Harbour"});
  EXPECT_EQ(pages(), 3);
  EXPECT_EQ(all.nextPage, 10);
  EXPECT_NEAR(find("7").right, 510, 1);
  EXPECT_NEAR(find("8").left, 87, 1);
  EXPECT_NEAR(find("Birds").left, 2126 / 20., 1);
  EXPECT_EQ(draw({.category = 0, .reference = true, .pages = 1}).nextPage, 2);
}

TEST_F(CatalogueTest, AMissingPictureIsPassedOverOrEndsTheJob) {
  fill("Birds", 2);
  removeFile(folder / "Birds1.wmf");
  Answers answers;
  answers.box(BoxAnswer::No);
  EXPECT_TRUE(draw({}).finished);
  answers.box(BoxAnswer::Cancel);
  EXPECT_FALSE(draw({}).finished);
}

}  // namespace fv::companions
