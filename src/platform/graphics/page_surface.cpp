#include "platform/graphics/page_surface.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_TRUETYPE_TABLES_H
#include FT_TRUETYPE_TAGS_H

#include <QFile>
#include <QGlyphRun>
#include <QPainter>
#include <QPdfWriter>
#include <QRawFont>
#include <cmath>
#include <map>
#include <unordered_set>

#include "platform/files/files.h"
#include "platform/graphics/interface_text.h"
#include "platform/graphics/letter_shapes.h"
#include "platform/graphics/paper_surface.h"
#include "platform/graphics/pen_strokes.h"
#include "platform/graphics/qt_paths.h"
#include "platform/graphics/qt_values.h"
#include "platform/graphics/raster_operations.h"

namespace fv {

namespace {

class PageSurface final : public PaperSurface {
 public:
  explicit PageSurface(const DeviceFacts& facts) : facts_(facts) {}

  // The painter stands in dots of the whole sheet.
  void beginPage(QPainter* painter) {
    resetState();
    painter_ = painter;
    clip_.reset();
    sheet_ = QTransform::fromTranslate(-facts_.paper.left, -facts_.paper.top);
  }
  void endPage() { painter_ = nullptr; }

  DeviceFacts facts() const override { return facts_; }

  void text(PointF baseline, std::u32string_view characters, std::span<const double> advances, const Font& font,
            Color color) override {
    color = onPaper(color);
    if (font.size <= 0 || color.alpha == 0 || !begin()) return;
    const LetterStyle style = letterStyle(font, mapping());
    const QRawFont* raw = style.thick ? nullptr : rawFont(*style.face, font.size);
    if (!raw || font.widthScale == 0) {
      double along = 0;
      for (std::size_t i = 0; i < characters.size(); ++i) {
        const PointF step = letterStep(font, along);
        const PointF at = mapping().map({baseline.x + step.x, baseline.y + step.y});
        const QPainterPath letter = toQt(letterShape(style, font.size, characters[i]), FillRule::Winding);
        painter_->fillPath(letter.translated(at.x, at.y), toQt(shown(color)));
        if (i < advances.size()) along += advances[i];
      }
      return;
    }
    QList<quint32> glyphs;
    QList<QPointF> places;
    double along = 0;
    for (std::size_t i = 0; i < characters.size(); ++i) {
      glyphs.push_back(style.face->glyph(characters[i]));
      places.push_back({along / font.widthScale, 0});
      if (i < advances.size()) along += advances[i];
    }
    QGlyphRun run;
    run.setRawFont(*raw);
    run.setGlyphIndexes(glyphs);
    run.setPositions(places);
    Matrix letters = style.letters;
    const PointF start = mapping().map(baseline);
    letters.dx = start.x, letters.dy = start.y;
    painter_->setPen(toQt(shown(color)));
    painter_->setTransform(toQt(letters) * sheet_);
    painter_->drawGlyphRun({0, 0}, run);
    painter_->setTransform(sheet_);
  }

  void label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) override {
    if (!begin()) return;
    painter_->setTransform(toQt(mapping()) * sheet_);
    drawInterfaceText(*painter_, rect, text, shown(color), style, facts_.dotsPerInchX);
    painter_->setTransform(sheet_);
  }
  Size labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const override {
    return interfaceTextSize(text, style, maxWidth, facts_.dotsPerInchX);
  }

  bool postScript(std::string_view) override { return false; }

 protected:
  void draw(const Path& path, const Pen& pen, const Brush& brush, FillRule fillRule) override {
    if (!begin()) return;
    if (brush.style != BrushStyle::None) {
      painter_->fillPath(toQt(mapping()).map(toQt(path, fillRule)), toQt(brush));
    }
    const Color color = onPaper(pen.color);
    if (pen.style == PenStyle::None || color.alpha == 0) return;
    QPen line = qtPen(pen, facts_.dotsPerInchX);
    line.setColor(toQt(shown(color)));
    painter_->strokePath(toQt(penCentre(mapped(path, mapping()), pen), FillRule::Winding), line);
  }

