#include "frame/window/system_settings.h"

#include "drawing/view/view_area.h"
#include "frame/window/main_window.h"
#include "platform/desktop/locale_formats.h"
#include "shared/bar_host.h"
#include "shared/program_state.h"

namespace fv {

void readDecimalSeparator() { programState().decimalSeparator = decimalSeparator(); }

void HandleSettingChange(SettingsSection section) {
  readDecimalSeparator();
  if (section == SettingsSection::Locale) return barHost().updateStates(AllBarItems);
  barHost().resetAll();
  RelayoutFrame(FrameLayout::BarSizes);
  RefreshPageView(ViewRefresh::WithRulers);
}

}  // namespace fv
