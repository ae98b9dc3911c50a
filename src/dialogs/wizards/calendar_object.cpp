#include "dialogs/wizards/calendar_object.h"

#include <memory>
#include <utility>

#include "dialogs/wizards/calendar_block.h"
#include "dialogs/wizards/calendar_drawing.h"
#include "dialogs/wizards/calendar_styles.h"
#include "dialogs/wizards/calendar_wizard.h"
#include "frame/page/embedded_server.h"
#include "model/objects/object_geometry.h"
#include "shared/storages.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/objects/object_editing.h"

namespace fv {

namespace {

constexpr Size UsualSize{4320, 3600};  // twips

class Calendar final : public EmbeddedObject {
 public:
  explicit Calendar(EmbeddedSite& site) : site_(site) {}

  bool load(const Storage& from) override {
    std::vector<std::uint8_t> block, size;
    if (readWholeStream(from, CalendarFormat, block) != FileError::None) return false;
    readWholeStream(from, SizeStream, size);
    readWholeStream(from, PictureOfStyle, picture_);
    ByteReader numbers(size);
    const int width = numbers.i32(), height = numbers.i32();
    if (width > 0 && height > 0) size_ = {width, height};
    const std::optional<CalendarBlock> read = readCalendarBlock(block);
    if (read) block_ = *read;
    return read.has_value();
  }

  FileError save(Storage& to) override {
    ByteWriter size;
    size.i32(size_.width);
    size.i32(size_.height);
    FileError error = writeWholeStream(to, CalendarFormat, writeCalendarBlock(block_));
    if (error == FileError::None) error = writeWholeStream(to, SizeStream, size.bytes);
    if (error == FileError::None) error = writeWholeStream(to, PictureOfStyle, picture_);
    return error;
  }

  bool run(int) override {
    if (const std::optional<CalendarBlock> chosen = askForCalendar(block_, size_)) {
      take(*chosen);
      site_.saved();
    }
    site_.closed();
    return true;
  }

  PictureSource picture() override { return {drawCalendar(block_, size_, readMetafile(picture_)), {}}; }
  Size size() override { return size_; }
  void setSize(Size size) override { size_ = size; }

  bool setData(const DataObject& data) override {
    const std::optional<CalendarBlock> block = readCalendarBlock(data.read(CalendarFormat));
    if (block) take(*block);
    return block.has_value();
  }

 private:
  static constexpr std::string_view SizeStream = "Size", PictureOfStyle = "Style";

  // Its style may not be on this computer: then it keeps the picture that it has.
  void take(const CalendarBlock& block) {
    std::vector<std::uint8_t> picture = calendarPicture(block.picture);
    if (!picture.empty() || block.picture != block_.picture) picture_ = std::move(picture);
    block_ = block;
  }

  EmbeddedSite& site_;
  CalendarBlock block_;
  std::vector<std::uint8_t> picture_;
  Size size_ = UsualSize;
};

bool askForNew(DataObject& start) {
  const PageObject* place = selectedRecord();
  const Rect area = place ? objectRects(*place).visible : Rect();
  const std::optional<CalendarBlock> chosen =
      askForCalendar(newCalendar(), area.empty() ? UsualSize : Size{area.width(), area.height()});
  if (chosen) start = calendarData(*chosen);
  return chosen.has_value();
}

}  // namespace

void registerCalendars() {
  registerCalendarWizard();
  registerEmbeddedClass({.id = std::string(LoadStringRes(StringId::MondelioDocument)),
                         .name = "Mondelio Calendar",
                         .fitsIn = true,
                         .make = [](EmbeddedSite& site) { return std::make_unique<Calendar>(site); },
                         .ask = askForNew});
}

}  // namespace fv
