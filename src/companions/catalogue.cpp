/*
 * Lays out the pictures of the gallery in rows and columns and draws them page by page.
 * drawCatalogue sizes the progress meter and hands over to a Catalogue, which goes through the
 * categories, starts and ends the pages, and draws the frame and then the cells. Places stay in
 * twips until Sheet turns them into dots of the surface at hand. A failing page, or a user who
 * gives up, comes back as false through drawCategory, and the result then holds the number of the
 * page that was not ended.
 */
#include "companions/catalogue.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "companions/gallery.h"
#include "companions/picture_loading.h"
#include "companions/picture_places.h"
#include "platform/files/code_page.h"
#include "platform/graphics/fonts/font_catalog.h"
#include "shared/inches.h"
#include "shared/paths.h"
#include "shared/progress_meter.h"
#include "shared/string_ids.h"

namespace fv::companions {

namespace {

// All places in twips from the corner of the sheet.
constexpr Size Cell{1200, 1000};
constexpr int ColumnStep = 1300, RowStep = 1500;
constexpr int TitleHeight = 360, CaptionHeight = 200, FooterHeight = 240;
constexpr std::size_t CaptionLetters = 15;

struct PageLayout {
  Point first;  // cell
  Point title;
  Point end;  // of the cells, when the sheet is as large
};
// The end lies far beyond common paper, so the sheet itself limits the cells.
constexpr PageLayout PlainLayout{{TwipsPerInch, 2100}, {TwipsPerInch, TwipsPerInch}, {1 << 20, 1 << 20}};
constexpr PageLayout ReferenceLayout{{2126, 3338}, {2126, 2700}, {10772, 14627}};
constexpr Rect TrimmedPage{1134, 2154, 10772, 14627};
constexpr int FooterTop = 14130, FooterLeft = 1740, FooterRight = 10200;

struct Face {
  std::string_view family;
  int height;  // from the highest to the lowest letter
  int weight = 400;
  double widthScale = 1;
};

enum class Side { Left, Middle, Right };

// A sheet that is measured in twips.
class Sheet {
 public:
  explicit Sheet(Surface& surface) : surface_(surface), facts_(surface.facts()) {}

  // The corner of the sheet, in dots of the surface, is added here and taken off again in end(),
  // so these must change together. At 600 dots per inch, 1440 twips are 600 dots before that.
  double x(int twips) const { return twips * facts_.dotsPerInchX / TwipsPerInch + facts_.paper.left; }
  double y(int twips) const { return twips * facts_.dotsPerInchY / TwipsPerInch + facts_.paper.top; }
  Rect rect(Point at, Size size) const {
    return {int(std::lround(x(at.x))), int(std::lround(y(at.y))), int(std::lround(x(at.x + size.width))),
            int(std::lround(y(at.y + size.height)))};
  }
  // In which printing is possible.
  Point end() const {
    return {int((facts_.size.width - facts_.paper.left) * TwipsPerInch / facts_.dotsPerInchX),
            int((facts_.size.height - facts_.paper.top) * TwipsPerInch / facts_.dotsPerInchY)};
  }

  // The point is the upper end of the text's left edge, middle or right edge.
  void write(Point at, Side side, std::string_view text, const Face& wanted, int mostWidth = 0) const {
    const FontFace& face = fontCatalog().match(wanted.family, wanted.weight);
    const FontMetrics& metrics = face.metrics();
    const double height = wanted.height * facts_.dotsPerInchY / TwipsPerInch;
    // The wanted height spans the letters from top to bottom, while the font size measures the em.
    // With an em of 1000 units, letters 1250 units high and 100 dots wanted, the size is 80. The 1
    // keeps a face without height from dividing by zero.
    Font font{.family = face.family(),
              .size = height * metrics.emHeight / std::max(metrics.height(), 1),
              .widthScale = wanted.widthScale,
              .weight = wanted.weight};
    const std::u32string letters = charactersOfUtf8(text);
    double natural = 0;
    for (const char32_t letter : letters) natural += face.advance(letter) * font.size;
    const double most = mostWidth * facts_.dotsPerInchX / TwipsPerInch;
    // Text is narrowed here, never widened: 500 natural dots against a limit of 400 give a scale
    // of 0.8. This must come before the advances and the width, which use the scale.
    if (mostWidth > 0 && natural * font.widthScale > most) font.widthScale = most / natural;
    std::vector<double> advances;
    for (const char32_t letter : letters) advances.push_back(face.advance(letter) * font.size * font.widthScale);
    const double width = natural * font.widthScale;
    const double left = x(at.x) - (side == Side::Left ? 0 : side == Side::Middle ? width / 2 : width);
    surface_.text({left, y(at.y) + font.size * metrics.ascent / metrics.emHeight}, letters, advances, font, Black);
  }

  void line(Point from, Point to) const { surface_.line({x(from.x), y(from.y)}, {x(to.x), y(to.y)}, {.width = 0}); }

  Surface& surface() const { return surface_; }

