#include "frame/command_families.h"
#include "frame/command_table.h"
#include "shared/command_ids.h"
#include "shared/system_services.h"

namespace fv {

void addInsertCommands() {
  using enum CommandId;
  static constexpr int MarqueeWizard = 2870, GifWizard = 2872;
  addCommands({
      {ImportPicture},
      {ClipartGallery1, ClipartGallery10},
      {ImportArtAndBorders},
      {ImportPhotoCd},
      {ScannerSource, SelectScannerSource, {.endsEdit = true}},
      {Scan, [] { AcquireScannedImage(); }, {.endsEdit = true}},
      {AnimatedMarquee, opensSheet(MarqueeWizard)},
      {AnimatedGif, opensSheet(GifWizard)},
      {InsertTextEffects},
      {InsertTable},
      {InsertDrawing},
      {InsertPhoto},
      {Insert3dObject},
      {InsertCalendar},
      {InsertOfficeObject},
      {CommandId::InsertObject},
      {ObjectVerb1, ObjectVerb20, NotAvailable, {.needs = &MenuFacts::embeddedVerbs}},
      {ObjectLinks, NotAvailable, {.needs = &MenuFacts::linkedObjects}},
  });
}

}  // namespace fv
