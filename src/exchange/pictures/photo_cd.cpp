#include "exchange/pictures/photo_cd.h"

#include <algorithm>
#include <array>
#include <map>

#include "exchange/files/file_preview.h"
#include "exchange/pictures/graphic_types.h"
#include "exchange/pictures/photo_cd_images.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/outside_programs.h"
#include "platform/files/folders.h"
#include "shared/dialog_ids.h"
#include "shared/disc_files.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

// ---- The gallery: twelve images at a time

namespace {

constexpr int Cells = 12;

struct Gallery {
  enum Item : int { FirstCell = 4001, PreviousSet = 2000, NextSet = 2001 };
  static constexpr int LoadTimer = 1;

  std::vector<std::string> images;
  int first = 0, selected = 0;
  std::array<Canvas, Cells> cells;
  std::map<int, std::optional<Image>> thumbnails;  // by image; none: it has no preview

  int count() const { return std::min(Cells, int(images.size()) - first); }
  int chosen() const { return first + selected; }
};

Gallery& gallery() { return session().part<Gallery>(); }

void paintCell(int cell) {
  static constexpr int Gap = 4;
  const Gallery& now = gallery();
  const Canvas& canvas = now.cells[std::size_t(cell)];
  Surface& surface = canvas.surface();
  const Rect area = canvas.area(), inside{Gap, Gap, area.right - Gap, area.bottom - Gap};
  surface.fillRect(area, Brush::solid(theme()[Role::Field]));
  const auto thumbnail = now.thumbnails.find(now.first + cell);
  if (cell >= now.count()) return;
  if (thumbnail != now.thumbnails.end() && thumbnail->second) {
    const Image& image = *thumbnail->second;
    const bool fits = image.width() <= inside.width() && image.height() <= inside.height();
    const Size size = fits ? image.size() : Size{inside.width(), inside.height()};
    const int left = (area.width() - size.width) / 2, top = (area.height() - size.height) / 2;
    surface.image(FitRectToAspect({left, top, left + size.width, top + size.height}, image.width(), image.height()),
                  image, {0, 0, image.width(), image.height()});
  } else if (thumbnail != now.thumbnails.end()) {
    surface.label(area, LoadStringRes(StringId::NoPreview), theme()[Role::TextSoft], {.align = LabelAlign::Center});
  }
  if (cell == now.selected) surface.rectangle(RectF(area), {.color = theme()[Role::Accent], .width = 2}, Brush::none());
}

void select(int cell) {
  Gallery& now = gallery();
  if (cell < 0 || cell >= now.count()) return;
  now.cells[std::size_t(std::exchange(now.selected, cell))].invalidate();
  now.cells[std::size_t(cell)].invalidate();
  now.cells[std::size_t(cell)].focus();
}

void showSet(const Dialog& dialog, int first) {
  Gallery& now = gallery();
  if (first < 0 || first >= int(now.images.size())) return;
  now.first = first;
  for (int cell = 0; cell < Cells; ++cell) {
    const Canvas& canvas = now.cells[std::size_t(cell)];
    const bool holds = cell < now.count();
    const std::string name = holds ? GetPathFileName(now.images[std::size_t(first + cell)]) : std::string();
    canvas.setParts(holds ? std::vector<CanvasPart>{{canvas.area(), name, {}, true, {}, [cell] { select(cell); }}}
                          : std::vector<CanvasPart>());
    canvas.invalidate();
  }
  select(std::min(now.selected, now.count() - 1));
  dialog.item(Gallery::PreviousSet).enable(first > 0);
  dialog.item(Gallery::NextSet).enable(first + Cells < int(now.images.size()));
  dialog.startTimer(Gallery::LoadTimer, 0);
}

// One at a time, so that the user need not wait for a slow disc.
void loadNext(const Dialog& dialog) {
  Gallery& now = gallery();
  if (now.thumbnails.empty()) select(now.selected);  // before the dialog is on the screen no cell takes the focus
  for (int cell = 0; cell < now.count(); ++cell) {
    const int image = now.first + cell;
    if (now.thumbnails.contains(image)) continue;
    now.thumbnails[image] = photoThumbnail(now.images[std::size_t(image)]);
    return now.cells[std::size_t(cell)].invalidate();
  }
  dialog.stopTimer(Gallery::LoadTimer);
}

// The button may go down on one cell and move over others.
void handleCellMouse(const Dialog& dialog, int cell, const MouseEvent& event) {
  if (event.action == MouseAction::DoubleClick) return dialog.post(DialogOk);
  if (event.action != MouseAction::Press && !event.isDown(MouseButton::Left)) return;
  const Rect from = dialog.item(Gallery::FirstCell + cell).rect();
  const Point point{from.left + event.position.x, from.top + event.position.y};
  for (int other = 0; other < Cells; ++other)
    if (dialog.item(Gallery::FirstCell + other).rect().contains(point)) return select(other);
}

bool handleCellKey(const Dialog& dialog, const KeyEvent& event) {
  static constexpr int Columns = 4;
  const Gallery& now = gallery();
  const int step = event.key == Key::Left    ? -1
                   : event.key == Key::Right ? 1
                   : event.key == Key::Up    ? -Columns
                   : event.key == Key::Down  ? Columns
                                             : 0;
  if (event.down && event.key == Key::PageUp) showSet(dialog, now.first - Cells);
  if (event.down && event.key == Key::PageDown) showSet(dialog, now.first + Cells);
  if (event.down && step != 0) select(now.selected + step);
  return step != 0;
}

bool openGallery(const Dialog& dialog) {
  for (int cell = 0; cell < Cells; ++cell) {
    gallery().cells[std::size_t(cell)] =
        createCanvasIn(dialog, Gallery::FirstCell + cell,
                       {.paint = [cell](const PaintRequest&) { paintCell(cell); },
                        .mouse = [=](const MouseEvent& event) { handleCellMouse(dialog, cell, event); },
                        .key = [dialog](const KeyEvent& event) { return handleCellKey(dialog, event); }});
  }
  showSet(dialog, 0);
  return false;
}

void handleGallery(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked) return;
  if (id == Gallery::PreviousSet) showSet(dialog, gallery().first - Cells);
  if (id == Gallery::NextSet) showSet(dialog, gallery().first + Cells);
  if (id == DialogOk || id == DialogCancel) dialog.close(id);
}

