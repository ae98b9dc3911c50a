/*
 * Shows the current category as white cards or as one fitted picture, and keeps layout, scroll
 * bar, selection and screen reader parts in step. A change of gallery, size or mode goes through
 * layOutPictures, which empties the image caches, measures the view and asks for a repaint.
 * Painting then reads the images it needs, so the caches fill there. Scrolling and selecting rely
 * on the layout computed last, so layOutPictures has to run first when the pictures or the mode
 * have changed.
 */
#include "companions/thumbnail_view.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <string>
#include <utility>

#include "companions/browser_state.h"
#include "companions/browser_window.h"
#include "companions/picture_loading.h"
#include "companions/picture_places.h"
#include "companions/status_line.h"
#include "companions/view_selection.h"
#include "platform/desktop/look/icons.h"
#include "platform/desktop/look/theme.h"
#include "shared/paths.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::companions {

namespace {

struct ThumbnailView {
  Canvas canvas;
  ViewLayout layout;
  std::map<int, Image> thumbnails;  // of pictures in view, by their numbers
  int category = -1;                // that they belong to
  // Empty when loading failed; largePath still names the file that was tried.
  std::optional<LoadedPicture> large;
  std::string largePath;
};
ThumbnailView& view() { return session().part<ThumbnailView>(); }

constexpr int RingWidth = 3;

// Reads a thumbnail at its first use and keeps it. The reference stays good while other entries
// are added, since a map doesn't move its nodes, but not beyond a clear of the cache.
const Image& thumbnail(const GalleryPicture& picture) {
  auto& kept = view().thumbnails;
  const auto found = kept.find(picture.number);
  return found != kept.end() ? found->second : kept.emplace(picture.number, thumbnailOf(picture)).first->second;
}

void paintCard(Surface& surface, const Rect& card, GalleryPicture& picture, bool selected) {
  const Theme& look = theme();
  const int radius = look.measures.panelRadius;
  Path edge;
  // The half pixels center the line of width 1 on one row of pixels, so it stays sharp.
  edge.addRoundRect({card.left + 0.5, card.top + 0.5, card.right - 0.5, card.bottom - 0.5}, radius, radius);
  surface.path(edge, {.color = look[Role::Line], .width = 1}, Brush::solid(White));

  const Image& image = thumbnail(picture);
  const int x = card.left + (card.width() - ThumbnailSize.width) / 2;
  const int y = card.top + (card.height() - ThumbnailSize.height) / 2;
  if (!image.isNull())
    surface.image(Rect{x, y, x + ThumbnailSize.width, y + ThumbnailSize.height}, image,
                  {0, 0, image.width(), image.height()});
  if (!isThere(picture)) {
    constexpr int Side = 16, FromEdge = 6;
    const Rect sign{card.right - FromEdge - Side, card.bottom - FromEdge - Side, card.right - FromEdge,
                    card.bottom - FromEdge};
    // The card is white under every theme, so the sign takes its color from the light one.
    const Image& icon = iconImage("download", Side, lightTheme()[Role::TextSoft], surface.facts().interfaceScale());
    surface.image(sign, icon, {0, 0, icon.width(), icon.height()});
  }
  if (!selected) return;
  Path ring;
  // The ring lies half a pixel outside the card and is 3 wide: with the card's left at 16 it
  // covers 14 to 17. withRing allows for this reach when cards are redrawn.
  ring.addRoundRect({card.left - 0.5, card.top - 0.5, card.right + 0.5, card.bottom + 0.5}, radius + 1, radius + 1);
  surface.path(ring, {.color = look[Role::Accent], .width = RingWidth}, Brush::none());
}

void paintDetails(Surface& surface, const Rect& card, int right, GalleryPicture& picture) {
  constexpr int Labels = 20, Values = 130, RowHeight = 24;
  const std::string folder =
      isThere(picture) ? GetPathDirectory(picture.path) : std::string(LoadStringRes(StringId::ClipFileNotAvailable));
  const std::pair<StringId, std::string> rows[] = {{StringId::ClipFileName, GetPathFileName(picture.path)},
                                                   {StringId::ClipPath, folder},
                                                   {StringId::ClipFileSize, std::to_string(picture.fileSize)},
                                                   {StringId::ClipCreationDate, picture.date}};
  // Centers the rows on the card: 4 rows of 24 make 96, which leaves 11 above them in a card 118
  // high.
  int y = card.top + (card.height() - int(std::size(rows)) * RowHeight) / 2;
  for (const auto& [label, value] : rows) {
    const int x = card.right;
    surface.label({x + Labels, y, x + Values, y + RowHeight}, LoadStringRes(label), theme()[Role::TextSoft]);
    // In a view too narrow for the values the width becomes 0 instead of negative.
    surface.label({x + Values, y, std::max(x + Values, right), y + RowHeight}, value, theme()[Role::Text]);
    y += RowHeight;
  }
}

void paintSentence(Surface& surface, const Rect& area, StringId text, Color color) {
  const LabelStyle style{.align = LabelAlign::Center, .wrap = true};
  constexpr int Margin = 24;
  surface.label({area.left + Margin, area.top, area.right - Margin, area.bottom}, LoadStringRes(text), color, style);
}

void paintLarge(Surface& surface, const Rect& area) {
  surface.fillRect(area, Brush::solid(White));
  ThumbnailView& now = view();
  GalleryPicture* picture = gallery().currentPicture();
  // The path is noted before loading, so a file that can't be read isn't tried again at each
  // repaint. layOutPictures clears the path, and with that the next repaint tries once more.
  if (picture && now.largePath != picture->path) {
    now.largePath = picture->path;
    now.large = loadPicture(picture->path);
  }
  if (!picture || !now.large)
    return paintSentence(surface, area, StringId::ClipFileNotAvailable, lightTheme()[Role::TextSoft]);
  drawFitted(surface, *now.large, area);
}

Rect withRing(const Rect& card) {
  return {card.left - RingWidth, card.top - RingWidth, card.right + RingWidth, card.bottom + RingWidth};
}

void paintCards(Surface& surface, const Rect& area) {
  surface.fillRect(area, Brush::solid(theme()[Role::Surface]));
  Gallery& open = gallery();
  const ViewLayout& layout = view().layout;
  if (open.pictures.empty()) {
    // The order matters: a gallery that can't be written gets the plain sentence, whether or not
    // it has a category. The other two are for galleries the user can add to.
    const StringId text = !open.file.isWritable()  ? StringId::ClipNoPicture
                          : open.currentCategory() ? StringId::ClipEmptyCategory
                                                   : StringId::ClipNoCategory;
    return paintSentence(surface, area, text, theme()[Role::TextSoft]);
  }
  std::map<int, Image> seen;
  for (int place = layout.firstInView(); place < layout.endInView(); ++place) {
    GalleryPicture& picture = open.pictures[std::size_t(place)];
    const Rect card = layout.cellOf(place);
    // Cards outside the part to be redrawn are skipped, so their thumbnails aren't read for
    // nothing. The test uses the whole place with its texts, as in the details mode those may need
    // painting when the card doesn't.
    if (surface.isVisible(withRing(layout.placeOf(place)))) {
      paintCard(surface, card, picture, place == open.picture);
      if (layout.details) paintDetails(surface, card, area.right, picture);
    }
    // Moves the entry over without copying the image. A card that was skipped and has no thumbnail
    // yet gives an empty node, and inserting that does nothing.
    seen.insert(view().thumbnails.extract(picture.number));
  }
  view().thumbnails = std::move(seen);  // those out of view are read again when they come back
}

void paint() {
  Surface& surface = view().canvas.surface();
  const Rect area = view().canvas.area();
  gallery().mode == ViewMode::FitToWindow ? paintLarge(surface, area) : paintCards(surface, area);
}

// Screen readers find the cards on show.
void tellReaders() {
  // In the fitted mode the list stays empty, which takes back the cards told before. Each press
  // action holds a place, not a picture, so the parts must be told again whenever places change
  // their pictures.
  std::vector<CanvasPart> parts;
  const Gallery& open = gallery();
  const ViewLayout& layout = view().layout;
  if (open.mode != ViewMode::FitToWindow) {
    for (int place = layout.firstInView(); place < layout.endInView(); ++place) {
      parts.push_back({.area = layout.placeOf(place),
                       .name = GetPathFileName(open.pictures[std::size_t(place)].path),
                       .checked = place == open.picture,
                       .press = [place] { selectPicture(place); }});
    }
  }
  view().canvas.setName(galleryText(StringId::ClipPicturesIn));
  view().canvas.setParts(std::move(parts));
}

void placeScrollBar() {
  const ThumbnailView& now = view();
  if (gallery().mode == ViewMode::FitToWindow || now.layout.lastFirstRow() == 0) {
    now.canvas.hideScrollBar(false);
  } else {
    now.canvas.setScrollBar(false, {0, now.layout.rows(), now.layout.rowsInView(), 1}, now.layout.firstRow);
  }
}

}  // namespace

