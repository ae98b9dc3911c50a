// How drawn pixels meet those that are there: pen rules for shapes and text, truth tables for blits.
#pragma once

#include <cstdint>

#include "platform/graphics/surface.h"

namespace fv {

// Rows of 32-bit pixels. Cover tells how much of a pixel is drawn on; 255 is the whole.
void drawPixels(std::uint32_t* target, int count, std::uint32_t pixel, std::uint8_t cover, PenRule rule);
void drawPixels(std::uint32_t* target, int count, std::uint32_t pixel, const std::uint8_t* cover, PenRule rule);
void drawPixels(std::uint32_t* target, int count, const std::uint32_t* pixels, const std::uint8_t* cover, PenRule rule);
void blitPixels(std::uint32_t* target, int count, const std::uint32_t* pixels, const std::uint32_t* pattern,
                const std::uint8_t* cover, BlitRule rule);

// Whether a hatch or pattern has its color in that pixel of the device.
bool brushBit(const Brush& brush, int x, int y, const BrushGrid& grid = {1, {}});

// Pixels x to x + count of a row of a 1-bit picture, drawn on with a white or a black pen.
void drawBits(std::uint8_t* row, int x, int count, bool white, PenRule rule);

// Bits of the result, by the truth table of the rule.
std::uint32_t blitBits(std::uint32_t pattern, std::uint32_t source, std::uint32_t there, BlitRule rule);
inline std::uint8_t truthTable(BlitRule rule) { return std::uint8_t(std::uint32_t(rule) >> 16); }
bool readsTarget(BlitRule rule);

}  // namespace fv
