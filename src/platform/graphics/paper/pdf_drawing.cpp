#include "platform/graphics/paper/pdf_drawing.h"

#include <cairo-ft.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/files/code_page.h"
#include "platform/graphics/fonts/interface_text.h"
#include "platform/graphics/fonts/letter_shapes.h"
#include "platform/graphics/paper/cairo_owner.h"
#include "platform/graphics/pixels/image_operations.h"
#include "platform/graphics/pixels/pen_strokes.h"
#include "platform/graphics/pixels/raster_operations.h"

namespace fv {

namespace {

cairo_matrix_t toCairo(const Matrix& m) { return {m.a, m.b, m.c, m.d, m.dx, m.dy}; }
cairo_fill_rule_t toCairo(FillRule rule) {
  return rule == FillRule::Winding ? CAIRO_FILL_RULE_WINDING : CAIRO_FILL_RULE_EVEN_ODD;
}

CairoOwner<cairo_font_face_t> openFace(const FontFace& face) {
  // The library opens the file itself, since it remembers fonts longer than we do.
  FcPattern* pattern =
      FcPatternBuild(nullptr, FC_FILE, FcTypeString, face.file().c_str(), FC_INDEX, FcTypeInteger, face.fileIndex(),
                     FC_HINTING, FcTypeBool, FcFalse, FC_SCALABLE, FcTypeBool, FcTrue, nullptr);
  CairoOwner<cairo_font_face_t> opened(cairo_ft_font_face_create_for_pattern(pattern));
  FcPatternDestroy(pattern);
  return opened;
}

// Letters of one font file, as a page asks for them.
class PdfFace {
 public:
  struct Letter {
    unsigned long glyph = 0;
    double advance = -1;  // in ems; below 0: not known yet
    double written = 0;   // the library cuts the widths in the file to whole thousandths, and thinks that it didn't
    bool known = false;   // the font itself tells readers which letter this is
  };

  explicit PdfFace(const FontFace& face) : face_(openFace(face)) {}

  cairo_font_face_t* get() const { return face_.get(); }
  const Letter& letter(const FontFace& file, char32_t character) {
    Letter& known = character < latin_.size() ? latin_[character] : others_[character];
    if (known.advance < 0) {
      const double advance = file.advance(character);
      known = {file.glyph(character), advance, std::floor(advance * 1000 + 1e-6) / 1000, isKnown(file, character)};
    }
    return known;
  }

 private:
  // Of several letters with one shape, as in faces of capitals alone, readers take the first.
  static bool isKnown(const FontFace& file, char32_t character) {
    if (character < U' ' || character > U'~') return false;
    char32_t first = U' ';
    while (file.glyph(first) != file.glyph(character)) ++first;
    return first == character;
  }

  CairoOwner<cairo_font_face_t> face_;
  std::array<Letter, 256> latin_;
  std::map<char32_t, Letter> others_;
};

class PageDrawing final : public PdfDrawing {
 public:
  PageDrawing(const DeviceFacts& facts, DocumentPictures& pictures) : PdfDrawing(pictures), facts_(facts) {}

  void beginPage(cairo_t* target) override {
    resetState();
    clip_.reset();
    cairo_ = target;
    cairo_save(cairo_);
  }
  void endPage() override {
    cairo_restore(cairo_);
    cairo_ = nullptr;
  }
  void releasePictures() override { ofPage_.clear(); }

  DeviceFacts facts() const override { return facts_; }

  void text(PointF baseline, std::u32string_view characters, std::span<const double> advances, const Font& font,
            Color color) override {
    color = onPaper(color);
    if (characters.empty() || font.size <= 0 || font.widthScale == 0 || color.alpha == 0 || !begin()) return;
    const LetterStyle style = letterStyle(font, mapping());
    setColor(color);
    constexpr int VariationShift = 16;  // such a file holds the shapes of one of its faces only
    if (style.face->fileIndex() >> VariationShift) return textAsShapes(baseline, characters, advances, font, style);
    PdfFace& face = faceOf(*style.face);
    setGlyphs(characters, advances, font, *style.face, face);
    cairo_save(cairo_);
    Matrix letters = style.letters;
    const PointF start = mapping().map(baseline);
    letters.dx = start.x, letters.dy = start.y;
    const cairo_matrix_t matrix = toCairo(letters);
    cairo_transform(cairo_, &matrix);
    cairo_set_font_face(cairo_, face.get());
    cairo_set_font_size(cairo_, font.size);
    if (lettersKnown_) {
      cairo_show_glyphs(cairo_, glyphs_.data(), int(glyphs_.size()));
    } else {
      showWithText(characters);
    }
    if (style.thick) {  // once more beside it, as a shape, so that the words are there once
      cairo_translate(cairo_, font.size / 30, 0);
      cairo_new_path(cairo_);
      cairo_glyph_path(cairo_, glyphs_.data(), int(glyphs_.size()));
      cairo_set_fill_rule(cairo_, CAIRO_FILL_RULE_WINDING);
      cairo_fill(cairo_);
    }
    cairo_restore(cairo_);
  }

