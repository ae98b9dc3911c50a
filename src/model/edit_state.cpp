#include "model/edit_state.h"

#include "model/publication.h"
#include "model/shown_page.h"
#include "model/tool_state.h"
#include "model/view_words.h"

namespace fv {

ShownPage::ShownPage() = default;
ShownPage::~ShownPage() = default;

ShownPage& shownPage() { return session().part<ShownPage>(); }
Publication* openPublication() { return shownPage().publication.get(); }
ObjectList* shownList() { return shownPage().list; }
ViewWords& viewWords() { return session().part<ViewWords>(); }
ToolState& toolState() { return session().part<ToolState>(); }
EditState& editState() { return session().part<EditState>(); }

ObjectKindCode ObjectRef::kind() const {
  if (object_) return object_->kind;
  return pseudo_ == PseudoObject::MultipleSelection ? ObjectKindCode::Group
         : pseudo_ == PseudoObject::Page            ? ObjectKindCode::Frame
                                                    : ObjectKindCode::None;
}

void EditState::forget(const PageObject* object) {
  if (!object) return;
  if (selected.get() == object) selected = {};
  if (copy.get() == object) copy = {};
  if (member == object) member = nullptr;
}

static bool isDeleted(const ObjectRef& object) { return object.get() && object->state == ObjectState::Deleted; }

bool GetSelectionKind() {
  const EditState& edit = editState();
  if (!edit.selected) return false;
  return !isDeleted(edit.selected) || (edit.copy && edit.copy.kind() != ObjectKindCode::Group);
}

ObjectRef GetCurrentObject() {
  const EditState& edit = editState();
  if (!GetSelectionKind()) return {};
  return edit.copy ? edit.copy : edit.selected;
}

ObjectRef GetActiveObject() { return editState().member ? ObjectRef(editState().member) : GetCurrentObject(); }

}  // namespace fv
