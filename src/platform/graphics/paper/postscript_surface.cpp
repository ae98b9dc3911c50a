#include <cmath>

#include "platform/files/decimals.h"
#include "platform/files/files.h"
#include "platform/graphics/paper/postscript_drawing.h"
#include "platform/graphics/paper/postscript_pictures.h"
#include "platform/graphics/paper/postscript_surface.h"

namespace fv {

namespace {

// Text for comments: line ends or control characters in a title would become lines of the file.
std::string commentText(const std::string& text) {
  std::string result = "(";
  for (const char c : text) {
    const bool plain = std::uint8_t(c) >= 32 && std::uint8_t(c) < 127;
    if (c == '(' || c == ')' || c == '\\') result += '\\';
    result += plain ? c : std::uint8_t(c) < 32 || c == 127 ? ' ' : '?';
    if (result.size() > 200) break;
  }
  return result + ")";
}

class PostScriptDocument final : public PageDocument {
 public:
  PostScriptDocument(const std::string& path, const PageFormat& format, PostScriptOptions options)
      : format_(format),
        options_(std::move(options)),
        target_(path),
        folder_(path.substr(0, path.rfind('/') + 1) + "."),
        pictures_(format.color),
        drawing_(factsOf(format), fonts_, pictures_,
                 {[this](std::string_view text) { keep(text); },
                  [this](int picture, bool smooth) { keep(picture, smooth); }}) {
    if (target_.error() != FileError::None) {
      fail(target_.error());
      return;
    }
    const FileError error = createNamelessFile(folder_, pages_);
    if (error != FileError::None) fail(error);
  }
  ~PostScriptDocument() override { abort(); }

  Surface& surface() override { return drawing_; }

  bool startPage() override {
    if (!good() || onPage_ || (options_.encapsulated && pageCount_ == 1)) return false;
    onPage_ = true;
    ++pageCount_;
    const std::string number = std::to_string(pageCount_);
    keep("%%Page: " + number + " " + number + "\n%%BeginPageSetup\n/FvPage save def\n%%EndPageSetup\n");
    const double scale = 72 / format_.dotsPerInch;
    const Matrix upright{scale, 0, 0, -scale, format_.margins.left, format_.height - format_.margins.top};
    const Matrix overTheMiddle{-1, 0, 0, -1, format_.width, format_.height};
    drawing_.beginPage(format_.upsideDown ? upright.then(overTheMiddle) : upright);
    return good();
  }

  bool endPage() override {
    if (!good() || !onPage_) return false;
    drawing_.endPage();
    onPage_ = false;
    keep("showpage\nFvPage restore\n");
    pictures_.forgetPixels();
    return good();
  }

  bool finish() override {
    if (onPage_) endPage();
    if (!good()) return false;
    File file;
    FileError error = openFile(target_.path(), FileAccess::Write, file);
    const auto put = [&](std::string_view text) {
      if (error == FileError::None) error = writeFile(file, asBytes(text));
    };
    put(head());
    for (std::size_t i = 0; i < fonts_.count(); ++i) {
      const std::string name = "F" + std::to_string(i);
      put("%%BeginResource: font " + name + "\n" + fonts_.definition(int(i)) + "%%EndResource\n");
    }
    const auto check = [&](FileError of) { error = error == FileError::None ? of : error; };
    check(packed_.define(put));
    put("%%EndProlog\n");
    if (!options_.encapsulated) {
      std::string setup = "%%BeginSetup\n<</PageSize[";
      appendNumber(setup, format_.width), setup += ' ', appendNumber(setup, format_.height);
      put(setup + "]/ImagingBBox null>>setpagedevice\n%%EndSetup\n");
    }
    std::uint64_t place = 0;
    for (const PictureUse& use : uses_) {
      if (error == FileError::None) check(copyPages(place, use.at, put));
      if (error == FileError::None) check(packed_.draw(use.picture, use.smooth, put));
      place = use.at;
    }
    if (error == FileError::None) check(copyPages(place, kept_, put));
    put("%%Trailer\n%%EOF\n");
    file.close();
    if (error == FileError::None) error = target_.commit();
    pages_.close();
    if (error != FileError::None) fail(error);
    return failure_ == PageFailure::None;
  }