  void label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) override {
    path(interfaceTextShape(rect, text, style, facts_.dotsPerInchX), Pen::none(), Brush::solid(color),
         FillRule::Winding);
  }
  Size labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const override {
    return interfaceTextSize(text, style, maxWidth, facts_.dotsPerInchX);
  }

  bool postScript(std::string_view) override { return false; }

 protected:
  void draw(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) override {
    if (!begin()) return;
    const Path outline = mapped(path, mapping());
    if (brush.style != BrushStyle::None && setBrush(brush)) fill(outline, rule);
    const Color color = onPaper(pen.color);
    if (pen.style == PenStyle::None || color.alpha == 0) return;
    setColor(color);
    cairo_set_line_width(cairo_, penWidth(pen));
    cairo_set_line_cap(cairo_, pen.end == PenEnd::Flat    ? CAIRO_LINE_CAP_BUTT
                               : pen.end == PenEnd::Round ? CAIRO_LINE_CAP_ROUND
                                                          : CAIRO_LINE_CAP_SQUARE);
    cairo_set_line_join(cairo_, pen.join == PenJoin::Miter   ? CAIRO_LINE_JOIN_MITER
                                : pen.join == PenJoin::Round ? CAIRO_LINE_JOIN_ROUND
                                                             : CAIRO_LINE_JOIN_BEVEL);
    const std::vector<double> dashes = penDashes(pen, facts_.dotsPerInchX);
    cairo_set_dash(cairo_, dashes.data(), int(dashes.size()), 0);
    trace(penCentre(outline, pen));
    cairo_stroke(cairo_);
  }

  void place(int number, const Matrix& matrix, bool smooth) override {
    if (!begin()) return;
    const PaperPicture* shown = pictures_.shown(number);
    const Size size = pictures_.size(number);
    cairo_save(cairo_);
    const cairo_matrix_t unit = toCairo(matrix);
    cairo_transform(cairo_, &unit);
    Placed& placed = placed_[number];
    if (shown && shown->image.bits() == 1) placed = {shown->black, shown->white, true};
    if (shown && shown->image.jpeg()) placed.photograph = true;
    if (shown && !placed.photograph) placed.clearParts = hasClearParts(shown->image);
    const std::string name = std::to_string(number);
    if (placed.bits) {
      const bool both = placed.black.alpha && placed.white.alpha;
      if (both) {
        setColor(placed.white);
        cairo_rectangle(cairo_, 0, 0, 1, 1);
        cairo_fill(cairo_);
      }
      const bool white = placed.black.alpha == 0;
      setColor(white ? placed.white : placed.black);
      cairo_scale(cairo_, 1. / size.width, 1. / size.height);
      cairo_mask_surface(cairo_, keep(shown ? stencilOf(shown->image, white) : blankOf(size), name), 0, 0);
    } else {
      const Size pixels = placed.photograph ? Size{1, 1} : size;
      // Beside a mask only a format with colors is known again.
      const cairo_format_t blank = placed.clearParts ? CAIRO_FORMAT_RGB24 : CAIRO_FORMAT_A1;
      cairo_surface_t* picture = !shown              ? blankOf(pixels, blank)
                                 : placed.photograph ? photographOf(shown->image)
                                 : placed.clearParts ? pictureOf(colorsThroughout(shown->image))
                                                     : pictureOf(shown->image);
      cairo_scale(cairo_, 1. / pixels.width, 1. / pixels.height);
      const cairo_filter_t filter = smooth ? CAIRO_FILTER_GOOD : CAIRO_FILTER_NEAREST;
      cairo_set_source_surface(cairo_, keep(picture, name), 0, 0);
      cairo_pattern_set_filter(cairo_get_source(cairo_), filter);
      if (placed.clearParts) {
        cairo_surface_t* mask = keep(shown ? maskOf(shown->image) : blankOf(size), name + "mask");
        const CairoOwner<cairo_pattern_t> pattern(cairo_pattern_create_for_surface(mask));
        cairo_pattern_set_filter(pattern.get(), filter);
        cairo_mask(cairo_, pattern.get());
      } else {
        cairo_rectangle(cairo_, 0, 0, pixels.width, pixels.height);
        cairo_fill(cairo_);
      }
    }
    cairo_restore(cairo_);
  }

 private:
  struct Placed {
    Color black, white;
    bool bits = false;
    bool photograph = false;
    bool clearParts = false;
  };

