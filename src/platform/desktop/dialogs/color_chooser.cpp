#include "platform/desktop/dialogs/color_chooser.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

namespace fv {
namespace {

constexpr int FullHue = 240;
constexpr int Full = 240;
constexpr int GridColumns = 10;
constexpr int GridRows = 4;
constexpr int StripWidth = 14;
constexpr int StripGap = 6;

constexpr std::array<int, 3> ColorItems = {ColorChooser::Red, ColorChooser::Green, ColorChooser::Blue};
constexpr std::array<int, 3> HueItems = {ColorChooser::Hue, ColorChooser::Saturation, ColorChooser::Light};

// Greys above, below them ten hues: dark, full and pale.
Color gridColor(int column, int row) {
  if (row == 0) {
    const auto grey = std::uint8_t(column * 255 / (GridColumns - 1));
    return {grey, grey, grey};
  }
  constexpr int lights[] = {0, 72, 120, 186};
  return colorOf({column * FullHue / GridColumns, Full, lights[row]});
}

Rect gridCell(const Rect& area, int column, int row) {
  const auto at = [](int from, int size, int index, int count) { return from + size * index / count; };
  return {at(area.left, area.width(), column, GridColumns), at(area.top, area.height(), row, GridRows),
          at(area.left, area.width(), column + 1, GridColumns), at(area.top, area.height(), row + 1, GridRows)};
}

// The field of hues and saturations, and the strip of lights.
Rect fieldOf(const Rect& area) { return {area.left, area.top, area.right - StripWidth - StripGap, area.bottom}; }
Rect stripOf(const Rect& area) { return {area.right - StripWidth, area.top, area.right, area.bottom}; }

int along(int place, int from, int size, int last) {
  return std::clamp((place - from) * (last + 1) / std::max(1, size), 0, last);
}

int numberIn(const Control& field, int last) {
  const std::string text = field.text();
  int value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return std::clamp(value, 0, last);
}

template <class ColorAt>
void paintColors(Surface& surface, const Rect& place, const ColorAt& colorAt) {
  Image picture = Image::create(std::max(1, place.width() / 2), std::max(1, place.height() / 2), 32);
  for (int y = 0; y < picture.height(); ++y)
    for (int x = 0; x < picture.width(); ++x)
      picture.setColor(x, y, colorAt(double(x) / picture.width(), double(y) / picture.height()));
  surface.image(place, picture, {0, 0, picture.width(), picture.height()});
}

// A ring that is seen on every color.
void paintMark(Surface& surface, PointF center) {
  for (const auto& [radius, color] : {std::pair{5., Black}, std::pair{4., White}}) {
    Path ring;
    ring.addEllipse({center.x - radius, center.y - radius, center.x + radius, center.y + radius});
    surface.path(ring, {.color = color}, Brush::none());
  }
}

}  // namespace

HueColor hueColor(Color color) {
  const int most = std::max({color.red, color.green, color.blue}),
            least = std::min({color.red, color.green, color.blue});
  const int sum = most + least, span = most - least;
  HueColor result;
  result.light = (sum * Full + 255) / (2 * 255);
  if (span == 0) return result;
  result.saturation = int(std::lround(double(span) * Full / (sum <= 255 ? sum : 510 - sum)));
  const double sector = most == color.red     ? double(color.green - color.blue) / span
                        : most == color.green ? 2 + double(color.blue - color.red) / span
                                              : 4 + double(color.red - color.green) / span;
  result.hue = (int(std::lround(sector * FullHue / 6)) + FullHue) % FullHue;
  return result;
}

Color colorOf(const HueColor& color) {
  const double light = double(color.light) / Full, saturation = double(color.saturation) / Full;
  const double span = (1 - std::abs(2 * light - 1)) * saturation;
  const auto part = [&](double shift) {
    const double sector = std::fmod(double(color.hue) * 6 / FullHue + shift, 6);
    const double share = std::clamp(std::abs(sector - 3) - 1, 0., 1.);
    return std::uint8_t(std::lround(255 * std::clamp(light + span * (share - 0.5), 0., 1.)));
  };
  return {part(0), part(4), part(2)};
}

void ColorChooser::setColor(Color color) { show(color, hueColor(color), false, false); }

void ColorChooser::opening(Dialog dialog) {
  dialog_ = dialog;
  for (const int id : {Hue, Saturation, Light, Red, Green, Blue}) dialog.item(id).limitText(3);
  show(color_, hueColor(color_), false, false);
}

void ColorChooser::show(Color color, const HueColor& hue, bool typedParts, bool typedHue) {
  color_ = color;
  hue_ = hue;
  if (!dialog_) return;
  const auto write = [&](const std::array<int, 3>& ids, const std::array<int, 3>& values) {
    for (std::size_t i = 0; i < ids.size(); ++i) {
      const Control field = dialog_.item(ids[i]);
      const std::string text = std::to_string(values[i]);
      if (field.text() != text) field.setText(text);
    }
  };
  const bool before = std::exchange(busy_, true);
  if (!typedParts) write(ColorItems, {color.red, color.green, color.blue});
  if (!typedHue) write(HueItems, {hue.hue, hue.saturation, hue.light});
  busy_ = before;
  for (const int id : {Sample, AllColors, CommonColors}) dialog_.item(id).repaint();
}

void ColorChooser::command(Dialog dialog, int id, int notification) {
  if (busy_ || notification != Changed) return;
  const auto value = [&](int item, int last) { return numberIn(dialog.item(item), last); };
  if (std::ranges::find(ColorItems, id) != ColorItems.end()) {
    const Color color{std::uint8_t(value(Red, 255)), std::uint8_t(value(Green, 255)), std::uint8_t(value(Blue, 255))};
    show(color, hueColor(color), true, false);
  } else if (std::ranges::find(HueItems, id) != HueItems.end()) {
    const HueColor hue{value(Hue, FullHue - 1), value(Saturation, Full), value(Light, Full)};
    show(colorOf(hue), hue, false, true);
  }
}

void ColorChooser::paint(Dialog dialog, int id, Surface& surface) const {
  const Size size{dialog.item(id).rect().width() - 2, dialog.item(id).rect().height() - 2};
  const Rect area{0, 0, size.width, size.height};
  if (id == Sample) surface.fillRect(area, Brush::solid(color_));
  if (id == CommonColors)
    for (int row = 0; row < GridRows; ++row)
      for (int column = 0; column < GridColumns; ++column) {
        const Rect cell = gridCell(area, column, row);
        const Color color = gridColor(column, row);
        surface.fillRect(cell, Brush::solid(color));
        if (color == color_) paintMark(surface, {(cell.left + cell.right) / 2., (cell.top + cell.bottom) / 2.});
      }
  if (id != AllColors) return;
  const Rect field = fieldOf(area), strip = stripOf(area);
  paintColors(surface, field, [](double x, double y) {
    return colorOf({int(x * FullHue), int((1 - y) * Full), Full / 2});
  });
  paintColors(surface, strip, [&](double, double y) {
    return colorOf({hue_.hue, hue_.saturation, int((1 - y) * Full)});
  });
  const auto mark = [](int value, int last, int from, int length) { return from + double(value) * length / last; };
  paintMark(surface, {mark(hue_.hue, FullHue, field.left, field.width()),
                      mark(Full - hue_.saturation, Full, field.top, field.height())});
  paintMark(surface, {(strip.left + strip.right) / 2., mark(Full - hue_.light, Full, strip.top, strip.height())});
}

bool ColorChooser::pickAt(int id, Point place, const Rect& area) {
  if (id == CommonColors) {
    const int column = along(place.x, area.left, area.width(), GridColumns - 1);
    setColor(gridColor(column, along(place.y, area.top, area.height(), GridRows - 1)));
    return true;
  }
  HueColor hue = hue_;
  if (id == AllColors) {
    const Rect field = fieldOf(area);
    hue.hue = along(place.x, field.left, field.width(), FullHue - 1);
    hue.saturation = Full - along(place.y, field.top, field.height(), Full);
    if (hue.light == 0 || hue.light == Full) hue.light = Full / 2;  // else nothing would change
  } else {
    hue.light = Full - along(place.y, area.top, area.height(), Full);
  }
  show(colorOf(hue), hue, false, false);
  return true;
}

bool ColorChooser::mouse(Dialog dialog, const MouseEvent& event) {
  constexpr int strip = -1;
  const auto inside = [&](int id) {
    const Rect rect = dialog.item(id).rect();
    return Rect{rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1};
  };
  if (event.action == MouseAction::Press && event.button == MouseButton::Left) {
    dragged_ = 0;
    for (const int id : {CommonColors, AllColors})
      if (dialog.item(id).isVisible() && inside(id).contains(event.position)) dragged_ = id;
    if (dragged_ == AllColors && event.position.x >= fieldOf(inside(AllColors)).right) dragged_ = strip;
  } else if (event.action != MouseAction::Move || !event.isDown(MouseButton::Left)) {
    dragged_ = 0;
  }
  return dragged_ != 0 && pickAt(dragged_, event.position, inside(dragged_ == strip ? int(AllColors) : dragged_));
}

}  // namespace fv
