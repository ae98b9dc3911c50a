#include "model/edit_state.h"

#include <algorithm>
#include <array>

#include "model/publication.h"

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
  if (outline == object) outline = nullptr;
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

template <std::size_t Count>
static bool isOneOf(const std::array<int, Count>& operations) {
  return std::ranges::find(operations, toolState().currentCommandId) != operations.end();
}

bool IsRotateOperation() { return isOneOf(std::array{6209, 6213, 6238, 6241, 6260, 6322}); }
bool IsCropToolActive() { return isOneOf(std::array{6207, 6212, 6236, 6239, 6272}); }
bool IsScrollToolActive() { return isOneOf(std::array{6208, 6210, 6237, 6240, 6273}); }

}  // namespace fv
