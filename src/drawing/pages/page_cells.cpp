#include "drawing/pages/page_cells.h"

#include <algorithm>
#include <utility>

#include "drawing/pages/overlap_groups.h"
#include "drawing/pages/page_objects.h"
#include "drawing/view/invalidation.h"
#include "drawing/view/spread_layout.h"
#include "model/frames/frame_pages.h"
#include "model/frames/text_objects.h"
#include "model/objects/geometry.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_queries.h"
#include "model/publication.h"
#include "platform/graphics/image_surface.h"

namespace fv {

static Rect pixelsAround(const Rect& r) {
  const auto down = [](int length) { return length >= 0 ? length / WebPixel : -((WebPixel - 1 - length) / WebPixel); };
  return {down(r.left), down(r.top), -down(-r.right), -down(-r.bottom)};
}

static Rect nearestPixels(const Rect& r) {
  const auto pixels = [](int length) { return int(roundedQuotient(length, WebPixel)); };
  return {pixels(r.left), pixels(r.top), pixels(r.right), pixels(r.bottom)};
}

// The layout checker may have made it a picture.
static bool isPlainText(const PageObject& object) {
  constexpr std::uint32_t AsPicture = LostLook::Decided | LostLook::AsPicture;
  if (!object.isText() || IsObjectRotated(&object) || IsObjectCropped(&object)) return false;
  const HyperlinkRecord* record = FindHyperlink(publicationOf(&object)->hyperlinks, object.hyperlinkId);
  return !record || (record->webFlags & AsPicture) != AsPicture;
}

namespace {

class PageCutter {
 public:
  explicit PageCutter(PageNumber page);
  std::vector<PageCell> cells();

 private:
  struct Piece {
    CellObject object;
    std::size_t cell = 0;
    bool onOthers = false;  // a hot spot
  };
  struct Cell {
    Rect bounds;  // document units
    Rect drawn;   // pixels, as in the next
    Rect rect;
    bool isText = false;
    bool joined = false;
    std::size_t joinedTo = 0;  // itself while it stands apart
  };

  void add(PageObject& object, int shift);
  std::size_t newCell(const Rect& bounds, const Rect& drawn, bool isText);
  void place(Cell& cell) const;
  static void extend(Cell& cell, const Rect& bounds, const Rect& drawn);
  void joinWhatMeets();
  void putHotSpots();
  std::size_t cellOf(const Piece& piece) const;

