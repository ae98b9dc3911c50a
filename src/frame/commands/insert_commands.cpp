#include "frame/commands/command_families.h"
#include "frame/commands/command_table.h"
#include "shared/command_ids.h"
#include "shared/system_services.h"

namespace fv {

void addInsertCommands() {
  using enum CommandId;
  addCommands({
      {ScannerSource, SelectScannerSource, {.endsEdit = true}},
      {Scan, [] { AcquireScannedImage(); }, {.endsEdit = true}},
  });
}

}  // namespace fv