// ---- Size and colors

struct AskedImage {
  std::string path;
};

constexpr int ColorGroup = 10052, SizeList = 10050;
constexpr std::pair<int, PhotoColors> ColorButtons[] = {{10053, PhotoColors::TrueColor},
                                                        {10054, PhotoColors::Colors256},
                                                        {10055, PhotoColors::Colors16},
                                                        {10056, PhotoColors::GrayScale}};

bool openOptions(const Dialog& dialog) {
  dialog.checkRadio(ColorButtons[0].first, std::end(ColorButtons)[-1].first, ColorButtons[0].first);
  const Control sizes = dialog.item(SizeList);
  const int count = photoSizesIn(session().part<AskedImage>().path);
  for (int resolution = 1; resolution <= count; ++resolution) {
    const Size size = photoSize(resolution);
    sizes.add(formatText(StringId::PixelSize, {size.width, size.height}), resolution);
  }
  sizes.select(UsualPhotoSize - 1);
  return true;
}

void handleOptions(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked || (id != DialogOk && id != DialogCancel)) return;
  if (id == DialogOk) {
    const Control sizes = dialog.item(SizeList);
    const int button = dialog.checkedRadio(ColorButtons[0].first, std::end(ColorButtons)[-1].first);
    lastPhotoCdOptions() = {int(sizes.data(sizes.selected())),
                            std::ranges::find(ColorButtons, button, &std::pair<int, PhotoColors>::first)->second};
  }
  dialog.close(id);
}

}  // namespace

