// A page as it was when a step of work began, and the way back. Objects that did not change since the step before are
// kept once for both.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "model/pages/page_table.h"
#include "model/picture_entries.h"

namespace fv {

struct Publication;

// Counts as a use of its picture, but not as a saved one.
struct ObjectCopy {
  OwnedObject object;
};
using KeptObject = std::shared_ptr<ObjectCopy>;
using KeptObjects = std::vector<KeptObject>;  // in the order of their list

struct PageSnapshot {
  PageSlot slot;
  KeptObjects objects;
  KeptObjects outlines;
  std::vector<ObjectId> order;  // of all objects, also of designs of the Portfolio, which are not kept
  ListDefaults defaults;
  std::uint16_t listFlags = 0;
  LayoutRecord layout;
  std::vector<PostItEntry> notes;
  std::map<int, std::vector<std::uint8_t>> colorMaps;  // by picture entry
};

// Of the page that a slot holds. What is equal in the older one is shared with it.
enum class SnapshotOf { AllObjects, OwnOfPage };  // own: without those that belong to no page
PageSnapshot SnapshotPage(const Publication& publication, PageSlot slot, const PageSnapshot* older = nullptr,
                          SnapshotOf which = SnapshotOf::AllObjects);

enum class RestoreMode {
  Quiet = 1,  // nothing is painted
  Painted = 2,
};
// Whether the page is still the same to its user: what is selected, and what waits to be placed, does not count.
bool isPageAsKept(const Publication& publication, const PageSnapshot& snapshot);
// Of the page shown. Whether it has another size now.
bool RestorePageSnapshot(Publication& publication, const PageSnapshot& snapshot, RestoreMode mode);
// Where a line stands beside objects is not in its words, so lines that are known may belong to the other state. Once
// all pages are restored: the objects may stand on another one.
void placeLinesAgain(Publication& publication, PageSlot page, RestoreMode mode);

// The same for a list that is no page's.
KeptObjects keepObjects(const ObjectChain& objects, const KeptObjects* older = nullptr);
void restoreObjects(ObjectChain& objects, const KeptObjects& kept);
bool isAsKept(const ObjectChain& objects, const KeptObjects& kept);

// About how many bytes they take. Those that another step has too don't count.
std::size_t ownSize(const KeptObjects& objects);
// Their uses end.
void freeKept(KeptObjects& objects);
void FreePageSnapshot(PageSnapshot& snapshot);

}  // namespace fv
