#include "frame/commands/command_families.h"
#include "frame/commands/command_table.h"
#include "shared/command_ids.h"
#include "shared/system_services.h"

namespace fv {

void addInsertCommands() {
  using enum CommandId;
  static constexpr int MarqueeWizard = 2870, GifWizard = 2872;
  addCommands({
      {ScannerSource, SelectScannerSource, {.endsEdit = true}},
      {Scan, [] { AcquireScannedImage(); }, {.endsEdit = true}},
      {AnimatedMarquee, opensSheet(MarqueeWizard)},
      {AnimatedGif, opensSheet(GifWizard)},
  });
}

}  // namespace fv
