#include "model/hooks.h"
#include "model/object_kinds.h"
#include "model/standard_objects.h"
#include "shared/progress_meter.h"
#include "shared/string_ids.h"

namespace fv {

void ImportTextStyles(const std::string& file) {
  Publication* publication = openPublication();
  if (!publication) return;
  const ProgressScope progress(StringId::ImportingStyles);
  ObjectChain read;
  if (!modelHooks().importStylesheet(file, read)) return FreeObjectList(read);
  while (PageObject* last = read.last()) {  // so that they keep their order
    OwnedObject style = read.take(*last);
    if (style->marked && !FindMarkedObject(style->name)) {
      addStyleInFront(publication->standardObjects, std::move(style));
    } else {
      FreeObjectRecord(std::move(style));
    }
  }
}

}  // namespace fv
