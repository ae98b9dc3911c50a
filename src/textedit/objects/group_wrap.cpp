#include "textedit/objects/group_wrap.h"

#include <algorithm>
#include <vector>

#include "model/frames/frame_pages.h"
#include "model/objects/geometry.h"
#include "model/objects/groups.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_lists.h"
#include "model/objects/object_queries.h"
#include "model/objects/outlines.h"

namespace fv {

// A caption on a picture did not give way to the group's outline, which the picture gets now.
static void keepTextsInPlace(const std::vector<PageObject*>& members) {
  for (PageObject& text : listAround(members.front())->objects) {
    const PageObject* box = frameBoxOf(&text);
    const PageObject* own = box ? box : &text;
    if (!text.isText() || std::ranges::find(members, own) == members.end()) continue;
    const bool liesOnOther = std::ranges::any_of(members, [own](const PageObject* member) {
      return member != own && !hasOutline(*member) && !areDisjoint(GetObjectBounds(member), GetObjectBounds(own));
    });
    if (liesOnOther) text.as<TextData>()->wrapWord &= 0xFF;
  }
}

void giveWrapToMembers(PageObject& group) {
  ObjectList* list = listAround(&group);
  const PageObject* outline = FindObjectReferencing(list, &group);
  if (!outline) return;
  std::vector<PageObject*> members = CollectGroupMembers(&group);
  std::erase_if(members, [](const PageObject* member) { return HasLinkedObject(member); });
  if (members.empty()) return;
  keepTextsInPlace(members);
  const OutlineShape shape = outline->as<OutlineData>()->shape;
  const Standoffs room = outline->as<OutlineData>()->standoffs;
  const WrapCommand wrap =
      WrapMode(GetObjectWrap(&group)) == WrapMode::Inside ? WrapCommand::Inside : WrapCommand::Outside;
  for (PageObject* member : members) {
    if (!FindObjectReferencing(list, member)) ChangeObjectWrap(member, wrap, shape == OutlineShape::Irregular, &room);
  }
  ChangeObjectWrap(&group, WrapCommand::Off, false);  // its outline would stay alone
}

}  // namespace fv
