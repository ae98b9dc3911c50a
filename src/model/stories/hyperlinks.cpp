#include "model/stories/hyperlinks.h"

#include <algorithm>

#include "model/edit_state.h"
#include "model/publication.h"
#include "model/stories/story_hyperlinks.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"

namespace fv {

static constexpr int HighestId = 0xFFFE;

static int freeId(const HyperlinkTable& table) {
  if (table.empty()) return 1;
  if (table.rbegin()->first < HighestId) return table.rbegin()->first + 1;
  int id = 1;
  for (const auto& [used, record] : table) {
    if (used != id) break;
    ++id;
  }
  return id <= HighestId ? id : -1;
}

int AddHyperlink(HyperlinkTable& table, const HyperlinkRecord& record) {
  const int id = freeId(table);
  if (id < 0) return -1;
  HyperlinkRecord copy = record;
  copy.id = std::uint16_t(id);
  table.emplace(copy.id, std::move(copy));
  return id;
}

HyperlinkRecord* FindHyperlink(HyperlinkTable& table, int id) {
  if (id < 1 || id > HighestId) return nullptr;
  const auto found = table.find(std::uint16_t(id));
  return found == table.end() ? nullptr : &found->second;
}

bool isLink(const HyperlinkRecord* record) { return record && record->linkKind != HyperlinkKind::None; }

bool DeleteHyperlink(HyperlinkTable& table, int id) {
  if (id == 0) return false;
  if (!FindHyperlink(table, id)) {
    ReportInternalError(ErrorCode::DeleteHyperlink4702);
    return false;
  }
  return table.erase(std::uint16_t(id)) > 0;
}

int DuplicateHyperlink(HyperlinkTable& table, int id) {
  const HyperlinkRecord* record = FindHyperlink(table, id);
  return record ? std::max(0, AddHyperlink(table, *record)) : 0;
}

bool ReleaseHyperlink(HyperlinkTable& table, int id, HyperlinkUse use, PageObject* object) {
  HyperlinkRecord* record = FindHyperlink(table, id);
  if (!record) return false;
  if (use == HyperlinkUse::Link) record->linkKind = HyperlinkKind::None;
  if (use == HyperlinkUse::Text) record->webFlags &= ~HyperlinkRecord::UsedByText;
  if (use == HyperlinkUse::PictureProperties) {
    record->webFlags &= ~HyperlinkRecord::PictureFlags;
    record->alternativeText.clear();
  }
  const bool used = record->linkKind != HyperlinkKind::None ||
                    (record->webFlags & (HyperlinkRecord::PictureFlags | HyperlinkRecord::UsedByText));
  if (used) return false;
  DeleteHyperlink(table, id);
  if (object && object->hyperlinkId == id) object->hyperlinkId = 0;
  return true;
}

bool LinkSelectedObject(int id) {
  const EditState& edit = editState();
  PageObject* selected = edit.selected.get() ? edit.selected.get() : edit.copy.get();
  if (!selected || selected->hyperlinkId != 0 || id < 1 || id > HighestId) return false;
  selected->hyperlinkId = std::uint16_t(id);
  if (edit.copy.get()) edit.copy->hyperlinkId = std::uint16_t(id);
  return true;
}

void MarkUsedHyperlinks(Publication& publication, std::span<const ObjectChain* const> held) {
  HyperlinkTable& links = publication.hyperlinks;
  if (links.empty()) return;
  enum { NotUsed = 0, Used = 1, UsedByPortfolio = 2 };
  const std::vector<Page>& slots = publication.pages.slots;
  const bool allLoaded = std::ranges::all_of(slots, [](const Page& page) { return !page.number || page.list; });
  for (auto& [id, record] : links) record.useMark = allLoaded ? NotUsed : Used;

  const auto mark = [&links](const ObjectChain& objects) {
    for (const PageObject& object : objects) {
      const std::uint16_t use = object.objectFlags & ObjectFlags::Portfolio ? UsedByPortfolio : Used;
      std::vector<std::uint16_t> ids = GetStoryHyperlinkIds(&object);
      ids.push_back(object.hyperlinkId);
      for (std::uint16_t id : ids) {
        HyperlinkRecord* record = FindHyperlink(links, id);
        if (record && record->useMark != Used) record->useMark = use;
      }
    }
  };
  for (const Page& page : slots) {
    if (page.list) mark(page.list->objects);
  }
  mark(publication.overflowTexts);
  for (const ObjectChain* objects : held) mark(*objects);
}

}  // namespace fv
