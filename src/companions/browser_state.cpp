#include "companions/browser_state.h"

#include "model/view_words.h"
#include "shared/message_boxes.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::companions {

constexpr std::string_view Preferences = "Browser\\2.0\\Preferences";

BrowserState& browserState() { return session().part<BrowserState>(); }

std::string preference(std::string_view key) { return ReadSetting(Preferences, key); }

void setPreference(std::string_view key, std::string_view text) { WriteSetting(Preferences, key, text); }

BoxAnswer showBox(std::string_view text, unsigned type) {
  return ShowMessageBox(text, type, LoadStringRes(StringId::ClipProgram), browserState().window);
}

BoxAnswer showBox(StringId text, unsigned type) { return showBox(LoadStringRes(text), type); }

}  // namespace fv::companions
