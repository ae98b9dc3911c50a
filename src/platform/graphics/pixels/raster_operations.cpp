#include "platform/graphics/pixels/raster_operations.h"

#include <cmath>

namespace fv {

constexpr std::uint32_t Opaque = 0xFF000000;

// All four channels times part / 255, rounded; two channels at a time.
static inline std::uint32_t scaled(std::uint32_t pixel, std::uint32_t part) {
  std::uint32_t even = (pixel & 0xFF00FF) * part + 0x800080, odd = (pixel >> 8 & 0xFF00FF) * part + 0x800080;
  even = (even + (even >> 8 & 0xFF00FF)) >> 8 & 0xFF00FF;
  odd = (odd + (odd >> 8 & 0xFF00FF)) & 0xFF00FF00;
  return even | odd;
}

static inline std::uint32_t over(std::uint32_t there, std::uint32_t pixel) {
  return pixel + scaled(there, 255 - (pixel >> 24));
}

static inline std::uint32_t mixed(std::uint32_t there, std::uint32_t wanted, std::uint8_t cover) {
  return scaled(wanted, cover) + scaled(there, 255 - cover);
}

static inline std::uint32_t drawn(std::uint32_t there, std::uint32_t pixel, std::uint8_t cover, PenRule rule) {
  switch (rule) {
    case PenRule::Copy:
      return over(there, cover == 255 ? pixel : scaled(pixel, cover));
    case PenRule::NotCopy:
      return mixed(there, ~pixel | Opaque, cover);
    // A partly covered pixel takes part of the bits, so that smooth edges vanish too when they are drawn again.
    case PenRule::Mark:
      return there ^ (cover == 255 ? pixel : scaled(pixel, cover));
    case PenRule::NotXor:
      return there ^ (scaled(~pixel | Opaque, cover) & ~Opaque);
    case PenRule::Keep:
      return there;
    case PenRule::Merge:
      return mixed(there, there | pixel, cover);
    case PenRule::White:
      return mixed(there, 0xFFFFFFFF, cover);
  }
  return there;
}

void drawPixels(std::uint32_t* target, int count, std::uint32_t pixel, std::uint8_t cover, PenRule rule) {
  if (rule == PenRule::Copy) {
    if (cover != 255) pixel = scaled(pixel, cover);
    if (pixel >> 24 == 255) {
      std::fill_n(target, count, pixel);
    } else if (pixel) {
      for (int i = 0; i < count; ++i) target[i] = over(target[i], pixel);
    }
    return;
  }
  for (int i = 0; i < count; ++i) target[i] = drawn(target[i], pixel, cover, rule);
}

void drawPixels(std::uint32_t* target, int count, const std::uint32_t* pixels, const std::uint8_t* cover,
                PenRule rule) {
  const bool copies = rule == PenRule::Copy;
  for (int i = 0; i < count; ++i) {
    if (copies && pixels[i] == 0) continue;                     // nearly all of an icon
    if (copies && cover[i] == 255 && pixels[i] >> 24 == 255) {  // nearly all of a picture
      target[i] = pixels[i];
    } else if (cover[i]) {
      target[i] = drawn(target[i], pixels[i], cover[i], rule);
    }
  }
}

void drawPixels(std::uint32_t* target, int count, std::uint32_t pixel, const std::uint8_t* cover, PenRule rule) {
  if (rule == PenRule::Copy && pixel >> 24 == 255) {  // nearly all text
    for (int i = 0; i < count; ++i) {
      if (cover[i] == 255) {
        target[i] = pixel;
      } else if (cover[i]) {
        target[i] = mixed(target[i], pixel, cover[i]);
      }
    }
    return;
  }
  for (int i = 0; i < count; ++i) {
    if (cover[i]) target[i] = drawn(target[i], pixel, cover[i], rule);
  }
}

void blitPixels(std::uint32_t* target, int count, const std::uint32_t* pixels, const std::uint32_t* pattern,
                const std::uint8_t* cover, BlitRule rule) {
  for (int i = 0; i < count; ++i) {
    if (!cover[i] || pixels[i] >> 24 == 0) continue;  // what a picture leaves out takes no part
    target[i] = mixed(target[i], blitBits(pattern[i], pixels[i], target[i], rule) | Opaque, cover[i]);
  }
}

// Lines have whole pixels, however far apart they are.
bool brushBit(const Brush& brush, int x, int y, const BrushGrid& grid) {
  const double dot = std::max(grid.dot, 1.), cell = 8 * dot, thickness = std::round(dot);
  const double right = x + 0.5 - grid.origin.x, down = y + 0.5 - grid.origin.y;
  const auto withinCell = [cell](double place) { return place - std::floor(place / cell) * cell; };
  const auto onLine = [&](double distance) { return withinCell(distance + thickness / 2) < thickness; };
  const double middle = 3.5 * dot;  // of a level or upright line
  switch (brush.style) {
    case BrushStyle::None:
      return false;
    case BrushStyle::Solid:
      return true;
    case BrushStyle::Horizontal:
      return onLine(down - middle);
    case BrushStyle::Vertical:
      return onLine(right - middle);
    case BrushStyle::Falling:
      return onLine(right - down);
    case BrushStyle::Rising:
      return onLine(right + down);
    case BrushStyle::Cross:
      return onLine(right - middle) || onLine(down - middle);
    case BrushStyle::SlantedCross:
      return onLine(right - down) || onLine(right + down);
    case BrushStyle::Pattern:
      return brush.pattern[std::size_t(withinCell(down) / dot) % 8] >> (7 - int(withinCell(right) / dot) % 8) & 1;
  }
  return false;
}

static bool drawnBit(bool there, bool pen, PenRule rule) {
  switch (rule) {
    case PenRule::Copy:
      return pen;
    case PenRule::NotCopy:
      return !pen;
    case PenRule::Mark:
      return there != pen;
    case PenRule::NotXor:
      return there == pen;
    case PenRule::Keep:
      return there;
    case PenRule::Merge:
      return there || pen;
    case PenRule::White:
      return true;
  }
  return there;
}

void drawBits(std::uint8_t* row, int x, int count, bool white, PenRule rule) {
  const std::uint8_t fromWhite = drawnBit(true, white, rule) ? 255 : 0;
  const std::uint8_t fromBlack = drawnBit(false, white, rule) ? 255 : 0;
  const int end = x + count;
  while (x < end) {
    const int next = std::min(end, (x / 8 + 1) * 8);
    const std::uint8_t mask = std::uint8_t(0xFF >> x % 8 & 0xFF << (7 - (next - 1) % 8));
    std::uint8_t& byte = row[x / 8];
    const std::uint8_t drawn = std::uint8_t((byte & fromWhite) | (~byte & fromBlack));
    byte = std::uint8_t((byte & ~mask) | (drawn & mask));
    x = next;
  }
}

std::uint32_t blitBits(std::uint32_t pattern, std::uint32_t source, std::uint32_t there, BlitRule rule) {
  const std::uint8_t table = truthTable(rule);
  std::uint32_t result = 0;
  for (int row = 0; row < 8; ++row) {
    if (table >> row & 1) {
      result |= (row & 4 ? pattern : ~pattern) & (row & 2 ? source : ~source) & (row & 1 ? there : ~there);
    }
  }
  return result;
}

bool readsTarget(BlitRule rule) {
  const std::uint8_t table = truthTable(rule);
  return (table & 0x55) != (table >> 1 & 0x55);
}

}  // namespace fv
