#include "model/identifiers.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <utility>

#include "model/publication.h"
#include "model/view_words.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"

namespace fv {

ObjectId NextObjectId(Publication& publication) {
  return std::exchange(publication.nextObjectId, ObjectId(publication.nextObjectId.value + 1));
}

void AssignObjectId(Publication& publication, PageObject& object) {
  object.id = NextObjectId(publication);
  // Low four bits: the master page that it belongs to.
  object.objectFlags &= ObjectFlags::LowerBitsCleared;
  const MasterView view = viewWords().newObjectView;
  if (view != MasterView::HighFlagsOnly) object.objectFlags |= std::uint16_t(view);
}

FramePageId nextFramePageId(const FrameTable& table) {
  std::int32_t highest = 0;
  for (const FramePage& page : table.pages) highest = std::max(highest, page.id.value);
  return FramePageId(highest + 1);
}

ChainKey nextChainKey(const FrameTable& table) {
  std::int32_t highest = 0;
  for (const ChainRecord& chain : table.chains) highest = std::max(highest, chain.key.value);
  for (const FramePage& page : table.pages) highest = std::max(highest, page.chainKey.value);
  return ChainKey(highest + 1);
}

namespace {

struct Translation {
  Publication* publication = nullptr;  // none while the table is closed
  std::int32_t context = IdContext::None;
  std::unordered_map<std::int32_t, std::int32_t> framePages;
  std::unordered_map<std::int32_t, std::int32_t> chains;
  std::map<std::pair<std::int32_t, std::int32_t>, std::int32_t> objects;  // by context and old number
  std::unordered_map<std::int32_t, std::int32_t> oldObjects;
  std::int32_t pageKey = 0;
  std::int32_t ownerKey = 0;
  std::unordered_map<std::int32_t, std::int32_t> pageContexts;
  std::unordered_map<std::int32_t, std::int32_t> ownerContexts;
};

// Numbers given out but not yet in a record must not be drawn twice.
template <class Numbers>
std::int32_t beyond(const Numbers& given, std::int32_t next) {
  for (const auto& [old, number] : given) next = std::max(next, number + 1);
  return next;
}

std::int32_t valueOr(const std::unordered_map<std::int32_t, std::int32_t>& values, std::int32_t key,
                     std::int32_t otherwise) {
  const auto found = values.find(key);
  return found == values.end() ? otherwise : found->second;
}

}  // namespace

bool isRemapping() { return session().part<Translation>().publication; }

void beginRemapping(Publication& publication) {
  Translation& table = session().part<Translation>();
  if (!table.publication) table.publication = &publication;
}

std::int32_t RemapId(IdOperation operation, std::int32_t value) {
  Translation& table = session().part<Translation>();
  const bool translates = table.publication && value > 0;
  switch (operation) {
    case IdOperation::Close:
      if (!table.publication) ReportInternalError(ErrorCode::RemapId4290);
      table = Translation();
      return 0;
    case IdOperation::FramePage: {
      if (!translates) return value;
      const auto [place, fresh] = table.framePages.try_emplace(value);
      if (fresh) place->second = beyond(table.framePages, nextFramePageId(table.publication->frames).value);
      return place->second;
    }
    case IdOperation::Chain: {
      if (!translates) return value;
      const auto [place, fresh] = table.chains.try_emplace(value);
      if (fresh) place->second = beyond(table.chains, nextChainKey(table.publication->frames).value);
      return place->second;
    }
    case IdOperation::Object: {
      if (!translates) return value;
      const auto [place, fresh] = table.objects.try_emplace({table.context, value});
      if (fresh) {
        place->second = NextObjectId(*table.publication).value;
        table.oldObjects[place->second] = value;
      }
      return place->second;
    }
    case IdOperation::SetContext:
      return std::exchange(table.context, value);
    case IdOperation::Context:
      return table.context;
    case IdOperation::OldObject: {
      const auto found = table.oldObjects.find(value);
      if (found != table.oldObjects.end()) return found->second;
      ReportInternalError(ErrorCode::RemapId4292);
      return 0;
    }
    case IdOperation::SetPageKey:
      return table.pageKey = value;
    case IdOperation::RegisterPage:
      return table.pageContexts[table.pageKey] = value;
    case IdOperation::PageContext:
      return valueOr(table.pageContexts, value, table.context);
    case IdOperation::SetOwnerKey:
      return table.ownerKey = value;
    case IdOperation::RegisterOwner:
      return table.ownerContexts[table.ownerKey] = value;
    case IdOperation::OwnerContext:
      return valueOr(table.ownerContexts, value, table.context);
  }
  return 0;
}

}  // namespace fv
