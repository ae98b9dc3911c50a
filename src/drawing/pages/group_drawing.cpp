#include "drawing/pages/group_drawing.h"

#include "drawing/pages/page_objects.h"
#include "model/objects/groups.h"
#include "model/objects/object_queries.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"

namespace fv {

void DrawGroupMembers(const DrawContext& context, PageObject& group) {
  if (!group.isGroup()) return ReportInternalError(ErrorCode::DrawGroupMembers7312);
  // In the order of the page, in which members of groups within stand among the others.
  for (PageObject* member : CollectGroupMembers(&group, true)) {
    if (member->isGroup()) continue;
    PageObject* box = GetAttributeObject(member);
    if (box != member && box->groupId != member->groupId) DrawPageObject(context, *box);
    DrawPageObject(context, *member);
  }
}

}  // namespace fv
