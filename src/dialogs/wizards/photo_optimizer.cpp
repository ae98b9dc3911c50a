#include "dialogs/wizards/photo_optimizer.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "dialogs/wizards/tone_sheet.h"
#include "dialogs/wizards/tone_variants.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/picture_cells.h"
#include "frame/dialog_kit/wizard_runner.h"
#include "model/doors.h"
#include "model/picture_entries.h"
#include "platform/desktop/dialogs/property_sheet.h"
#include "platform/desktop/look/theme.h"
#include "platform/graphics/pixels/image_operations.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/number_of.h"
#include "shared/paths.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/edit_step.h"
#include "textedit/objects/object_editing.h"

namespace fv {

namespace {

enum Item : int {
  EnterValue = 1000,
  FindValue = 1001,
  Value = 2000,
  Print = 3000,
  Preview = 4000,
  FirstCell = 4001,
  CellScrollBar = 4010,
  PreviewLabel = 4100,
};

struct Optimizer {
  std::optional<PhotoPart> photo;
  RectF region{0, 0, 1, 1};  // of the photograph
  ToneName tone;
};
Optimizer& optimizer() { return wizardState<Optimizer>(); }

// ---- The value, for who knows it

bool openStart(const Dialog&) {
  PageObject& picture = *selectedRecord();
  const PictureGeometry& now = picture.as<PictureData>()->geometry;
  optimizer().photo.emplace(picture);
  optimizer().tone = nameOfTone({now.brightness, now.contrast}).value_or(ToneName());
  return true;
}

bool openValue(const Dialog& page) {
  page.item(Value).setText(textOf(optimizer().tone));
  page.checkRadio(EnterValue, FindValue, FindValue);
  return true;
}

void pressOnValue(const Dialog& page, int id, int notification) {
  if (notification != Clicked || (id != EnterValue && id != FindValue)) return;
  page.item(Value).enable(id == EnterValue);
  if (id == EnterValue) DlgSelectEditText(page, Value);
}

int takeValue(const Dialog& page, int notification) {
  if (notification != PageNext || page.item(FindValue).checked() == 1) return 0;
  const std::optional<ToneName> typed = toneNamed(page.item(Value).text());
  if (!typed) {
    refuseField(page, Value, StringId::InvalidInput);
    return StayOnPage;
  }
  optimizer().tone = *typed;
  return numberOf(DialogId::PhotoOptimizerWizard6);
}

// ---- The region to be tested

struct RegionPage {
  Canvas canvas;
  Image photo;
  PointF from;  // where the button went down, in parts of the photograph
};
RegionPage& regionPage(const Dialog& page) { return dialogState<RegionPage>(page); }

RectF photoIn(const RegionPage& now) {
  const double fineness = now.canvas.surface().facts().fineness;
  const double width = now.photo.width() / fineness, height = now.photo.height() / fineness;
  const Size area = now.canvas.size();
  const double left = int(area.width - width) / 2, top = int(area.height - height) / 2;
  return {left, top, left + width, top + height};
}

void paintRegion(const Dialog& page) {
  static constexpr int Inset = 5;
  RegionPage& now = regionPage(page);
  Surface& surface = now.canvas.surface();
  const Rect area = now.canvas.area();
  surface.fillRect(area, Brush::solid(theme()[Role::Field]));
  if (now.photo.isNull()) {
    const double fineness = surface.facts().fineness;
    now.photo = optimizer().photo->image(
        {int((area.width() - 2 * Inset) * fineness), int((area.height() - 2 * Inset) * fineness)});
  }
  if (now.photo.isNull()) {
    surface.label(area, LoadStringRes(StringId::NoPreview), theme()[Role::TextSoft], {.align = LabelAlign::Center});
    return;
  }
  const RectF photo = photoIn(now), &region = optimizer().region;
  surface.image(photo, now.photo, {0, 0, now.photo.width(), now.photo.height()});
  if (region == RectF(0, 0, 1, 1)) return;
  const RectF frame(photo.left + region.left * photo.width(), photo.top + region.top * photo.height(),
                    photo.left + region.right * photo.width(), photo.top + region.bottom * photo.height());
  surface.rectangle({frame.left - 1, frame.top - 1, frame.right + 1, frame.bottom + 1}, {.color = White, .width = 4},
                    Brush::none());
  surface.rectangle(frame, {.color = theme()[Role::Accent], .width = 2}, Brush::none());
}

// A click without a drag leaves the region as it was.
void dragRegion(const Dialog& page, const MouseEvent& event) {
  static constexpr double Least = 4;  // pixels
  RegionPage& now = regionPage(page);
  if (now.photo.isNull()) return;
  const RectF photo = photoIn(now);
  const PointF at{std::clamp((event.position.x - photo.left) / photo.width(), 0., 1.),
                  std::clamp((event.position.y - photo.top) / photo.height(), 0., 1.)};
  if (event.action == MouseAction::Press) now.from = at;
  if (event.action != MouseAction::Move || !event.isDown(MouseButton::Left)) return;
  const auto [left, right] = std::minmax(now.from.x, at.x);
  const auto [top, bottom] = std::minmax(now.from.y, at.y);
  if ((right - left) * photo.width() < Least || (bottom - top) * photo.height() < Least) return;
  optimizer().region = {left, top, right, bottom};
  now.canvas.invalidate();
}

bool openRegion(const Dialog& page) {
  RegionPage& now = regionPage(page);
  now.canvas = createCanvasIn(page, Preview,
                              {.paint = [page](const PaintRequest&) { paintRegion(page); },
                               .mouse = [page](const MouseEvent& event) { dragRegion(page, event); },
                               .resized = [page](const ResizeEvent&) { regionPage(page).photo = {}; }});
  now.canvas.setName(page.item(PreviewLabel).text());
  return true;
}

// ---- The variants

struct VariantPage {
  std::optional<PictureCells> cells;
  Image plain;  // without a tone
  Size size;    // that it was made for
};
VariantPage& variantPage(const Dialog& page) { return dialogState<VariantPage>(page); }

constexpr int SharpenTimer = 1;

bool isCoarse(const Dialog& page) { return page.id() == numberOf(DialogId::PhotoOptimizerWizard4); }
ToneName nameOf(const Dialog& page, int variant) {
  return isCoarse(page) ? ToneName{variant, 0} : ToneName{optimizer().tone.coarse, variant};
}
PhotoPart testPart() { return optimizer().photo->part(optimizer().region); }

Image variantImage(const Dialog& page, int variant, Size size) {
  VariantPage& now = variantPage(page);
  if (now.plain.isNull()) now.plain = testPart().quickImage(now.size = size);
  const Tone tone = toneOf(nameOf(page, variant));
  return now.plain.isNull() ? Image() : withBrightness(now.plain, tone.brightness, tone.contrast);
}

bool openVariants(const Dialog& page) {
  const PictureCells::Place place{.firstArea = FirstCell, .cells = 6, .columns = 3, .scrollBar = CellScrollBar};
  variantPage(page).cells.emplace(page, place, [page](int) { page.sheet().press(SheetNext); });
  return false;
}

void showVariants(const Dialog& page) {
  static constexpr int AfterTheFirst = 100;  // milliseconds
  VariantPage& now = variantPage(page);
  now.plain = {};
  now.cells->show({.count = ToneName::Steps,
                   .make = [page](int variant, Size size) { return variantImage(page, variant, size); },
                   .name = [page](int variant) { return textOf(nameOf(page, variant)); },
                   .showsNames = true},
                  isCoarse(page) ? optimizer().tone.coarse : optimizer().tone.fine);
  if (!(optimizer().region == RectF(0, 0, 1, 1))) page.startTimer(SharpenTimer, AfterTheFirst);
}

// A small region of a large photograph needs more of its pixels than were read to show the whole.
void sharpen(const Dialog& page, int) {
  page.stopTimer(SharpenTimer);
  VariantPage& now = variantPage(page);
  if (now.plain.isNull()) return;
  const BusyScope busy;
  now.plain = testPart().image(now.size);
  now.cells->makeAgain();
}

int takeVariant(const Dialog& page, int notification) {
  if (notification == PageShown) showVariants(page);
  if (notification != PageNext) return 0;
  ToneName& tone = optimizer().tone;
  const int selected = variantPage(page).cells->selected();
  if (!isCoarse(page)) {
    tone.fine = selected;
  } else if (selected != tone.coarse) {
    tone = {selected, 0};
  }
  return 0;
}

void printVariants(const Dialog& page, int id, int notification) {
  if (id != Print || notification != Clicked) return;
  const PictureEntry* entry = pictureEntryOf(selectedRecord());
  const std::string file = entry ? GetPathFileName(entry->path) : std::string();
  const std::string title = std::string(LoadStringRes(StringId::ApplicationName)) +
                            std::string(LoadStringRes(StringId::PhotoOptimization)) +
                            (file.empty() ? std::string(LoadStringRes(StringId::ClipboardImage)) : file);
  printTones(testPart(), title, isCoarse(page) ? std::nullopt : std::optional(optimizer().tone.coarse));
}

// ---- The end

int finish(const Dialog&, int notification) {
  if (notification != PageFinish) return 0;
  const Tone tone = toneOf(optimizer().tone);
  EditStep step(StringId::UndoPictureEdit);
  PageObject& picture = *selectedRecord();
  step.touch(picture);
  picture.as<PictureData>()->geometry.brightness = std::int16_t(tone.brightness);
  picture.as<PictureData>()->geometry.contrast = std::int16_t(tone.contrast);
  return 0;
}

}  // namespace

void registerPhotoOptimizer() {
  using enum DialogId;
  registerDialogs({PhotoOptimizerWizard1}, {.opening = openStart});
  registerDialogs({PhotoOptimizerWizard2}, {.opening = openValue, .command = pressOnValue, .page = takeValue});
  registerDialogs({PhotoOptimizerWizard3}, {.opening = openRegion});
  registerDialogs({PhotoOptimizerWizard4, PhotoOptimizerWizard5},
                  {.opening = openVariants,
                   .command = printVariants,
                   .page = takeVariant,
                   .scroll = [](Dialog page, int, ScrollStep, int row) { variantPage(page).cells->scrollTo(row); },
                   .timer = sharpen});
  registerDialogs({PhotoOptimizerWizard6}, {.page = finish});
}

}  // namespace fv
