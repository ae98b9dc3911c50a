#include "textedit/guides/guide_layouts.h"

#include "drawing/view/spread_layout.h"
#include "model/doors.h"
#include "model/frames/frame_page_in_force.h"
#include "model/pages/master_sides.h"
#include "model/publication.h"

namespace fv {

static bool isInForce(const GuideOwner& owner) {
  const FramePageId inForce = shownPage().layoutFrame;
  return owner.list == shownList() && (owner.isFrame() ? owner.frame == inForce : !isFrame(inForce));
}

GuideOwner frameOwner(FramePageId frame) {
  const FramePage* page = framePage(frame);
  if (!page) return {};
  return {loadedList(PageNumberFromIndex(openPublication()->pages, page->pageSlot)), frame};
}

std::vector<GuideOwner> framesOn(ObjectList* list) {
  static constexpr std::uint32_t Elsewhere = FramePageFlags::Portfolio | FramePageFlags::BoxHeld;
  std::vector<GuideOwner> frames;
  FrameTable* table = frameTable();
  if (!table || !list) return frames;
  const PageSlot slot = slotOfList(list);
  table->forEachUsed([&](FrameIndex, const FramePage& page) {
    if (page.pageSlot != slot || !(page.flags & FramePageFlags::InUse) || (page.flags & Elsewhere)) return;
    if (IsObjectInMasterView(list->objects.find(page.boxId))) frames.push_back({list, page.id});
  });
  return frames;
}

const LayoutBlocks& layoutOf(const GuideOwner& owner) {
  if (isInForce(owner)) return owner.list->layout.blocks();
  if (owner.isFrame()) return *framePage(owner.frame)->layout;
  return owner.list == shownList() ? *framePage(PageLevelIndex)->layout : owner.list->layout.blocks();
}

void setLayout(const GuideOwner& owner, const LayoutBlocks& layout) {
  FramePage* page = owner.isFrame() ? framePage(owner.frame) : framePage(PageLevelIndex);
  if (page && (owner.isFrame() || owner.list == shownList())) page->layout = SharedValue<LayoutBlocks>(layout);
  if (isInForce(owner) || (!owner.isFrame() && owner.list != shownList())) owner.list->layout.blocks() = layout;
}

void followSides(LayoutBlocks& layout, const LayoutBlocks& before) {
  for (int i = 0; i < countColumns(layout); ++i) {
    const ColumnSides now = columnSides(layout, i), old = columnSides(before, i);
    layout.columns[i].width += (now.right - now.left) - (old.right - old.left);
  }
}

std::vector<ObjectList*> spreadLists() {
  std::vector<ObjectList*> lists;
  if (!shownList()) return lists;
  const SpreadPages spread = GetCurrentSpreadPages();
  for (PageNumber page = spread.first; page && page <= spread.last; ++page) {
    if (ObjectList* list = GetPageObjects(page)) lists.push_back(list);
  }
  return lists;
}

}  // namespace fv
