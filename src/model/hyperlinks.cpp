#include "model/hyperlinks.h"

#include <algorithm>

#include "model/publication.h"
#include "model/story_hyperlinks.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"

namespace fv {

static constexpr int HighestId = 0xFFFE;

static HyperlinkTable* table() { return openPublication() ? &openPublication()->hyperlinks : nullptr; }

static int freeId(const HyperlinkTable& links) {
  if (links.empty()) return 1;
  if (links.rbegin()->first < HighestId) return links.rbegin()->first + 1;
  int id = 1;
  for (const auto& [used, record] : links) {
    if (used != id) break;
    ++id;
  }
  return id <= HighestId ? id : -1;
}

int AddHyperlink(const HyperlinkRecord& record) {
  HyperlinkTable* links = table();
  const int id = links ? freeId(*links) : -1;
  if (id < 0) return -1;
  HyperlinkRecord copy = record;
  copy.id = std::uint16_t(id);
  links->emplace(copy.id, std::move(copy));
  return id;
}

HyperlinkRecord* FindHyperlink(int id) {
  HyperlinkTable* links = table();
  if (!links || id < 1 || id > HighestId) return nullptr;
  const auto found = links->find(std::uint16_t(id));
  return found == links->end() ? nullptr : &found->second;
}

bool DeleteHyperlink(int id) {
  if (id == 0) return false;
  if (!FindHyperlink(id)) {
    ReportInternalError(ErrorCode::DeleteHyperlink4702);
    return false;
  }
  return table()->erase(std::uint16_t(id)) > 0;
}

int DuplicateHyperlink(int id) {
  const HyperlinkRecord* record = FindHyperlink(id);
  return record ? std::max(0, AddHyperlink(*record)) : 0;
}

bool ReleaseHyperlink(int id, HyperlinkUse use, PageObject* object) {
  HyperlinkRecord* record = FindHyperlink(id);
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
  DeleteHyperlink(id);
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

void ClearObjectLink(PageObject* object) {
  if (!object || object->hyperlinkId == 0) return ReportInternalError(ErrorCode::ClearObjectLink4706);
  object->hyperlinkId = 0;
}

void MarkUsedHyperlinks(std::span<const ObjectChain* const> held) {
  Publication* publication = openPublication();
  if (!publication || publication->hyperlinks.empty()) return;
  enum { NotUsed = 0, Used = 1, UsedByPortfolio = 2 };
  const std::vector<Page>& slots = publication->pages.slots;
  const bool allLoaded = std::ranges::all_of(slots, [](const Page& page) { return !page.number || page.list; });
  for (auto& [id, record] : publication->hyperlinks) record.useMark = allLoaded ? NotUsed : Used;

  const auto mark = [](const ObjectChain& objects) {
    for (const PageObject& object : objects) {
      const std::uint16_t use = object.objectFlags & ObjectFlags::Portfolio ? UsedByPortfolio : Used;
      std::vector<std::uint16_t> ids = GetStoryHyperlinkIds(&object);
      ids.push_back(object.hyperlinkId);
      for (std::uint16_t id : ids) {
        HyperlinkRecord* record = FindHyperlink(id);
        if (record && record->useMark != Used) record->useMark = use;
      }
    }
  };
  for (const Page& page : slots) {
    if (page.list) mark(page.list->objects);
  }
  mark(publication->overflowTexts);
  for (const ObjectChain* objects : held) mark(*objects);
}

}  // namespace fv
