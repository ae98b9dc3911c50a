#include "textedit/objects/stacking.h"

#include <algorithm>
#include <vector>

#include "drawing/view/invalidation.h"
#include "model/doors.h"
#include "model/frames/frame_pages.h"
#include "model/frames/text_objects.h"
#include "model/objects/geometry.h"
#include "model/objects/groups.h"
#include "model/objects/object_queries.h"
#include "model/pages/facing_order.h"
#include "model/pages/master_sides.h"
#include "model/publication.h"
#include "shared/string_ids.h"
#include "textedit/edit_step.h"
#include "textedit/objects/object_editing.h"
#include "textedit/objects/rewrap.h"

namespace fv {

// What moves as one: an object that is in no group with its attribute box or its texts, a group with all its members.
static PageObject* rootOf(PageObject* object) {
  if (PageObject* box = frameBoxOf(object)) object = box;
  if (HasLinkedObject(object)) {
    if (PageObject* linked = GetLinkedObject(object).get(); linked && linked->chain()) object = linked;
  }
  // A selection of several objects is no layer of its own: it moves as a group does.
  PageObject* group = outermostGroup(object);
  return group ? group : object;
}

struct Layer {
  PageObject* root = nullptr;
  std::vector<PageObject*> objects;  // from the lowest up
};

// Among what an object is moved, from the lowest up: all of its own page, and what it meets of the one beside it. Those
// of the master pages stay below them, and are moved among each other.
static std::vector<Layer> layersAround(const PageObject* moved, const std::vector<PageObject*>& objects) {
  std::vector<Layer> layers;
  const MasterView view = viewWords().masterView;
  for (PageObject* object : objects) {
    const MasterView side = GetMasterPageSide(object);
    if ((side == MasterView::Page) != (view == MasterView::Page) || IsObjectOffPage(object, OffPage::Library)) continue;
    PageObject* root = rootOf(object);
    const bool ofOther = side != view || listOf(root) != listOf(moved);
    if (ofOther && areDisjoint(root->bounds, moved->bounds)) continue;
    auto layer = std::ranges::find(layers, root, &Layer::root);
    if (layer == layers.end()) layer = layers.insert(layers.end(), {root, {}});
    layer->objects.push_back(object);
  }
  return layers;
}

// Puts the objects of a layer behind those of another one, or in front of them, in their own order.
static void moveLayer(std::vector<PageObject*>& objects, const Layer& moved, const Layer& other, bool above) {
  std::erase_if(objects, [&moved](PageObject* object) {
    return std::ranges::find(moved.objects, object) != moved.objects.end();
  });
  auto place = std::ranges::find(objects, above ? other.objects.back() : other.objects.front());
  objects.insert(above ? place + 1 : place, moved.objects.begin(), moved.objects.end());
}

static void placed(PageObject* root) {
  InvalidateObject(root);
  RewrapAroundObject(root, WrapPlaces(root));
}

static bool restack(PageObject* object, int target, bool oneStep) {
  if (!listOf(object)) return false;
  PageObject* root = rootOf(object);
  std::vector<PageObject*> objects = objectsInOrder(*listOf(object));
  const std::vector<Layer> layers = layersAround(root, objects);
  const auto found = std::ranges::find(layers, root, &Layer::root);
  if (found == layers.end()) return false;
  const int at = int(found - layers.begin()), last = int(layers.size()) - 1;
  int to = target > 0 ? last : 0;
  if (oneStep) to = std::clamp(at + target, 0, last);
  if (to == at) return false;
  EditStep::touchPage(listBeside(*listOf(object)));
  moveLayer(objects, *found, layers[to], to > at);
  putInOrder(objects);
  placed(root);
  return true;
}

bool MoveObjectInStack(PageObject* object, StackEnd end) {
  return restack(object, end == StackEnd::Front ? 1 : -1, false);
}

bool ShiftObjectInStack(PageObject* object, StackStep step) {
  return restack(object, step == StackStep::Forward ? 1 : -1, true);
}

template <class Change>
static bool restackSelected(Change change) {
  if (!selectedRecord()) return false;
  EditStep step(StringId::UndoLayering);
  return change(selectedRecord()) && step.finish();
}

bool restackSelection(StackEnd end) {
  return restackSelected([end](PageObject* object) { return MoveObjectInStack(object, end); });
}
bool restackSelection(StackStep step) {
  return restackSelected([step](PageObject* object) { return ShiftObjectInStack(object, step); });
}

}  // namespace fv