  bool begin() {  // false when nothing can show
    if (!cairo_ || clipBounds().empty()) return false;
    if (state_.steps == clip_) return true;
    clip_ = state_.steps;
    cairo_reset_clip(cairo_);
    std::vector<const ClipStep*> steps;
    for (const ClipStep* step = clip_.get(); step; step = step->before.get()) steps.push_back(step);
    for (std::size_t i = steps.size(); i-- > 0;) {
      trace(clipOutline(*steps[i]));
      cairo_set_fill_rule(cairo_, toCairo(clipRule(*steps[i])));
      cairo_clip(cairo_);
    }
    return true;
  }

  void trace(const Path& outline) {
    cairo_new_path(cairo_);
    const PointF* p = outline.points.data();
    PointF at;
    for (const Path::Step step : outline.steps) {
      switch (step) {
        case Path::Step::Move:
          at = *p++, cairo_move_to(cairo_, at.x, at.y);
          break;
        case Path::Step::Line:
          at = *p++, cairo_line_to(cairo_, at.x, at.y);
          break;
        case Path::Step::Quad:
          cairo_curve_to(cairo_, at.x + (p[0].x - at.x) * 2 / 3, at.y + (p[0].y - at.y) * 2 / 3,
                         p[1].x + (p[0].x - p[1].x) * 2 / 3, p[1].y + (p[0].y - p[1].y) * 2 / 3, p[1].x, p[1].y);
          at = p[1], p += 2;
          break;
        case Path::Step::Cubic:
          cairo_curve_to(cairo_, p[0].x, p[0].y, p[1].x, p[1].y, p[2].x, p[2].y);
          at = p[2], p += 3;
          break;
        case Path::Step::Close:
          cairo_close_path(cairo_);
          break;
      }
    }
  }

  void fill(const Path& outline, FillRule rule) {
    trace(outline);
    cairo_set_fill_rule(cairo_, toCairo(rule));
    cairo_fill(cairo_);
  }

  void setColor(Color color) {
    const Color c = facts_.color ? color : grayOf(color);
    cairo_set_source_rgba(cairo_, c.red / 255., c.green / 255., c.blue / 255., c.alpha / 255.);
  }

  bool setBrush(const Brush& brush) {  // false when it leaves no trace
    const Color color = onPaper(brush.color), other = onPaper(brush.background);
    if (brush.style == BrushStyle::Solid) {
      if (color.alpha) setColor(color);
      return color.alpha;
    }
    const auto shown = [&](Color c) { return facts_.color ? c : grayOf(c); };
    Image cell(8, 8, 32);
    for (int y = 0; y < 8; ++y) {
      for (int x = 0; x < 8; ++x) cell.setColor(x, y, shown(brushBit(brush, x, y) ? color : other));
    }
    const CairoOwner<cairo_surface_t> picture(pictureOf(cell));
    cairo_pattern_t* pattern = cairo_pattern_create_for_surface(picture.get());
    cairo_pattern_set_extend(pattern, CAIRO_EXTEND_REPEAT);
    cairo_pattern_set_filter(pattern, CAIRO_FILTER_NEAREST);
    const auto [dot, origin] = gridInForce();
    const cairo_matrix_t matrix{1 / dot, 0, 0, 1 / dot, -origin.x / dot, -origin.y / dot};
    cairo_pattern_set_matrix(pattern, &matrix);
    cairo_set_source(cairo_, pattern);
    cairo_pattern_destroy(pattern);
    return true;
  }

  PdfFace& faceOf(const FontFace& face) {
    std::unique_ptr<PdfFace>& known = faces_[{face.file(), face.fileIndex()}];
    if (!known) known = std::make_unique<PdfFace>(face);
    return *known;
  }

  // Words start where they stand. Within them letters keep the font's advances while nobody can see it, which spares
  // most places in the file.
  void setGlyphs(std::u32string_view characters, std::span<const double> advances, const Font& font,
                 const FontFace& file, PdfFace& face) {
    glyphs_.clear();
    lettersKnown_ = true;
    const double tolerance = facts_.dotsPerInchX / 1200;
    double along = 0, natural = 0, lost = 0;
    for (std::size_t i = 0; i < characters.size(); ++i) {
      const double off = std::abs(along - natural);
      if (off > 4 * tolerance || (off > tolerance && i > 0 && characters[i - 1] == U' ')) natural = along;
      const PdfFace::Letter& letter = face.letter(file, characters[i]);
      glyphs_.push_back({letter.glyph, natural / font.widthScale + lost, 0});
      lettersKnown_ = lettersKnown_ && letter.known;
      natural += letter.written * font.size * font.widthScale;
      lost += (letter.advance - letter.written) * font.size;
      if (i < advances.size()) along += advances[i];
    }
  }

