#include "dialogs/objects/frame_defaults.h"

#include "dialogs/objects/layout_fields.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "model/publication.h"
#include "platform/desktop/dialogs/property_sheet.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

// Setup asks for them in the form of Frame Setup.
void becomeFrameDefaults(const Dialog& dialog) {
  enum Item : int { Dimensions = 1210, WidthLabel = 1211, WidthUnit = 106, HeightLabel = 1212, HeightUnit = 107 };
  static constexpr int OwnBlinds = 300;
  dialog.setCaption(LoadStringRes(StringId::FrameDefaults));
  for (const int item : {int(Dimensions), int(WidthLabel), int(WidthField), int(WidthUnit), int(HeightLabel),
                         int(HeightField), int(HeightUnit), OwnBlinds}) {
    dialog.item(item).show(false);
  }
  dialog.fit();
}

bool open(const Dialog& page) {
  if (!page.sheet()) becomeFrameDefaults(page);
  const FrameDefaults& now = frameDefaults();
  showLayoutValues(page, {.margins = {now.margins.left, now.margins.right, now.margins.top, now.margins.bottom},
                          .columns = now.columns,
                          .gap = now.gap});
  return true;
}

bool fitOnPage(const Dialog& page, const LayoutValues& values) {
  const PageTable& pages = openPublication()->pages;
  PageMargins margins = values.margins;
  margins.right += (values.columns - 1) * values.gap;
  switch (CheckPageSize(margins, pages.pageWidth, pages.pageHeight)) {
    case PageSizeFault::SideMargins:
      return refuseField(page, values.margins.right > values.margins.left ? RightField : LeftField,
                         StringId::InvalidHorizontalParameter);
    case PageSizeFault::HeightMargins:
      return refuseField(page, values.margins.bottom > values.margins.top ? BottomField : TopField,
                         StringId::InvalidVerticalParameter);
    default:
      return true;
  }
}

int hear(const Dialog& page, int notification) {
  if (notification != PageLeft && notification != PageApply) return 0;
  const std::optional<LayoutValues> values = readLayoutValues(page);
  if (!values || !fitOnPage(page, *values)) return 1;
  if (notification == PageLeft) return 0;
  const PageMargins& room = values->margins;
  frameDefaults() = {
      .margins = {room.left, room.top, room.right, room.bottom}, .columns = values->columns, .gap = values->gap};
  return 0;
}

void command(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked || dialog.sheet()) return;
  if (id == DialogCancel || (id == DialogOk && hear(dialog, PageApply) == 0)) dialog.close(id);
}

}  // namespace

void registerFrameDefaults() {
  registerDialogs({DialogId::FrameDefaultsPage}, {.opening = open, .command = command, .page = hear});
}

}  // namespace fv
