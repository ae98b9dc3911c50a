#include "docfile/damage_report.h"

#include <utility>

#include "shared/message_boxes.h"
#include "shared/session.h"
#include "shared/string_ids.h"

namespace fv {

namespace {
struct Damage {
  int reports = 0;
  bool found = false;
};
Damage& damage() { return session().part<Damage>(); }
}  // namespace

DamageReport::DamageReport() { ++damage().reports; }

DamageReport::~DamageReport() {
  if (--damage().reports > 0 || !std::exchange(damage().found, false)) return;
  ShowMessageId(StringId::ErrorReadingFile, BoxWarning);
}

void DamageReport::note() { damage().found = true; }
void DamageReport::drop() { damage().found = false; }
bool DamageReport::isNoted() { return damage().found; }

}  // namespace fv