  void place(const Image& picture, const Matrix& matrix, bool smooth) override {
    if (!begin()) return;
    QImage image = viewOf(picture);
    if (!facts_.color) image = image.convertToFormat(QImage::Format_Grayscale8);
    painter_->setTransform(toQt(matrix) * sheet_);
    painter_->setRenderHint(QPainter::SmoothPixmapTransform, smooth);
    // Photographs are packed as such; anything drawn would get specks from that.
    painter_->setRenderHint(QPainter::LosslessImageRendering, !isPhotograph(picture));
    painter_->drawImage(QRectF(0, 0, 1, 1), image);
    painter_->setTransform(sheet_);
  }

 private:
  bool begin() {
    if (!painter_ || clipBounds().empty()) return false;
    if (state_.steps == clip_) return true;
    clip_ = state_.steps;
    painter_->setTransform(sheet_);
    painter_->setClipping(false);
    std::vector<const ClipStep*> steps;
    for (const ClipStep* step = clip_.get(); step; step = step->before.get()) steps.push_back(step);
    for (std::size_t i = steps.size(); i-- > 0;) {
      painter_->setClipPath(toQt(clipOutline(*steps[i]), clipRule(*steps[i])),
                            i + 1 == steps.size() ? Qt::ReplaceClip : Qt::IntersectClip);
    }
    return true;
  }

  Color shown(Color color) const {
    if (facts_.color) return color;
    const auto gray = std::uint8_t((color.red * 299 + color.green * 587 + color.blue * 114 + 500) / 1000);
    return {gray, gray, gray, color.alpha};
  }

  QBrush toQt(const Brush& brush) const {
    const Color color = shown(onPaper(brush.color));
    if (brush.style == BrushStyle::Solid) return color.alpha ? QBrush(fv::toQt(color)) : QBrush(Qt::NoBrush);
    QImage cell(8, 8, QImage::Format_ARGB32);
    const QRgb set = fv::toQt(color).rgba(), other = fv::toQt(shown(onPaper(brush.background))).rgba();
    for (int y = 0; y < 8; ++y) {
      for (int x = 0; x < 8; ++x) cell.setPixel(x, y, brushBit(brush, x, y, 1) ? set : other);
    }
    QBrush result(cell);
    const int dot = dotsOfBrush(facts_.dotsPerInchX);
    result.setTransform(QTransform::fromScale(dot, dot));
    return result;
  }
  static QColor toQt(Color color) { return fv::toQt(color); }
  static QTransform toQt(const Matrix& matrix) { return fv::toQt(matrix); }
  static QPainterPath toQt(const Path& path, FillRule rule) { return fv::toQt(path, rule); }

  // The toolkit puts only those fonts into the file that it found by name. None when the name leads it to another font;
  // letters are drawn as shapes then.
  const QRawFont* rawFont(const FontFace& face, double size) {
    const auto [known, isNew] = rawFonts_.try_emplace({face.file(), size});
    if (isNew) known->second = namedFont(face, size);
    return known->second.isValid() ? &known->second : nullptr;
  }

  static QRawFont namedFont(const FontFace& face, double size) {
    FT_Face file = face.fontFile();
    if (!file || !file->family_name) return {};
    FT_ULong length = 0;
    FT_Load_Sfnt_Table(file, TTAG_head, 0, nullptr, &length);
    QByteArray head(qsizetype(length), '\0');
    if (length == 0 || FT_Load_Sfnt_Table(file, TTAG_head, 0, reinterpret_cast<FT_Byte*>(head.data()), &length))
      return {};
    QFont font(QString::fromUtf8(file->family_name));
    font.setWeight(QFont::Weight(face.weight()));
    font.setItalic(face.italic());
    font.setPixelSize(100);
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setStyleStrategy(QFont::StyleStrategy(QFont::PreferOutline | QFont::NoFontMerging));
    QRawFont raw = QRawFont::fromFont(font);
    if (raw.fontTable("head") != head) return {};  // it holds a sum over the whole file
    raw.setPixelSize(size);
    return raw;
  }

