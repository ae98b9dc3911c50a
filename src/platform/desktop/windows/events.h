// What a window hears, as plain values: one struct for each kind of event.
#pragma once

#include <cstdint>
#include <variant>

#include "platform/graphics/types.h"

namespace fv {

enum class MouseButton : std::uint8_t { None = 0, Left = 1, Right = 2, Middle = 4 };
enum class MouseAction : std::uint8_t { Press, DoubleClick, Release, Move, Leave };

// A key goes by the sign on it: letters (upper case), digits and signs are their own code, whatever place they have on
// the keyboard. The others have names.
enum class Key : std::uint16_t {
  None = 0,
  Space = ' ',
  Backspace = 256,
  Tab,
  Enter,
  Escape,
  Insert,
  Delete,
  Home,
  End,
  PageUp,
  PageDown,
  Left,
  Up,
  Right,
  Down,
  Shift,
  Control,
  Alt,
  Menu,
  Print,
  KeypadPlus,
  KeypadMinus,
  F1 = 300,
  F2,
  F3,
  F4,
  F5,
  F6,
  F7,
  F8,
  F9,
  F10,
  F11,
  F12,
};
constexpr Key keyOf(char sign) { return Key(sign >= 'a' && sign <= 'z' ? sign - 'a' + 'A' : sign); }

struct Modifiers {
  bool shift = false;
  bool control = false;
  bool alt = false;
  friend bool operator==(const Modifiers&, const Modifiers&) = default;
};

struct MouseEvent {
  MouseAction action = MouseAction::Move;
  Point position;                          // in the canvas
  MouseButton button = MouseButton::None;  // the one that went down or up
  std::uint8_t held = 0;                   // buttons that are down now
  Modifiers modifiers;
  bool isDown(MouseButton b) const { return (held & std::uint8_t(b)) != 0; }
  friend bool operator==(const MouseEvent&, const MouseEvent&) = default;
};

struct WheelEvent {
  Point position;
  double x = 0;  // notches to the right
  double y = 0;  // notches away from the user
  Modifiers modifiers;
  friend bool operator==(const WheelEvent&, const WheelEvent&) = default;
};

struct KeyEvent {
  Key key = Key::None;
  bool down = true;
  bool repeated = false;  // the key is held
  Modifiers modifiers;
  friend bool operator==(const KeyEvent&, const KeyEvent&) = default;
};

// What was typed. It follows the key that gave it, unless the key was used up; Enter, Tab, Backspace and Escape give
// their control codes, and so does Control with a letter.
struct CharacterEvent {
  char32_t character = 0;
  bool repeated = false;
  Modifiers modifiers;
  friend bool operator==(const CharacterEvent&, const CharacterEvent&) = default;
};

struct FocusEvent {
  bool gained = true;
  friend bool operator==(const FocusEvent&, const FocusEvent&) = default;
};

struct ResizeEvent {
  Size before;
  Size now;
  friend bool operator==(const ResizeEvent&, const ResizeEvent&) = default;
};

struct TimerEvent {
  int id = 0;
  friend bool operator==(const TimerEvent&, const TimerEvent&) = default;
};

// The user moved a scroll bar of the canvas.
struct ScrollEvent {
  bool horizontal = false;
  int position = 0;
  friend bool operator==(const ScrollEvent&, const ScrollEvent&) = default;
};

struct CommandEvent {
  int id = 0;
  int notification = 0;
  friend bool operator==(const CommandEvent&, const CommandEvent&) = default;
};

// The program's own, by number. Each window has its own numbers.
struct PrivateEvent {
  int number = 0;
  std::int64_t first = 0;
  std::int64_t second = 0;
  friend bool operator==(const PrivateEvent&, const PrivateEvent&) = default;
};

using Event = std::variant<MouseEvent, WheelEvent, KeyEvent, CharacterEvent, FocusEvent, ResizeEvent, TimerEvent,
                           ScrollEvent, CommandEvent, PrivateEvent>;

}  // namespace fv