const Canvas& thumbnailView() { return view().canvas; }

const ViewLayout& viewLayout() { return view().layout; }

Canvas createThumbnailView(const Canvas& parent) {
  CanvasHandlers handlers;
  handlers.paint = [](const PaintRequest&) { paint(); };
  handlers.resized = [](const ResizeEvent&) { layOutPictures(); };
  handlers.scrolled = [](const ScrollEvent& event) { scrollToRow(event.position); };
  // Has to come before the handlers are moved into the canvas.
  connectSelection(handlers);
  view().canvas = Canvas::create(parent, {0, 0, 1, 1}, std::move(handlers));
  view().canvas.show(true);
  return view().canvas;
}

void layOutPictures() {
  ThumbnailView& now = view();
  // The gallery may change before the view has been created; there is nothing to lay out then.
  if (!now.canvas) return;
  Gallery& open = gallery();
  // Another category starts at its top, while the same one keeps its row as far as the clamp below
  // allows.
  if (std::exchange(now.category, open.category) != open.category) now.layout.firstRow = 0;
  now.thumbnails.clear();
  now.largePath.clear();
  now.layout.count = int(open.pictures.size());
  now.layout.details = open.mode == ViewMode::PictureDetails;
  // The scroll bar takes room, which may change the rows.
  for (int pass = 0; pass < 2; ++pass) {
    now.layout.room = now.canvas.size();
    // Fewer pictures or a larger view can leave the old row too far down. With 10 pictures in 3
    // columns there are 4 rows; if 2 are in view, the first row can be 2 at most.
    now.layout.firstRow = std::clamp(now.layout.firstRow, 0, now.layout.lastFirstRow());
    placeScrollBar();
  }
  now.canvas.invalidate();
  tellReaders();
}

