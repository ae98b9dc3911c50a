#include "textedit/drags/interaction_mode.h"

#include "model/edit_state.h"
#include "model/objects/groups.h"
#include "model/objects/object_queries.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/program_hub.h"
#include "textedit/edit_hooks.h"

namespace fv {

static constexpr int SelectionHint = 12;

static bool isEditable(ObjectKindCode kind) {
  return kind != ObjectKindCode::None && kind != ObjectKindCode::Outline && kind != ObjectKindCode::Frame;
}

void InstallObjectMode(PageObject* object) {
  if (!object || !isEditable(object->kind)) return ReportInternalError(ErrorCode::InstallObjectMode6160);
  if (isMultipleSelection(object)) ShowHintDialog(SelectionHint);
}

void showSelectedText() {
  PageObject* selected = GetCurrentObject().get();
  if (selected && selected->isText()) editPartners().showText(selected);
}

}  // namespace fv
