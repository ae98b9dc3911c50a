/*
 * Leads the user from a Photo CD, or from a file already picked, to one image with its size and
 * colors. chooseFromPhotoCd looks for the disc's overview, withPhotoCdChoices starts from a picked
 * file; an overview goes through the gallery dialog, and the image then through the options
 * dialog. Both dialogs take their data from the session, which must be filled before they run. The
 * options end in lastPhotoCdOptions, not in the returned ChosenPicture. registerPhotoCd ties the
 * handlers to the dialogs and so has to come first.
 */
#include "exchange/pictures/photo_cd.h"

#include <algorithm>
#include <optional>

#include "exchange/files/file_preview.h"
#include "exchange/pictures/graphic_types.h"
#include "exchange/pictures/photo_cd_images.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/picture_cells.h"
#include "platform/desktop/outside_programs.h"
#include "platform/files/folders.h"
#include "platform/graphics/pixels/image_operations.h"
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

// The images are filled in before the dialog runs; the cells need an open dialog and so exist only
// from openGallery on.
struct Gallery {
  enum Item : int { FirstCell = 4001, PreviousSet = 2000, NextSet = 2001 };
  std::vector<std::string> images;
  std::optional<PictureCells> cells;
};

Gallery& gallery() { return session().part<Gallery>(); }

Image thumbnailOf(int image, Size size) {
  const std::optional<Image> thumbnail = photoThumbnail(gallery().images[std::size_t(image)]);
  // A thumbnail that already fits is not enlarged, and an image that cannot be read gives an empty
  // one.
  if (!thumbnail || (thumbnail->width() <= size.width && thumbnail->height() <= size.height))
    return thumbnail.value_or(Image());
  const Rect fitting = FitRectToAspect({0, 0, size.width, size.height}, thumbnail->width(), thumbnail->height());
  // A very long thumbnail could round to a side of 0; each side keeps at least one pixel.
  return scaled(*thumbnail, {std::max(fitting.width(), 1), std::max(fitting.height(), 1)});
}

bool openGallery(const Dialog& dialog) {
  const PictureCells::Place place{.firstArea = Gallery::FirstCell,
                                  .cells = 12,
                                  .columns = 4,
                                  .previous = Gallery::PreviousSet,
                                  .behind = Gallery::NextSet};
  // The dialog is captured by value because the callback outlives this call. It posts DialogOk, so
  // a choice made in the cells ends in handleGallery just as the button does.
  gallery().cells.emplace(dialog, place, [dialog](int) { dialog.post(DialogOk); });
  gallery().cells->show({.count = int(gallery().images.size()), .make = thumbnailOf, .name = [](int image) {
                           return GetPathFileName(gallery().images[std::size_t(image)]);
                         }});
  return false;
}

// Closing leaves the cells in place, since ChoosePhotoCdImage still reads the selection from them
// afterwards.
void handleGallery(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked) return;
  if (id == Gallery::PreviousSet) gallery().cells->turn(-1);
  if (id == Gallery::NextSet) gallery().cells->turn(1);
  if (id == DialogOk || id == DialogCancel) dialog.close(id);
}

// ---- Size and colors

struct AskedImage {
  std::string path;
};

constexpr int SizeList = 10050;
// The ids must follow one another without a gap, as the radio calls get only the first and the
// last. The first row is the one checked at the start.
constexpr std::pair<int, PhotoColors> ColorButtons[] = {{10053, PhotoColors::TrueColor},
                                                        {10054, PhotoColors::Colors256},
                                                        {10055, PhotoColors::Colors16},
                                                        {10056, PhotoColors::GrayScale}};

bool openOptions(const Dialog& dialog) {
  dialog.checkRadio(ColorButtons[0].first, std::end(ColorButtons)[-1].first, ColorButtons[0].first);
  const Control sizes = dialog.item(SizeList);
  const int count = photoSizesIn(session().part<AskedImage>().path);
  // Each row carries its resolution as data, which handleOptions reads back. Resolutions start at
  // 1 and rows at 0, so the usual size 3, 768 by 512, is row 2.
  for (int resolution = 1; resolution <= count; ++resolution) {
    const Size size = photoSize(resolution);
    sizes.add(formatText(StringId::PixelSize, {size.width, size.height}), resolution);
  }
  sizes.select(UsualPhotoSize - 1);
  return true;
}

