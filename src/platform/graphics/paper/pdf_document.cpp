#include "platform/graphics/paper/pdf_document.h"

#include <cairo-pdf.h>

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/files.h"
#include "platform/graphics/paper/cairo_owner.h"
#include "platform/graphics/paper/pdf_additions.h"
#include "platform/graphics/paper/pdf_drawing.h"
#include "platform/graphics/paper/pdf_grays.h"

namespace fv {

namespace {

class PdfDocument final : public PageDocument {
 public:
  PdfDocument(const std::string& path, const PageFormat& format, const std::string& title)
      : target_(path), format_(format), pictures_(format.color), drawing_(makePdfDrawing(factsOf(format), pictures_)) {
    error_ = target_.error();
    if (error_ == FileError::None) error_ = openFile(target_.path(), FileAccess::ReadWrite, file_);
    if (error_ != FileError::None) {
      fail();
      return;
    }
    pages_.reset(cairo_pdf_surface_create_for_stream(write, this, format.width, format.height));
    cairo_pdf_surface_restrict_to_version(pages_.get(),
                                          CAIRO_PDF_VERSION_1_4);  // lists its objects plainly, for additions
    cairo_pdf_surface_set_metadata(pages_.get(), CAIRO_PDF_METADATA_TITLE, title.c_str());
    cairo_pdf_surface_set_metadata(pages_.get(), CAIRO_PDF_METADATA_CREATOR, "Folvanta");
    cairo_.reset(cairo_create(pages_.get()));
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    cairo_set_font_options(cairo_.get(), options);
    cairo_font_options_destroy(options);
    if (format.upsideDown) {
      cairo_translate(cairo_.get(), format.width, format.height);
      cairo_scale(cairo_.get(), -1, -1);
    }
    cairo_scale(cairo_.get(), 72 / format.dotsPerInch, 72 / format.dotsPerInch);
    cairo_translate(cairo_.get(), -drawing_->facts().paper.left, -drawing_->facts().paper.top);
  }
  ~PdfDocument() override { abort(); }

  Surface& surface() override { return *drawing_; }

  bool startPage() override {
    if (failure_ != PageFailure::None || onPage_) return false;
    onPage_ = true;
    drawing_->beginPage(cairo_.get());
    return true;
  }
  bool endPage() override {
    if (failure_ != PageFailure::None || !onPage_) return false;
    onPage_ = false;
    drawing_->endPage();
    cairo_show_page(cairo_.get());
    ++finishedPages_;
    drawing_->releasePictures();
    pictures_.forgetPixels();
    return isSound();
  }
  bool finish() override {
    if (onPage_) endPage();
    if (failure_ != PageFailure::None) return false;
    close();
    if (!isSound()) return false;
    error_ = target_.commit();
    if (error_ != FileError::None) fail();
    return error_ == FileError::None;
  }
  void linkToPage(const Rect& area, int page) override {
    const RectF place = inPoints(RectF(area));
    const auto whole = [](double side) { return int(std::lround(side)); };
    additions_.links.push_back(
        {finishedPages_, page - 1, {whole(place.left), whole(place.top), whole(place.right), whole(place.bottom)}});
  }
  void cutAt(const RectF& area, const RectF& withBleed) override {
    additions_.cuts.push_back({finishedPages_, inPoints(area), inPoints(withBleed)});
  }
  void abort() override {
    if (failure_ == PageFailure::None && pages_) failure_ = PageFailure::Cancelled;
    close();
  }
  PageFailure failure() const override { return failure_; }

 private:
  // From the left and from the bottom.
  RectF inPoints(const RectF& area) const {
    const Rect& paper = drawing_->facts().paper;
    const double point = 72 / format_.dotsPerInch;
    const auto across = [&](double x) { return (x - paper.left) * point; };
    const auto up = [&](double y) { return format_.height - (y - paper.top) * point; };
    return {across(area.left), up(area.bottom), across(area.right), up(area.top)};
  }

  static cairo_status_t write(void* document, const unsigned char* bytes, unsigned count) {
    constexpr std::size_t Block = 1 << 16;
    PdfDocument& self = *static_cast<PdfDocument*>(document);
    self.waiting_.insert(self.waiting_.end(), bytes, bytes + count);
    self.noteList(asText({bytes, count}));
    if (self.waiting_.size() >= (self.pictureList_ ? 16 * Block : Block)) self.flush();
    return self.error_ == FileError::None ? CAIRO_STATUS_SUCCESS : CAIRO_STATUS_WRITE_ERROR;
  }

  // The library names a picture in the list of a page as often as the page shows it, which readers complain of. The
  // list comes in pieces of its own.
  void noteList(std::string_view piece) {
    if (piece.ends_with("/XObject <<")) {
      pictureList_ = waiting_.size();
    } else if (pictureList_ && piece.ends_with(">>\n")) {
      blankRepeated(std::span(waiting_).subspan(*pictureList_));
      pictureList_.reset();
    }
  }
  // Blanks, since the file knows where everything begins.
  static void blankRepeated(std::span<std::uint8_t> list) {
    std::set<std::string> known;
    for (auto name = std::ranges::find(list, '/'); name != list.end();) {
      const auto next = std::find(name + 1, list.end(), '/');
      const auto end = next != list.end() ? next : std::find(name, list.end(), '>');
      if (!known.emplace(name, end).second) std::fill(name, end, std::uint8_t(' '));
      name = next;
    }
  }

  void flush() {
    pictureList_.reset();
    if (error_ == FileError::None && failure_ == PageFailure::None) error_ = writeFile(file_, waiting_);
    waiting_.clear();
  }

  void close() {
    bool isWhole = false;
    if (pages_) {
      cairo_.reset();
      cairo_surface_finish(pages_.get());
      flush();
      const bool isMore = !additions_.links.empty() || !additions_.cuts.empty();
      if (isSound() && isMore) error_ = addToPdf(file_, int(std::lround(format_.height)), additions_);
      isWhole = isSound();
      pages_.reset();
    }
    file_.close();
    if (isWhole && !format_.color) error_ = turnToGrays(target_.path());
  }
  // Asks the library too, for what does not come from the disk: no memory, mostly.
  bool isSound() {
    const cairo_status_t status = pages_ ? cairo_surface_status(pages_.get()) : CAIRO_STATUS_SUCCESS;
    if (error_ != FileError::None || status != CAIRO_STATUS_SUCCESS) fail(status == CAIRO_STATUS_NO_MEMORY);
    return failure_ == PageFailure::None;
  }
  void fail(bool noMemory = false) {
    if (failure_ != PageFailure::None) return;
    failure_ = error_ == FileError::DiskFull ? PageFailure::DiskFull
               : noMemory                    ? PageFailure::OutOfMemory
                                             : PageFailure::General;
  }

  FileReplacement target_;
  const PageFormat format_;
  File file_;
  FileError error_ = FileError::None;
  int finishedPages_ = 0;
  PdfAdditions additions_;
  std::vector<std::uint8_t> waiting_;       // to be written
  std::optional<std::size_t> pictureList_;  // where it starts there, while it is coming
  DocumentPictures pictures_;
  const std::unique_ptr<PdfDrawing> drawing_;
  CairoOwner<cairo_surface_t> pages_;
  CairoOwner<cairo_t> cairo_;
  PageFailure failure_ = PageFailure::None;
  bool onPage_ = false;
};

}  // namespace

std::unique_ptr<PageDocument> makePdfDocument(const std::string& path, const PageFormat& format,
                                              const std::string& title) {
  return std::make_unique<PdfDocument>(path, format, title);
}

}  // namespace fv
