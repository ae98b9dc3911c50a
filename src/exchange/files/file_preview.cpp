#include "exchange/files/file_preview.h"

#include <algorithm>
#include <cstdint>

#include "platform/desktop/look/theme.h"
#include "shared/busy_cursor.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv {

static constexpr int PreviewArea = 1093, DelayTimer = 42, Delay = 500;  // milliseconds

Rect FitRectToAspect(const Rect& box, int width, int height) {
  if (width <= 0 || height <= 0) return {};
  const std::int64_t boxWidth = box.width(), boxHeight = box.height();
  const bool wide = std::int64_t(width) * boxHeight > std::int64_t(height) * boxWidth;
  const int shownWidth = wide ? int(boxWidth) : int(boxHeight * width / height);
  const int shownHeight = wide ? int(boxWidth * height / width) : int(boxHeight);
  const int left = box.left + (box.width() - shownWidth) / 2, top = box.top + (box.height() - shownHeight) / 2;
  return {left, top, left + shownWidth, top + shownHeight};
}

bool PreviewListener::opening(Dialog dialog) {
  dialog_ = dialog;
  return true;
}

void PreviewListener::selectionChanged(FileChooser& chooser) {
  wanted_ = chooser.selected();
  dialog_.startTimer(DelayTimer, Delay);
}

void PreviewListener::timer(Dialog dialog, int number) {
  if (number != DelayTimer || SafeGetKeyState(MouseButton::Left)) return;
  dialog.stopTimer(DelayTimer);
  if (tried_ && wanted_ == shown_) return;
  const BusyScope busy;
  shown_ = wanted_;
  picture_ = shown_.empty() ? std::nullopt : make_(shown_);
  tried_ = true;
  dialog.item(PreviewArea).repaint();
}

void PreviewListener::paint(Dialog dialog, int id, Surface& surface) {
  if (id != PreviewArea) return;
  const Rect place = dialog.item(PreviewArea).rect(), area{0, 0, place.width(), place.height()};
  static constexpr int Gap = 8;
  const Rect inside{Gap, Gap, area.right - Gap, area.bottom - Gap};
  if (picture_) {
    const Rect fitting = FitRectToAspect(inside, picture_->width(), picture_->height());
    surface.image(fitting, *picture_, {0, 0, picture_->width(), picture_->height()});
  } else if (tried_) {
    surface.label(area, LoadStringRes(StringId::NoPreview), theme()[Role::TextSoft], {.align = LabelAlign::Center});
  }
}

}  // namespace fv