void handleOptions(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked || (id != DialogOk && id != DialogCancel)) return;
  // Only OK writes the options; after Cancel those of the last time still stand.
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
  // openOptions reads the path from the session to count the sizes, so it has to be there before
  // the dialog runs.
  session().part<AskedImage>().path = image;
  return RunModalDialog({}, DialogId::PhotoCdOptions) == DialogOk;
}

// ---- From the disc to a picture

static const GraphicType* photoCdType() {
  // The type is known by its route, not by its name. Null means that the settings list none, and
  // chooseFromPhotoCd then stops with a message.
  const std::vector<GraphicType>& types = graphicTypes(TypeList::Import);
  const auto found = std::ranges::find(types, 'P', &GraphicType::route);
  return found == types.end() ? nullptr : &*found;
}

static std::string GetPhotoCdOverviewPath() {
  const std::string disc = discFolder();
  if (disc.empty()) return {};
  const std::string found = findInAnyCase(disc, "PHOTO_CD/OVERVIEW.PCD");
  // Even when the file is not found its usual path is returned, so that EnsureFileOnCd has
  // something to ask for. Empty means that there is no disc folder.
  return found.empty() ? joinPath(disc, "PHOTO_CD/OVERVIEW.PCD") : found;
}

static std::vector<std::string> imagesBeside(const std::string& overview) {
  std::vector<std::string> images;
  // A missing IMAGES folder gives an empty list, which ChoosePhotoCdImage reports as an error.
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

// Ends in one of three ways: an image; no image and no error when the user gives up; or no image
// with the error to show. Callers must look at the error before they take an empty image for a
// refusal.
static PhotoCdChoice ChoosePhotoCdImage(std::string overview) {
  if (EnsureFileOnCd(overview, StringId::WrongPhotoDisc) == DiscAnswer::GivenUp) return {};
  Gallery& now = gallery() = {};
  now.images = imagesBeside(overview);
  if (now.images.empty() || !canRun(OutsideTask::PhotoCdToPng)) return {{}, StringId::CDROMDriveNotReadyDoes};
  const bool chosen = RunModalDialog({}, DialogId::PhotoCdGallery) == DialogOk;
  // Copied before the gallery is emptied, which drops both the list and the cells that know the
  // selection.
  const std::string image = now.images[std::size_t(now.cells->selected())];
  now = {};
  return {chosen ? image : std::string()};
}

// An empty image passes through without the options dialog and gives an empty choice, as does
// Cancel there.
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
  // On an error the user may turn to the ordinary file dialog instead. What is picked there goes
  // through withPhotoCdChoices, so a Photo CD image still gets its size and colors.
  const bool plain = ShowMessageId(choice.error, BoxYesNo | BoxQuestion) == BoxAnswer::Yes;
  return plain ? withPhotoCdChoices(choosePictureFile()) : ChosenPicture();
}

// Files of other routes pass unchanged. A disc's overview is told from a single image by its file
// name alone.
ChosenPicture withPhotoCdChoices(const ChosenPicture& chosen) {
  if (chosen.path.empty() || !chosen.type || chosen.type->route != 'P') return chosen;
  if (!sameText(GetPathFileName(chosen.path), LoadStringRes(StringId::OVERVIEWPCD))) return withOptions(chosen.path);
  const PhotoCdChoice choice = ChoosePhotoCdImage(chosen.path);
  // After this message the image is empty, so withOptions asks nothing more and returns an empty
  // choice.
  if (choice.error != StringId()) ShowMessageId(StringId::ErrorOpeningFile, BoxOk | BoxWarning);
  return withOptions(choice.image);
}

void registerPhotoCd() {
  registerDialogs({DialogId::PhotoCdGallery}, {.opening = openGallery, .command = handleGallery});
  registerDialogs({DialogId::PhotoCdOptions}, {.opening = openOptions, .command = handleOptions});
}

}  // namespace fv