  void abort() override {
    if (good()) failure_ = PageFailure::Cancelled;
    pages_.close();
  }

  PageFailure failure() const override { return failure_; }

 private:
  bool good() const { return failure_ == PageFailure::None && pages_ != NoFile; }

  void fail(FileError error) {
    if (failure_ == PageFailure::None) {
      failure_ = error == FileError::DiskFull ? PageFailure::DiskFull : PageFailure::General;
    }
  }

  void keep(std::string_view text) {
    if (!good()) return;
    const FileError error = writeFile(pages_, asBytes(text));
    if (error != FileError::None) fail(error);
    kept_ += text.size();
  }
  void keep(int picture, bool smooth) {
    if (!good()) return;
    uses_.push_back({kept_, picture, smooth});
    const FileError error = packed_.use(picture, pictures_.shown(picture), folder_);
    if (error != FileError::None) fail(error);
  }

  template <class Put>
  FileError copyPages(std::uint64_t from, std::uint64_t to, const Put& put) const {
    std::vector<std::uint8_t> block(1 << 16);
    for (std::size_t count = 0; from < to; from += count) {
      const std::span<std::uint8_t> part(block.data(), std::min<std::uint64_t>(block.size(), to - from));
      const FileError error = readFileAt(pages_, from, part, count);
      if (error != FileError::None || count == 0) return error == FileError::None ? FileError::ReadFault : error;
      put(asText(block).substr(0, count));
    }
    return FileError::None;
  }

  std::string head() const {
    RectF box = options_.boundingBox;
    if (box.width() <= 0 || box.bottom <= box.top) box = {0, 0, format_.width, format_.height};
    std::string text = options_.encapsulated ? "%!PS-Adobe-3.0 EPSF-3.0\n" : "%!PS-Adobe-3.0\n";
    text += "%%BoundingBox:";
    for (const double v : {std::floor(box.left), std::floor(box.top), std::ceil(box.right), std::ceil(box.bottom)}) {
      text += ' ', appendNumber(text, v, 0);
    }
    text += "\n%%HiResBoundingBox:";
    for (const double v : {box.left, box.top, box.right, box.bottom}) text += ' ', appendNumber(text, v);
    text += "\n%%Creator: (Folvanta)\n%%Title: " + commentText(options_.title) +
            "\n%%LanguageLevel: 3\n%%Pages: " + std::to_string(pageCount_) + "\n%%PageOrder: Ascend\n";
    for (std::size_t i = 0; i < fonts_.count(); ++i) {
      text += (i == 0 ? "%%DocumentSuppliedResources: font F" : "%%+ font F") + std::to_string(i) + "\n";
    }
    return text + "%%EndComments\n%%BeginProlog\n" + std::string(PostScriptDrawing::procedures());
  }

  PageFormat format_;
  PostScriptOptions options_;
  FileReplacement target_;
  std::string folder_;
  File pages_;              // their text, until the fonts and pictures that they use are known
  std::uint64_t kept_ = 0;  // bytes of it
  struct PictureUse {
    std::uint64_t at;  // where in that text
    int picture;
    bool smooth;
  };
  std::vector<PictureUse> uses_;
  PageFailure failure_ = PageFailure::None;
  int pageCount_ = 0;
  bool onPage_ = false;
  EmbeddedFonts fonts_;
  DocumentPictures pictures_;
  PostScriptPictures packed_;
  PostScriptDrawing drawing_;
};

}  // namespace

std::unique_ptr<PageDocument> makePostScriptDocument(const std::string& path, const PageFormat& format,
                                                     const PostScriptOptions& options) {
  return std::make_unique<PostScriptDocument>(path, format, options);
}

}  // namespace fv