  static bool isPhotograph(const Image& picture) {
    constexpr std::size_t DrawnColors = 1024;
    std::unordered_set<std::uint32_t> colors;
    for (int y = 0; y < picture.height(); y += 1 + picture.height() / 200) {
      for (int x = 0; x < picture.width(); ++x) colors.insert(picture.pixels(y)[x]);
      if (colors.size() > DrawnColors) return true;
    }
    return false;
  }

  DeviceFacts facts_;
  QPainter* painter_ = nullptr;
  QTransform sheet_;
  std::shared_ptr<const ClipStep> clip_;
  std::map<std::pair<std::string, double>, QRawFont> rawFonts_;
};

class PdfDocument final : public PageDocument {
 public:
  PdfDocument(const std::string& path, const PageFormat& format, const std::string& title)
      : target_(path), file_(toQt(target_.path())), surface_(factsOf(format)) {
    if (target_.error() != FileError::None || !file_.open(QIODevice::WriteOnly)) {
      failure_ = target_.error() == FileError::DiskFull ? PageFailure::DiskFull : PageFailure::General;
      return;
    }
    writer_ = std::make_unique<QPdfWriter>(&file_);
    writer_->setTitle(toQt(title));
    writer_->setCreator("Folvanta");
    writer_->setResolution(int(std::lround(format.dotsPerInch)));
    writer_->setPageLayout({QPageSize({format.width, format.height}, QPageSize::Point, {}, QPageSize::ExactMatch),
                            QPageLayout::Portrait,
                            {0, 0, 0, 0}});
  }
  ~PdfDocument() override { abort(); }

  Surface& surface() override { return surface_; }

  bool startPage() override {
    if (!good() || onPage_) return false;
    const bool begun = painter_.isActive() ? writer_->newPage() : painter_.begin(writer_.get());
    if (!begun) return fail();
    onPage_ = true;
    painter_.resetTransform();
    painter_.setClipping(false);
    surface_.beginPage(&painter_);
    return true;
  }
  bool endPage() override {
    if (!good() || !onPage_) return false;
    surface_.endPage();
    onPage_ = false;
    return file_.error() == QFileDevice::NoError || fail();
  }
  bool finish() override {
    if (onPage_) endPage();
    if (!good()) return false;
    if (!painter_.isActive() || !painter_.end()) return fail();
    writer_.reset();
    if (!file_.flush() || file_.error() != QFileDevice::NoError) return fail();
    file_.close();
    const FileError error = target_.commit();
    if (error != FileError::None)
      failure_ = error == FileError::DiskFull ? PageFailure::DiskFull : PageFailure::General;
    return error == FileError::None;
  }
  void abort() override {
    if (!good()) return;
    failure_ = PageFailure::Cancelled;
    surface_.endPage();
    if (painter_.isActive()) painter_.end();
    writer_.reset();
    file_.close();
  }
  PageFailure failure() const override { return failure_; }

 private:
  bool good() const { return failure_ == PageFailure::None && writer_; }
  bool fail() {
    failure_ = file_.error() == QFileDevice::ResourceError ? PageFailure::DiskFull : PageFailure::General;
    return false;
  }

  FileReplacement target_;
  QFile file_;
  PageSurface surface_;
  std::unique_ptr<QPdfWriter> writer_;
  QPainter painter_;
  PageFailure failure_ = PageFailure::None;
  bool onPage_ = false;
};

}  // namespace

std::unique_ptr<PageDocument> makePdfDocument(const std::string& path, const PageFormat& format,
                                              const std::string& title) {
  return std::make_unique<PdfDocument>(path, format, title);
}

}  // namespace fv