void scrollToRow(int row) {
  ThumbnailView& now = view();
  row = std::clamp(row, 0, now.layout.lastFirstRow());
  if (row == now.layout.firstRow) return;
  // Negative when the pictures move up. From row 2 to row 3 it is -126, a cell of 118 and a gap of
  // 8. The old first row, at 16 to 134, then ends at 8, inside the margin of 16, and its remains
  // there have to be painted over.
  const int moved = (now.layout.firstRow - row) * now.layout.metrics.step().height;
  now.layout.firstRow = row;
  placeScrollBar();
  // After a jump of a whole view or more, nothing on show can be used again.
  if (std::abs(moved) < now.layout.room.height) {
    now.canvas.scroll(0, moved);
    // Nothing is seen of the row above the first one.
    now.canvas.invalidate(Region(Rect{0, 0, now.layout.room.width, now.layout.metrics.margin}));
  } else {
    now.canvas.invalidate();
  }
  tellReaders();
}

void invalidateCard(int place) {
  const ThumbnailView& now = view();
  // A place of -1 fails the test above, so callers may pass an empty selection.
  if (place >= now.layout.firstInView() && place < now.layout.endInView())
    now.canvas.invalidate(Region(withRing(now.layout.cellOf(place))));
}

void scrollSelectionIntoView() {
  const ViewLayout& layout = view().layout;
  const int place = gallery().picture;
  if (place < 0) return;
  const int row = layout.rowOf(place);
  // Moves as little as possible. With 3 rows in view and the selection in row 7, the first row may
  // be 5 to 7: 2 becomes 5, 9 becomes 7, and 6 stays. Near the top the lower bound can be
  // negative; scrollToRow sees to that.
  scrollToRow(std::clamp(layout.firstRow, row - layout.rowsInView() + 1, row));
}

void selectPicture(int place) {
  Gallery& open = gallery();
  if (place >= int(open.pictures.size())) return;
  // The new selection is set before the cards are invalidated, because painting reads it to decide
  // which card has the ring.
  const int before = std::exchange(open.picture, place);
  if (before == place) return;
  invalidateCard(before);
  invalidateCard(place);
  scrollSelectionIntoView();
  // Without a selection the preference keeps the last picture that was chosen.
  if (GalleryPicture* picture = open.currentPicture()) setPreference("LastPicture", GetPathFileName(picture->path));
  tellReaders();
  showCommandStates();
  showSelection();
}

void setViewMode(ViewMode mode) {
  Gallery& open = gallery();
  if (open.mode == mode) return;
  // The fitted mode isn't remembered here, or turnFitToWindow would have no other mode to go back
  // to.
  if (open.mode != ViewMode::FitToWindow) open.modeBefore = open.mode;
  open.mode = mode;
  fitWindowToCells();
  // Reads the new mode, and the selection can be scrolled to only after the columns and rows are
  // known again.
  layOutPictures();
  scrollSelectionIntoView();
  showCommandStates();
}

void turnFitToWindow() {
  Gallery& open = gallery();
  if (open.mode == ViewMode::FitToWindow) return setViewMode(open.modeBefore);
  GalleryPicture* picture = open.currentPicture();
  // The mode changes only if the file is found, if need be with the user's help; otherwise the
  // cards stay.
  if (picture && findPictureFile(*picture, Asking::RetryCancel) == Search::Found) setViewMode(ViewMode::FitToWindow);
}

}  // namespace fv::companions