  const Rect page_;  // document units
  std::vector<Piece> pieces_;
  std::vector<Cell> cells_;
  std::vector<std::pair<Piece, Rect>> hotSpots_;  // with their bounds
  FramePageId frame_;                             // whose texts come at present
};

}  // namespace

PageCutter::PageCutter(PageNumber page) : page_(pageInSpread(page)) {
  Image none(1, 1, 32);
  const std::unique_ptr<Surface> nowhere = makeImageSurface(none);
  const DrawContext all{*nowhere, {}, DrawTarget::PictureFile, {.full = true, .allVisible = true}};
  DrawPage(all, page, [&](const DrawContext& context, PageObject& object, const auto&) {
    add(object, all.mapping.origin.x - context.mapping.origin.x);
    return true;
  });
  joinWhatMeets();
  putHotSpots();
}

void PageCutter::add(PageObject& object, int shift) {
  if (HasLinkedObject(&object) || isUnseenFrame(object)) return;
  const Rect bounds = offsetRect(object.bounds, shift, 0);
  // What a text may need beyond its bounds is counted generously, and would bring it together with its neighbours.
  const Rect ink = object.isText() ? bounds : offsetRect(drawnRect(object), shift, 0);
  if (!ink.intersects(page_)) return;
  const Point corner{page_.left - shift, page_.top};
  const Rect drawn = pixelsAround(offsetRect(ink, -page_.left, -page_.top));
  if (object.viewFlags & ViewFlags::HotSpot) {
    hotSpots_.push_back({{{&object, drawn, corner}}, bounds});
    return;
  }
  const FramePageId frame = IsPageTextFrame(&object) ? object.as<TextData>()->framePageId : NoFramePage;
  const bool goesOn = isFrame(frame) && frame == frame_ && !TestFrameFlag(&object, FrameFlags::FirstInColumn);
  frame_ = frame;
  if (goesOn) {
    Cell& column = cells_.back();
    extend(column, bounds, drawn);
    column.isText = column.isText && isPlainText(object);
    place(column);
  } else {
    newCell(bounds, drawn, isPlainText(object));
  }
  pieces_.push_back({{&object, drawn, corner}, cells_.size() - 1});
}

std::size_t PageCutter::newCell(const Rect& bounds, const Rect& drawn, bool isText) {
  const std::size_t index = cells_.size();
  cells_.push_back({.bounds = bounds, .drawn = drawn, .isText = isText, .joinedTo = index});
  place(cells_.back());
  return index;
}

// Pictures end at the page's edge. The table's first column stands left of all cells and is never empty.
void PageCutter::place(Cell& cell) const {
  const Rect page = nearestPixels({0, 0, page_.width(), page_.height()});
  const Rect r = cell.isText ? nearestPixels(offsetRect(cell.bounds, -page_.left, -page_.top)) : cell.drawn;
  cell.rect.left = std::clamp(r.left, 1, std::max(page.right - 1, 1));
  cell.rect.top = std::clamp(r.top, 0, std::max(page.bottom - 1, 0));
  cell.rect.right = std::clamp(r.right, cell.rect.left + 1, std::max(page.right, cell.rect.left + 1));
  cell.rect.bottom = std::clamp(r.bottom, cell.rect.top + 1, std::max(page.bottom, cell.rect.top + 1));
}

void PageCutter::extend(Cell& cell, const Rect& bounds, const Rect& drawn) {
  cell.bounds = UnionRects(cell.bounds, bounds);
  cell.drawn = UnionRects(cell.drawn, drawn);
}

// A cell that has grown may meet others that it did not meet before.
void PageCutter::joinWhatMeets() {
  std::vector<std::size_t> apart;
  for (std::size_t i = 0; i < cells_.size(); ++i) {
    Cell& cell = cells_[i];
    if (cell.joinedTo != i) continue;
    for (std::size_t k = 0; k < apart.size();) {
      Cell& other = cells_[apart[k]];
      if (areDisjoint(cell.bounds, other.bounds) && !cell.rect.intersects(other.rect)) {
        ++k;
        continue;
      }
      extend(cell, other.bounds, other.drawn);
      cell.isText = false;
      cell.joined = true;
      place(cell);
      other.joinedTo = i;
      apart.erase(apart.begin() + std::ptrdiff_t(k));
      k = 0;
    }
    apart.push_back(i);
  }
}

std::size_t PageCutter::cellOf(const Piece& piece) const {
  std::size_t cell = piece.cell;
  while (cells_[cell].joinedTo != cell) cell = cells_[cell].joinedTo;
  return cell;
}

// Each belongs to what it covers most of, and makes neither one picture of two nor a picture larger.
void PageCutter::putHotSpots() {
  if (hotSpots_.empty()) return;
  const std::size_t visible = cells_.size();
  for (auto& [hotSpot, bounds] : hotSpots_) {
    std::int64_t most = 0;
    for (std::size_t i = 0; i < visible; ++i) {
      const Rect shared = cells_[i].rect.intersected(hotSpot.object.rect);
      if (cells_[i].joinedTo != i || shared.empty()) continue;
      const std::int64_t area = std::int64_t(shared.width()) * shared.height();
      if (area <= most) continue;
      most = area;
      hotSpot.cell = i;
    }
    hotSpot.onOthers = most > 0;
    if (hotSpot.onOthers) {
      Cell& cell = cells_[hotSpot.cell];
      cell.joined = true;
      if (std::exchange(cell.isText, false)) place(cell);
    } else {
      hotSpot.cell = newCell(bounds, hotSpot.object.rect, false);
    }
    pieces_.push_back(hotSpot);
  }
  joinWhatMeets();
}

std::vector<PageCell> PageCutter::cells() {
  std::vector<PageCell> made;
  std::vector<std::size_t> places(cells_.size());
  for (std::size_t i = 0; i < cells_.size(); ++i) {
    const Cell& cell = cells_[i];
    if (cell.joinedTo != i) continue;
    places[i] = made.size();
    made.push_back({{}, {}, cell.bounds, cell.rect, cell.isText, cell.joined});
  }
  for (const Piece& piece : pieces_) {
    PageCell& cell = made[places[cellOf(piece)]];
    (piece.onOthers ? cell.hotSpots : cell.objects).push_back(piece.object);
  }
  return made;
}

std::vector<PageCell> pageCells(PageNumber page) { return PageCutter(page).cells(); }

}  // namespace fv