 private:
  Surface& surface_;
  DeviceFacts facts_;
};

Face captionFace() {
  constexpr std::string_view Narrow = "Liberation Sans Narrow";
  constexpr double AsNarrow = 0.82;
  if (fontCatalog().has(Narrow)) return {Narrow, CaptionHeight};
  return {"Liberation Sans", CaptionHeight, 400, AsNarrow};
}

// The marks stay outside the page that is left after cutting: at its upper left corner (1134,
// 2154) the upright one runs from 1654 to 1954, the level one from 634 to 934.
void drawCropMarks(const Sheet& sheet) {
  constexpr int Gap = 200, Length = 300;
  const Rect& page = TrimmedPage;
  for (const int x : {page.left, page.right}) {
    sheet.line({x, page.top - Gap - Length}, {x, page.top - Gap});
    sheet.line({x, page.bottom + Gap}, {x, page.bottom + Gap + Length});
  }
  for (const int y : {page.top, page.bottom}) {
    sheet.line({page.left - Gap - Length, y}, {page.left - Gap, y});
    sheet.line({page.right + Gap, y}, {page.right + Gap + Length, y});
  }
}

// False: the user gives up on the whole job.
bool drawCell(const Sheet& sheet, Point at, GalleryPicture& picture, const Face& caption) {
  const std::string name = GetPathFileName(picture.path);
  // The name ends at its first dot, so rose.old.wmf becomes rose. It is cut as characters, since
  // cutting bytes could split a letter of UTF-8.
  const std::string text = utf8OfCharacters(charactersOfUtf8(name.substr(0, name.find('.'))).substr(0, CaptionLetters));
  // Written before the search, so a picture that is passed over still has its name below an empty
  // cell. At most one column step wide, neighbouring captions can touch but not overlap.
  sheet.write({at.x + Cell.width / 2, at.y + Cell.height + Cell.height / 50}, Side::Middle, text, caption, ColumnStep);
  const Search search = findPictureFile(picture, Asking::AbortRetryIgnore);
  if (search == Search::GivenUp) return false;
  const std::optional<LoadedPicture> loaded =
      search == Search::Found ? loadPicture(picture.path) : std::optional<LoadedPicture>();
  if (loaded) drawFitted(sheet.surface(), *loaded, sheet.rect(at, Cell));
  return true;
}

class Catalogue {
 public:
  Catalogue(PageDocument& document, const CatalogueOptions& options)
      : document_(document),
        options_(options),
        layout_(options.reference ? ReferenceLayout : PlainLayout),
        caption_(captionFace()),
        page_(options.reference ? options.startPage : 1) {}

  CatalogueResult draw() {
    bool goesOn = true;
    int category = std::max(options_.category, 0);
    for (; goesOn && category < int(gallery().categories.size()); ++category) {
      if (!drawCategory(category)) return {false, page_};
      // page_ is already the number of the next page. With start 5 and 10 pages wanted, a category
      // that leaves it at 12 is followed by another, one that leaves it at 15 is the last. A
      // category once begun is drawn to its end, so there can be more pages than wanted.
      const bool joins = options_.reference && (options_.pages == 0 || page_ - options_.startPage < options_.pages);
      goesOn = options_.category < 0 || joins;
    }
    return {true, page_};
  }

 private:
  bool drawCategory(int category) {
    std::vector<GalleryPicture> pictures = picturesOf(category);
    // page_ goes up only after endPage succeeded, and an empty category takes no page.
    for (std::size_t next = 0; next < pictures.size(); ++page_) {
      if (!document_.startPage()) return false;
      const Sheet sheet(document_.surface());
      drawFrame(sheet, gallery().categories[std::size_t(category)].name);
      const Point limit{std::min(layout_.end.x, sheet.end().x), std::min(layout_.end.y, sheet.end().y)};
      // The last column needs just the width of a cell, not a whole step: a reference has (10772 -
      // 2126 - 1200) / 1300 + 1 = 6 columns and 11289 / 1500 = 7 rows. One of each must remain on
      // the smallest paper, else next would stand still and the loop over the pages would not end.
      const int columns = std::max(1, (limit.x - layout_.first.x - Cell.width) / ColumnStep + 1);
      const int rows = std::max(1, (limit.y - layout_.first.y) / RowStep);
      for (int place = 0; place < columns * rows && next < pictures.size(); ++place, ++next) {
        const Point at{layout_.first.x + place % columns * ColumnStep, layout_.first.y + place / columns * RowStep};
        if (!drawCell(sheet, at, pictures[next], caption_)) return false;
        SetProgress(-1);
      }
      if (!document_.endPage()) return false;
    }
    return true;
  }

  void drawFrame(const Sheet& sheet, const std::string& category) const {
    sheet.write(layout_.title, Side::Left, category, {"Liberation Sans", TitleHeight, 700});
    if (!options_.reference) return;
    drawCropMarks(sheet);
    const Face face{"Liberation Sans", FooterHeight};
    const std::string number = std::to_string(page_), gap(4, ' ');
    // Page 7 has its number last, ending at the right; page 8 has it first, beginning at the left.
    if (page_ % 2 != 0) {
      sheet.write({FooterRight, FooterTop}, Side::Right, options_.footer + gap + number, face);
    } else {
      sheet.write({FooterLeft, FooterTop}, Side::Left, number + gap + options_.footer, face);
    }
  }

  PageDocument& document_;
  const CatalogueOptions& options_;
  const PageLayout& layout_;
  const Face caption_;
  int page_;
};

}  // namespace

CatalogueResult drawCatalogue(PageDocument& document, const CatalogueOptions& options) {
  int pictures = 0;
  for (const GalleryCategory& category : gallery().categories) pictures += category.pictureCount;
  // A reference can run on into later categories, so its meter counts the whole gallery even if it
  // begins with a chosen one.
  if (options.category >= 0 && !options.reference)
    pictures = gallery().categories[std::size_t(options.category)].pictureCount;
  const ProgressScope progress(StringId::ClipPrinting, std::max(pictures, 1));
  return Catalogue(document, options).draw();
}

}  // namespace fv::companions
