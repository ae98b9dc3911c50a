/*
 * Turns mouse, keyboard, wheel and drop events of the picture view into selecting, dragging,
 * copying and adding pictures. connectSelection hooks the handlers in. A left press on a picture
 * selects it and starts a wait, which becomes a drag when the pointer moves far enough or the hold
 * timer runs out, and ends at a release. Dragging, copying and double clicks get the picture
 * through pictureToGive, which may ask the user for a file that has moved.
 */
#include "companions/view_selection.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "companions/browser_commands.h"
#include "companions/browser_dialogs.h"
#include "companions/browser_menus.h"
#include "companions/browser_state.h"
#include "companions/category_list.h"
#include "companions/gallery.h"
#include "companions/picture_places.h"
#include "companions/picture_transfer.h"
#include "companions/status_line.h"
#include "companions/thumbnail_view.h"
#include "platform/desktop/windows/clipboard.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/window.h"
#include "shared/busy_cursor.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::companions {

namespace {

constexpr int DragReach = 4;  // a hand that only clicks isn't quite still
// Holding still for this long also begins a drag.
constexpr int HoldTimer = 1, HoldTime = 1000;

struct Press {
  Point at;
  bool waits = false;  // for a move or a release
};
Press& press() { return session().part<Press>(); }

// Leaves the point of the press as it is, because dragPicture still needs it afterwards.
void endPress() {
  thumbnailView().stopTimer(HoldTimer);
  press().waits = false;
}

// With the user's help, when its file has moved. None: it cannot be had.
std::optional<LoadedPicture> pictureToGive() {
  GalleryPicture* picture = gallery().currentPicture();
  const bool found = picture && findPictureFile(*picture, Asking::RetryCancel) == Search::Found;
  // Done before the result is looked at, since the search can change the card's sign either way.
  invalidateCard(gallery().picture);  // which tells whether the file is there
  if (!found) return std::nullopt;
  const BusyScope busy;
  return loadPicture(picture->path);
}

void dragPicture() {
  // Comes first, so that neither the timer nor a further move starts a second drag while a
  // question is open.
  endPress();
  GalleryPicture* chosen = gallery().currentPicture();
  // Has to be asked before pictureToGive, which may find the file with the user's help and so hide
  // that it was missing. In that case the picture is ready for the next press, but this drag is
  // dropped.
  const bool isAtHand = chosen && findPictureFile(*chosen, Asking::No) == Search::Found;
  const std::optional<LoadedPicture> picture = pictureToGive();
  if (!picture || !isAtHand) return;  // a question took the mouse, and its button is up by now
  const Gallery& open = gallery();
  const Rect card = viewLayout().cellOf(open.picture);
  const Image image = thumbnailOf(open.pictures[std::size_t(open.picture)]);
  // The same centering as in paintCard, so the dragged image starts from where the thumbnail is
  // seen.
  const Point thumbnail{card.left + (card.width() - ThumbnailSize.width) / 2,
                        card.top + (card.height() - ThumbnailSize.height) / 2};
  // Where the pointer holds the image. A press on the card's border, outside the thumbnail, is
  // moved to the nearest edge: 5 to the left of it becomes 0.
  const Point held{std::clamp(press().at.x - thumbnail.x, 0, ThumbnailSize.width),
                   std::clamp(press().at.y - thumbnail.y, 0, ThumbnailSize.height)};
  // A target that would move the picture gets its copy as well: the gallery keeps it.
  dragData(thumbnailView(), pictureData(*picture), std::uint8_t(DropEffect::Copy) | std::uint8_t(DropEffect::Move),
           image, held);
}

void handlePress(const MouseEvent& event) {
  thumbnailView().focus();
  // Cleared before selecting, because a new selection writes its own text to the status line.
  showPrompt({});
  // A press beside the cards gives -1 and clears the selection. The fitted picture has no cards,
  // so there the selection stays.
  if (gallery().mode != ViewMode::FitToWindow) selectPicture(viewLayout().pictureAt(event.position));
  if (event.button == MouseButton::Right) return openContextMenu(thumbnailView().toScreen(event.position));
  if (event.button != MouseButton::Left || !gallery().currentPicture()) return;
  press().at = event.position;
  press().waits = true;
  thumbnailView().startTimer(HoldTimer, HoldTime);
}

void handleMouse(const MouseEvent& event) {
  switch (event.action) {
    case MouseAction::Press:
      return handlePress(event);
    case MouseAction::DoubleClick:
      // Stands for the second press, which selects like the first; the wait it starts is ended at
      // once, so no drag follows.
      handlePress(event);
      endPress();
      if (event.button != MouseButton::Left || !gallery().currentPicture()) return;
      if (!browserState().embedded) {
        if (browserState().owner != 0) showPrompt(LoadStringRes(StringId::ClipDragOntoPage));
      } else if (pictureToGive()) {
        // The update has to come before the exit, and both happen only if the picture could be
        // loaded.
        runCommand(Command::Update);
        runCommand(Command::Exit);
      }
      return;
    case MouseAction::Move: {
      const Point moved{event.position.x - press().at.x, event.position.y - press().at.y};
      // One direction is enough: a move by 4 and 0 drags, one by 3 and 3 is still a click.
      if (press().waits && (std::abs(moved.x) >= DragReach || std::abs(moved.y) >= DragReach)) dragPicture();
      return;
    }
    case MouseAction::Release:
    case MouseAction::Leave:
      return endPress();
  }
}

void openMenuByKey() {
  // The menu opens at the lower left corner of the selected card, or at the view's own corner if
  // that card isn't in view.
  Point at{0, 0};
  const int place = gallery().picture;
  if (gallery().mode != ViewMode::FitToWindow && place >= viewLayout().firstInView() &&
      place < viewLayout().endInView())
    at = {viewLayout().cellOf(place).left, viewLayout().cellOf(place).bottom};
  openContextMenu(thumbnailView().toScreen(at));
}

bool handleKey(const KeyEvent& key) {
  const ViewLayout& layout = viewLayout();
  // The menu keys and Tab are handled before the test for an empty category, so they work there
  // too.
  if (key.down && (key.key == Key::Menu || (key.key == Key::F10 && key.modifiers.shift))) {
    openMenuByKey();
    return true;
  }
  if (key.down && key.key == Key::Tab) {
    focusCategories();
    return true;
  }
  if (!key.down || layout.count == 0 || key.modifiers.control || key.modifiers.alt) return false;
  const int page = layout.columns() * layout.rowsInView();
  int place = gallery().picture;
  // Without a selection, any of these keys begins at the first picture.
  const auto step = [&](int by) { place = place < 0 ? 0 : place + by; };
  switch (key.key) {
    case Key::Left:
      step(-1);
      break;
    case Key::Right:
      step(1);
      break;
    case Key::Up:
      step(-layout.columns());
      break;
    case Key::Down:
      step(layout.columns());
      break;
    case Key::PageUp:
      step(-page);
      break;
    case Key::PageDown:
      step(page);
      break;
    case Key::Home:
      place = 0;
      break;
    case Key::End:
      place = layout.count - 1;
      break;
    default:
      return false;
  }
  // Up and down stay in their column, pages end with the list.
  if (key.key == Key::PageUp || key.key == Key::PageDown) place = std::clamp(place, 0, layout.count - 1);
  // With 10 pictures in 3 columns and 2 rows in view, Down from 8 would be 11 and does nothing,
  // while PageDown would be 14 and goes to 9. The lower bound also matters because selectPicture
  // takes -1 as no selection. The key counts as handled even if nothing moved.
  if (place >= 0 && place < layout.count) selectPicture(place);
  return true;
}

DropEffect handleDrop(const DropEvent& event) {
  Gallery& open = gallery();
  // Files are taken only into a category of a gallery that can be written. The same tests run
  // while the pointer hovers and at the drop, so the pointer shows what a drop would do.
  if (event.phase == DropPhase::Leave || !open.currentCategory() || !open.file.isWritable()) return DropEffect::None;
  if (!event.data.has(formats::Files) || !event.allows(DropEffect::Copy)) return DropEffect::None;
  // The giver waits for the answer, and large pictures take their time.
  if (event.phase == DropPhase::Drop) post([paths = event.data.files()] { bringPictures(paths); });
  return DropEffect::Copy;
}

}  // namespace

void connectSelection(CanvasHandlers& handlers) {
  handlers.mouse = handleMouse;
  handlers.key = handleKey;
  handlers.drop = handleDrop;
  handlers.timer = [](const TimerEvent&) {
    // Asks for the real state of the button, as a drag without it held would make no sense.
    if (press().waits && isDown(MouseButton::Left)) dragPicture();
    endPress();
  };
  handlers.wheel = [](const WheelEvent& event) {
    // One row for each event, however far the wheel turned. Sideways turns are left unhandled.
    if (event.y != 0) scrollToRow(viewLayout().firstRow - (event.y > 0 ? 1 : -1));
    return event.y != 0;
  };
}

bool copyPicture() {
  const std::optional<LoadedPicture> picture = pictureToGive();
  DataObject data = picture ? pictureData(*picture) : DataObject();
  // Returns before the clipboard is touched, so what it held stays there on failure.
  if (data.empty()) return false;
  setClipboard(std::move(data));
  return true;
}

void cutPicture() {
  // Removed only after the copy has succeeded, so a picture that can't be loaded stays in the
  // gallery.
  if (copyPicture()) removePicture(gallery().picture);
}

}  // namespace fv::companions
