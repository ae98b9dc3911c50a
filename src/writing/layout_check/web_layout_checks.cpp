#include "writing/layout_check/web_layout_checks.h"

#include <algorithm>
#include <climits>

#include "drawing/pages/overlap_groups.h"
#include "drawing/pages/page_cells.h"
#include "model/doors.h"
#include "model/frames/frame_pages.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_queries.h"
#include "model/publication.h"
#include "model/stories/hyperlinks.h"
#include "textedit/layout/page_edges.h"
#include "textedit/looks/hyperlink_uses.h"
#include "writing/layout_check/layout_checks.h"
#include "writing/layout_check/web_text_defaults.h"

namespace fv {

using enum LayoutRequest::Check;

std::vector<PageObject*> webTexts(PageObject& object) {
  if (object.isText()) return {&object};
  return textsOfFrame(object);
}

bool isLargePicture(const Rect& bounds) {
  static constexpr int MostPixels = 60000;
  return std::int64_t(bounds.width() / WebPixel) * (bounds.height() / WebPixel) > MostPixels;
}

// ---- Objects

static bool isDecided(const PageObject* text) {
  const HyperlinkRecord* record = FindHyperlink(text->hyperlinkId);
  return record && (record->webFlags & LostLook::Decided);
}

// The worst of all texts. What becomes a picture looks as it does here.
static int lostLook(const std::vector<PageObject*>& texts) {
  int problem = 0;
  for (PageObject* text : texts) {
    if (problem == FontIsLost || WillExportAsPicture(*text)) continue;
    const WebLook look = webLookOf(*text);
    if (look != WebLook::Kept) problem = look == WebLook::FontLost ? FontIsLost : LooksAreLost;
  }
  return problem;
}

static std::optional<OverlapGroup> groupOf(const std::vector<PageObject*>& members) {
  for (OverlapGroup& group : overlapGroups()) {
    const auto isIn = [&group](const PageObject* each) {
      return std::ranges::find(group.objects, each->id, &PageObject::id) != group.objects.end();
    };
    if (group.framed && std::ranges::any_of(members, isIn)) return std::move(group);
  }
  return std::nullopt;
}

// A group is told once, with the object that leads it.
static bool leads(const PageObject& object, const OverlapGroup& group) {
  const PageObject* first = group.objects.front();
  return object.id == (IsPageTextFrame(first) ? frameBoxOf(first) : first)->id;
}

std::vector<LayoutProblem> webProblems(PageObject& object, const LayoutRequest& request) {
  std::vector<LayoutProblem> found;
  if (IsPageTextFrame(&object) || HasLinkedObject(&object)) return found;  // with the frame, or the picture
  const auto add = [&found](int problem, bool holds) {
    if (holds) found.push_back({problem});
  };
  const std::vector<PageObject*> texts = webTexts(object);
  std::vector<PageObject*> members = texts;
  members.push_back(&object);
  const std::optional<OverlapGroup> group = groupOf(members);
  const bool cropped = IsObjectCropped(&object), decided = std::ranges::any_of(texts, isDecided);
  if (request.wants(WebText) && !decided) {
    const int lost = lostLook(texts);
    add(lost, lost != 0);
  }
  if (request.wants(WebOverlaps)) {
    add(TextOverlaps, !texts.empty() && group);
    add(TextIsTurned, object.isText() && IsObjectRotated(&object));
    add(TextIsCropped, object.isText() && cropped);
  }
  if (request.wants(WebDownloads)) {
    add(LargePicture, !group && !decided && isLargePicture(object.bounds) && WillExportAsPicture(object));
    add(LargeGroup, group && isLargePicture(group->bounds) && leads(object, *group));
  }
  if (request.wants(WebOthers)) {
    add(NotOnWebPage, leavesPages(object));
    add(CroppedOverlaps, cropped && group);
    add(WebTextLeftOver, endsWithTextLeft(object));
    add(CroppedToOutline, object.viewFlags & ViewFlags::CroppedToOutline);
  }
  return found;
}

// ---- Pages

std::set<PageNumber> pagesReached() {
  const std::vector<LinkUse> uses = linkUses();
  std::set<PageNumber> reached{PageNumber(1)};
  for (std::size_t before = 0; before != reached.size();) {
    before = reached.size();
    for (const LinkUse& use : uses) {
      const HyperlinkRecord* link = FindHyperlink(use.link);
      if (!link || link->linkKind != HyperlinkKind::Page || use.onPasteboard) continue;
      const PageNumber target = PageNumberFromIndex(link->targetPage);
      if (target && (use.onMaster || reached.contains(use.page))) reached.insert(target);
    }
  }
  return reached;
}

std::vector<LayoutProblem> webPageProblems(PageNumber shown, const std::set<PageNumber>& reached) {
  static constexpr int MostBlank = 96;  // pixels: an inch
  std::vector<LayoutProblem> found;
  int top = INT_MAX;
  const std::vector<PageCell> cells = pageCells(shown);
  for (const PageCell& cell : cells) top = std::min(top, cell.rect.top);
  if (!cells.empty() && top > MostBlank) found.push_back({BlankAtTop});
  // Who reads a site that is one file comes to all of it.
  const bool hasFiles = openPublication()->web && (openPublication()->web->siteFlags & SiteSettings::OneFilePerPage);
  if (hasFiles && !reached.contains(shown)) found.push_back({NotReached});
  return found;
}

std::vector<LayoutProblem> pageSizeProblems() {
  static constexpr int MostWidth = 720, MostHeight = 1200;  // pixels
  const Rect page = GetListDefaults(nullptr).rect();
  const bool wide = page.width() / WebPixel > MostWidth, high = page.height() / WebPixel > MostHeight;
  if (!wide && !high) return {};
  return {{wide && high ? PageTooLarge : wide ? PageTooWide : PageTooHigh}};
}

}  // namespace fv
