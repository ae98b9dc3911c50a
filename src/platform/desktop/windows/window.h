// Windows with a frame of the desktop's: a menu bar and one canvas that fills the rest, on which others are placed.
//
// A Window is a light handle; it stands for dialogs too, where a question needs an owner.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop/windows/canvas.h"
#include "platform/graphics/image.h"
#include "platform/graphics/types.h"

namespace fv {

class MenuBar;
struct WindowState;

enum class ShowState { Normal, Minimized, Maximized };

// What changed on the desktop while the program runs.
enum class SettingsSection { Colors, Fonts, Locale };

struct WindowHandlers {
  std::function<void()> placed;         // moved, resized, minimised, maximised or restored
  std::function<void(bool)> activated;  // this window, or no longer
  std::function<void()> focused;        // the focus came to the window itself, on none of its canvases
  std::function<bool()> closing;        // by its frame or the end of the session; false keeps it
  std::function<void(SettingsSection)> settingsChanged;
  std::function<bool(int number, const std::string& text, std::uint32_t sender)> message;  // from another program
};

class Window {
 public:
  Window() = default;
  explicit Window(std::weak_ptr<WindowState> state) : state_(std::move(state)) {}

  // Hidden until it is shown. With an owner it stays above it and goes with it.
  static Window create(std::string_view title, const Rect& place, WindowHandlers handlers, const Window& owner = {});

  explicit operator bool() const;
  friend bool operator==(const Window& a, const Window& b) { return a.live() == b.live(); }
  void destroy() const;

  Canvas content() const;
  void setMenuBar(MenuBar& menus) const;  // in place of the one before
  void showMenuBar(bool shown) const;
  void showTitleBar(bool shown) const;  // with the whole frame of the window

  std::string title() const;
  void setTitle(std::string_view title) const;
  void setIcon(const std::vector<Image>& sizes) const;

  Rect place() const;  // on the screen when neither minimised nor maximised, without the frame
  void setPlace(const Rect& place) const;
  void setMinimumSize(Size size) const;
  // Resizing by its frame leads to content of the base size and whole steps. An empty step: any size.
  void setSizeSteps(Size base, Size step) const;
  void keepAbove(bool above) const;  // all other windows
  ShowState showState() const;
  void show(ShowState state = ShowState::Normal) const;
  void hide() const;
  bool isShown() const;

  void activate() const;  // brings it to the front and asks for the focus
  void enable(bool enabled) const;
  // As by its frame: asks, then hides the window. False when it stays.
  bool close() const;

  // Known to all programs of this user; sendToWindow takes it.
  std::uint32_t number() const;

 private:
  friend struct WindowState;
  std::shared_ptr<WindowState> live() const;
  std::weak_ptr<WindowState> state_;
};

Window activeWindow();  // none while another program is in front
Window mainWindow();    // the first one that was made and is still there

std::vector<Rect> screens();
Rect workArea(const Window& window);  // of the screen that holds it, without the panels of the desktop

}  // namespace fv
