#include "exchange/pictures/clipart_objects.h"

#include <algorithm>

#include "frame/page/embedded_server.h"
#include "frame/window/main_window.h"
#include "model/publication.h"
#include "platform/desktop/desktop.h"
#include "platform/files/files.h"
#include "platform/graphics/metafiles/metafile_player.h"
#include "platform/graphics/metafiles/metafile_recorder.h"
#include "shared/clipart_browser.h"
#include "shared/clipart_contents.h"
#include "shared/inches.h"
#include "shared/session.h"
#include "shared/storages.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv {

namespace {

constexpr std::string_view ContentsStream = "Contents";
constexpr int Side = 3000;  // hundredths of a millimetre, for every picture

class ClipartObject;
struct OpenClipartObjects {
  std::vector<ClipartObject*> list;
};
std::vector<ClipartObject*>& openObjects() { return session().part<OpenClipartObjects>().list; }

// In the middle of a white square, as large as it fits.
Metafile squareWith(Bytes drawing) {
  constexpr int Pixels = 1200;
  constexpr double DotsPerInch = double(Pixels) * HundredthsPerInch / Side;
  MetafileRecorder recorder(MetafileKind::Enhanced, {Pixels, Pixels}, DotsPerInch);
  recorder.fillRect(Rect{0, 0, Pixels, Pixels}, Brush::solid(White));
  if (const std::optional<Metafile> picture = readMetafile(drawing)) {
    const Size size = enhancedMetafile(*picture).physicalSize();
    const double scale = double(Pixels) / std::max({size.width, size.height, 1});
    const double width = size.width * scale, height = size.height * scale;
    const double left = (Pixels - width) / 2, top = (Pixels - height) / 2;
    playMetafile(recorder, *picture, {left, top, left + width, top + height});
  }
  return recorder.finish();
}

class ClipartObject final : public EmbeddedObject {
 public:
  explicit ClipartObject(EmbeddedSite& site) : site_(site) { openObjects().push_back(this); }
  ~ClipartObject() override {
    std::erase(openObjects(), this);
    if (!file_.empty()) removeFile(file_);
  }

  bool load(const Storage& from) override {
    return readWholeStream(from, ContentsStream, contents_) == FileError::None;
  }
  FileError save(Storage& to) override { return writeWholeStream(to, ContentsStream, contents_); }

  bool run(int) override {
    if (browser_ && browser_.isRunning()) return true;  // a second one would make the first forget its object
    const std::string program = clipartBrowserPath();
    file_ = MakeTempFileName("clip").path;
    if (program.empty() || file_.empty() || replaceWholeFile(file_, contents_) != FileError::None) return false;
    const std::int64_t owner = mainWindowParts().window.number();
    browser_ = Process::start(
        program, {fillPattern("/VarloOwner=0x%x", {owner}), "--embedding", file_, openPublication()->name});
    return bool(browser_);
  }
  // It tells of every state; only its sudden end has to be looked for.
  EmbeddedChange lookForChange(EmbeddedLook) override {
    if (browser_ && !browser_.isRunning()) end();
    return EmbeddedChange::None;
  }

  Size size() override { return {Side * TwipsPerInch / HundredthsPerInch, Side * TwipsPerInch / HundredthsPerInch}; }
  PictureSource picture() override {
    const std::optional<ClipartContents> contents = readClipartContents(contents_);
    return {squareWith(contents ? contents->drawing : std::vector<std::uint8_t>()), {}};
  }

  const std::string& file() const { return file_; }
  void takeSaved() {
    std::vector<std::uint8_t> saved;
    if (readWholeFile(file_, saved) != FileError::None || !readClipartContents(saved)) return;
    contents_ = std::move(saved);
    site_.saved();
  }
  void end() {
    browser_ = {};
    site_.closed();
  }

 private:
  EmbeddedSite& site_;
  Process browser_;
  std::string file_;  // that it works on
  std::vector<std::uint8_t> contents_;
};

ClipartObject* objectWith(const std::string& file) {
  const auto found = std::ranges::find(openObjects(), file, &ClipartObject::file);
  return found == openObjects().end() ? nullptr : *found;
}

}  // namespace

void registerClipartObjects() {
  registerEmbeddedClass({.id = "Clipvane.Gallery",
                         .name = std::string(LoadStringRes(StringId::ClipGalleryKind)),
                         .hasWindow = true,
                         .make = [](EmbeddedSite& site) { return std::make_unique<ClipartObject>(site); }});
}

void clipartObjectSaved(const std::string& file) {
  if (ClipartObject* object = objectWith(file)) object->takeSaved();
}

void clipartObjectClosed(const std::string& file) {
  if (ClipartObject* object = objectWith(file)) object->end();
}

}  // namespace fv