static bool RunPhotoCdOptionsDialog(const std::string& image) {
  session().part<AskedImage>().path = image;
  return RunModalDialog({}, DialogId::PhotoCdOptions) == DialogOk;
}

// ---- From the disc to a picture

static const GraphicType* photoCdType() {
  const std::vector<GraphicType>& types = graphicTypes(TypeList::Import);
  const auto found = std::ranges::find(types, 'P', &GraphicType::route);
  return found == types.end() ? nullptr : &*found;
}

static std::string GetPhotoCdOverviewPath() {
  const std::string disc = discFolder();
  if (disc.empty()) return {};
  const std::string found = findInAnyCase(disc, "PHOTO_CD/OVERVIEW.PCD");
  return found.empty() ? joinPath(disc, "PHOTO_CD/OVERVIEW.PCD") : found;
}

static std::vector<std::string> imagesBeside(const std::string& overview) {
  std::vector<std::string> images;
  const std::string folder = findInAnyCase(GetPathDirectory(overview), "IMAGES");
  for (const FileInfo& file : folder.empty() ? std::vector<FileInfo>() : listFolder(folder))
    if (!file.folder && matchesPattern(file.name, "IMG*.PCD")) images.push_back(joinPath(folder, file.name));
  return images;
}

namespace {
struct PhotoCdChoice {
  std::string image;  // empty: the user gave up, or there is an error
  StringId error{};
};
}  // namespace

static PhotoCdChoice ChoosePhotoCdImage(std::string overview) {
  if (EnsureFileOnCd(overview, StringId::WrongPhotoDisc) == DiscAnswer::GivenUp) return {};
  Gallery& now = gallery() = {};
  now.images = imagesBeside(overview);
  if (now.images.empty() || !canRun(OutsideTask::PhotoCdToPng)) return {{}, StringId::CDROMDriveNotReadyDoes};
  const bool chosen = RunModalDialog({}, DialogId::PhotoCdGallery) == DialogOk;
  const std::string image = now.images[std::size_t(now.chosen())];
  now = {};
  return {chosen ? image : std::string()};
}

static ChosenPicture withOptions(const std::string& image) {
  return !image.empty() && RunPhotoCdOptionsDialog(image) ? ChosenPicture{image, photoCdType()} : ChosenPicture();
}

ChosenPicture chooseFromPhotoCd() {
  if (!photoCdType()) {
    ShowMessageId(StringId::UnableLoadRequiredDLL, BoxOk | BoxWarning);
    return {};
  }
  const std::string overview = GetPhotoCdOverviewPath();
  const PhotoCdChoice choice =
      overview.empty() ? PhotoCdChoice{{}, StringId::CDROMDriveNotReadyDoes} : ChoosePhotoCdImage(overview);
  if (choice.error == StringId()) return withOptions(choice.image);
  const bool plain = ShowMessageId(choice.error, BoxYesNo | BoxQuestion) == BoxAnswer::Yes;
  return plain ? withPhotoCdChoices(choosePictureFile()) : ChosenPicture();
}

ChosenPicture withPhotoCdChoices(const ChosenPicture& chosen) {
  if (chosen.path.empty() || !chosen.type || chosen.type->route != 'P') return chosen;
  if (!sameText(GetPathFileName(chosen.path), LoadStringRes(StringId::OVERVIEWPCD))) return withOptions(chosen.path);
  const PhotoCdChoice choice = ChoosePhotoCdImage(chosen.path);
  if (choice.error != StringId()) ShowMessageId(StringId::ErrorOpeningFile, BoxOk | BoxWarning);
  return withOptions(choice.image);
}

void registerPhotoCd() {
  registerDialogs(
      {DialogId::PhotoCdGallery},
      {.opening = openGallery, .command = handleGallery, .timer = [](Dialog dialog, int) { loadNext(dialog); }});
  registerDialogs({DialogId::PhotoCdOptions}, {.opening = openOptions, .command = handleOptions});
}

}  // namespace fv