  // Tells readers which letter each shape stands for.
  void showWithText(std::u32string_view characters) {
    std::vector<cairo_text_cluster_t> clusters;
    for (const char32_t c : characters) clusters.push_back({c < 0x80 ? 1 : c < 0x800 ? 2 : c < 0x10000 ? 3 : 4, 1});
    const std::string utf8 = utf8OfCharacters(characters);
    cairo_show_text_glyphs(cairo_, utf8.data(), int(utf8.size()), glyphs_.data(), int(glyphs_.size()), clusters.data(),
                           int(clusters.size()), cairo_text_cluster_flags_t(0));
  }

  void textAsShapes(PointF baseline, std::u32string_view characters, std::span<const double> advances, const Font& font,
                    const LetterStyle& style) {
    double along = 0;
    for (std::size_t i = 0; i < characters.size(); ++i) {
      const PointF step = letterStep(font, along);
      const PointF at = mapping().map({baseline.x + step.x, baseline.y + step.y});
      fill(mapped(letterShape(style, font.size, characters[i]), Matrix::translation(at.x, at.y)), FillRule::Winding);
      if (i < advances.size()) along += advances[i];
    }
  }

  // The name by which the file knows a picture again; what a later page brings with it is not even looked at.
  cairo_surface_t* keep(cairo_surface_t* picture, const std::string& name) {
    auto* kept = new std::string(name);
    cairo_surface_set_mime_data(
        picture, CAIRO_MIME_TYPE_UNIQUE_ID, reinterpret_cast<const unsigned char*>(kept->data()), kept->size(),
        [](void* name) { delete static_cast<std::string*>(name); }, kept);
    ofPage_.emplace_back(picture);
    return picture;
  }

  static cairo_surface_t* blankOf(Size size, cairo_format_t format = CAIRO_FORMAT_A1) {
    return cairo_image_surface_create(format, size.width, size.height);
  }

  // Calls a procedure with each row of a new surface.
  template <class Fill>
  static cairo_surface_t* filled(cairo_format_t format, const Image& picture, Fill fillRow) {
    cairo_surface_t* surface = cairo_image_surface_create(format, picture.width(), picture.height());
    cairo_surface_flush(surface);
    unsigned char* data = cairo_image_surface_get_data(surface);
    for (int y = 0; y < picture.height() && data; ++y) {
      fillRow(data + std::size_t(y) * std::size_t(cairo_image_surface_get_stride(surface)), picture.row(y));
    }
    cairo_surface_mark_dirty(surface);
    return surface;
  }
  static cairo_surface_t* pictureOf(const Image& picture) {
    return filled(CAIRO_FORMAT_ARGB32, picture, [&](unsigned char* to, const std::uint8_t* from) {
      std::copy_n(from, std::size_t(picture.width()) * 4, to);
    });
  }
  static cairo_surface_t* maskOf(const Image& picture) {
    return filled(CAIRO_FORMAT_A8, picture, [&](unsigned char* to, const std::uint8_t* from) {
      for (int x = 0; x < picture.width(); ++x) to[x] = from[x * 4 + 3];
    });
  }
  // Paints where the picture is white, or else black. Its leftmost pixel is the lowest bit.
  static cairo_surface_t* stencilOf(const Image& picture, bool white) {
    return filled(CAIRO_FORMAT_A1, picture, [&](unsigned char* to, const std::uint8_t* from) {
      for (int i = 0; i < (picture.width() + 7) / 8; ++i) {
        std::uint8_t bits = white ? from[i] : std::uint8_t(~from[i]), reversed = 0;
        for (int bit = 0; bit < 8; ++bit, bits >>= 1) reversed = std::uint8_t(reversed << 1 | (bits & 1));
        to[i] = reversed;
      }
    });
  }
  // The file itself says how many pixels it has. One of the surface is enough, else millions would be copied.
  static cairo_surface_t* photographOf(const Image& picture) {
    using File = std::shared_ptr<const std::vector<std::uint8_t>>;
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, 1, 1);
    auto* file = new File(picture.jpeg());
    cairo_surface_set_mime_data(
        surface, CAIRO_MIME_TYPE_JPEG, (*file)->data(), (*file)->size(),
        [](void* file) { delete static_cast<File*>(file); }, file);
    return surface;
  }

  DeviceFacts facts_;
  cairo_t* cairo_ = nullptr;
  std::shared_ptr<const ClipStep> clip_;
  std::map<std::pair<std::string, int>, std::unique_ptr<PdfFace>> faces_;
  std::map<int, Placed> placed_;  // by the picture's number
  std::vector<CairoOwner<cairo_surface_t>> ofPage_;
  std::vector<cairo_glyph_t> glyphs_;  // of the text that is being drawn
  bool lettersKnown_ = true;           // all of them
};

}  // namespace

std::unique_ptr<PdfDrawing> makePdfDrawing(const DeviceFacts& facts, DocumentPictures& pictures) {
  return std::make_unique<PageDrawing>(facts, pictures);
}

}  // namespace fv
