// A part of a window that the program paints itself. It keeps its picture, into which anybody draws at any time, and a
// second one for marks that lies over it; the screen only gets copies of what changed.
//
// A Canvas is a light handle. When the canvas is gone it compares as none, shows nothing and does nothing.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop/windows/events.h"
#include "platform/graphics/image.h"
#include "platform/graphics/region.h"
#include "platform/graphics/surface.h"

namespace fv {

class Window;
struct CanvasState;
struct DropEvent;
enum class DropEffect : std::uint8_t;
enum class PointerShape : int;

struct PaintRequest {
  Region region;      // the surface is clipped to it; the marks in it are gone already
  bool whole = true;  // false: a paint that may stop for input. What it missed, it invalidates again
};

struct ScrollRange {
  int first = 0;
  int last = 0;  // end of what can be seen, not the last position
  int page = 0;  // what is seen at a time
  int step = 1;  // for the arrows; the trough moves by nine tenths of a page
  friend bool operator==(const ScrollRange&, const ScrollRange&) = default;
};

// What a canvas does when something happens; an empty slot does nothing. Where the answer is a truth value, false hands
// the event on to the canvas or dialog around.
struct CanvasHandlers {
  std::function<void(const PaintRequest&)> paint;
  std::function<void(const MouseEvent&)> mouse;
  std::function<bool(const WheelEvent&)> wheel;  // unless it answers true, the wheel turns the scroll bars
  std::function<bool(const KeyEvent&)> key;      // true: no character follows
  std::function<bool(const CharacterEvent&)> character;
  std::function<void(const FocusEvent&)> focus;
  std::function<void(const ResizeEvent&)> resized;
  std::function<void(const TimerEvent&)> timer;
  std::function<void(const ScrollEvent&)> scrolled;
  std::function<void(const CommandEvent&)> command;
  std::function<std::int64_t(const PrivateEvent&)> message;
  std::function<void()> captureLost;                  // taken away, not given back
  std::function<std::string(Point, Rect& area)> tip;  // the text for a place and how far it holds
  std::function<DropEffect(const DropEvent&)> drop;   // without it nothing can be dropped here
  std::function<bool()> closing;                      // of a floating canvas, by its frame; false keeps it
};

// A button, swatch or text on a canvas that is painted, as a screen reader finds it.
struct CanvasPart {
  Rect area;
  std::string name;
  std::string description;
  bool enabled = true;
  std::optional<bool> checked;  // of what can be on or off
  std::function<void()> press;  // without it the part is a text
};

enum class CanvasPaint { Soon, WhenAsked };

class Canvas {
 public:
  Canvas() = default;
  explicit Canvas(std::weak_ptr<CanvasState> state) : state_(std::move(state)) {}

  // Hidden until it is shown. Its parent owns it.
  static Canvas create(const Canvas& parent, const Rect& place, CanvasHandlers handlers);
  // A small window of its own, without a frame. It stays above its owner and never takes the focus from it by itself.
  static Canvas createFloating(const Window& owner, const Rect& place, CanvasHandlers handlers);

  explicit operator bool() const;
  friend bool operator==(const Canvas& a, const Canvas& b) { return a.live() == b.live(); }

  // At once for everybody, also in the middle of one of its own handlers; with all that stands on it.
  void destroy() const;
  void setHandlers(CanvasHandlers handlers) const;

  // Place in the tree and on the screen. Nothing happens when the wish is the present state.
  Canvas parent() const;
  Window window() const;  // the one it stands in; of a floating canvas its owner
  bool isFloating() const;
  void dock(const Canvas& parent) const;
  void undock(const Window& owner) const;
  Rect place() const;  // in its parent; on the screen when it floats
  void setPlace(const Rect& place) const;
  bool isShown() const;  // as the program asked, whatever the windows around it do
  void show(bool shown) const;
  void raise() const;
  void stackUnder(const Canvas& sibling) const;
  void setOpacity(double opacity) const;  // of a floating canvas, 0 to 1
  // What lies below is seen where nothing is painted: behind round corners, shadows and marks over other canvases. Each
  // paint begins with nothing in its region. Where the desktop blends no windows a floating one has hard edges.
  void setSeeThrough() const;
  Point toScreen(Point p) const;
  Point fromScreen(Point p) const;
  // For screen readers. What changes is read out, so nothing is set anew without need.
  void setName(std::string_view name, std::string_view description = {}) const;
  void setParts(std::vector<CanvasPart> parts) const;

  // The area that is painted: without the scroll bars.
  Size size() const;
  Rect area() const { return {0, 0, size().width, size().height}; }

  Surface& surface() const;
  // Drawn with PenRule::Mark, from which a second drawing takes everything away again.
  Surface& marks() const;
  Image picture() const;  // what is shown, marks included
  // Pixels of both pictures move; what is uncovered becomes invalid.
  void scroll(int dx, int dy) const;

  // WhenAsked: only paintNow and paintSlice paint, for a canvas whose painting has its place among the idle work.
  void setPainting(CanvasPaint when) const;
  // On resizing the picture stays around the same centre, and only what is new becomes invalid.
  void keepPictureOnResize() const;
  void invalidate() const;
  void invalidate(const Region& region) const;  // what lies outside the canvas is dropped
  void validate() const;
  void validate(const Region& region) const;
  Region invalidRegion() const;
  // Off, nothing is painted and the region grows. The state before.
  bool setRedraw(bool on) const;
  bool redraws() const;
  void paintNow() const;    // the whole region, inside the call, and on to the screen
  bool paintSlice() const;  // true when something is left

  bool hasFocus() const;  // it or a control on it
  void focus() const;
  bool hasCapture() const;
  void capture() const;  // the mouse belongs to this canvas wherever it goes
  void releaseCapture() const;
  void setPointer(PointerShape shape) const;

  void setScrollBar(bool horizontal, const ScrollRange& range, int position) const;
  void hideScrollBar(bool horizontal) const;

  void startTimer(int id, int milliseconds) const;
  void stopTimer(int id) const;

  // Sent: inside the call, past all that waits. Posted: from the loop.
  std::int64_t send(const Event& event) const;
  void post(const Event& event) const;

 private:
  friend struct CanvasState;
  std::shared_ptr<CanvasState> live() const;
  std::weak_ptr<CanvasState> state_;
};

}  // namespace fv
