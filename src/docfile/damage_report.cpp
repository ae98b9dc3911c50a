#include "docfile/damage_report.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "shared/message_boxes.h"
#include "shared/session.h"
#include "shared/string_ids.h"

namespace fv {

namespace {
struct Found {
  int reports = 0;
  std::optional<Damage> worst;
};
Found& found() { return session().part<Found>(); }
}  // namespace

DamageReport::DamageReport() { ++found().reports; }

DamageReport::~DamageReport() {
  if (--found().reports > 0 || !std::exchange(found().worst, std::nullopt)) return;
  ShowMessageId(StringId::ErrorReadingFile, BoxWarning);
}

void DamageReport::note(Damage damage) { found().worst = std::max(found().worst, std::optional(damage)); }
void DamageReport::drop() { found().worst.reset(); }
bool DamageReport::isLost() { return found().worst == Damage::Lost; }

}  // namespace fv
