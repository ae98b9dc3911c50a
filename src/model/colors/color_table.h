// The publication's named colors, and the search for their use.
#pragma once

#include <array>
#include <string>

#include "model/types.h"

namespace fv {

class ObjectChain;
struct Publication;

enum class ColorKind : std::uint16_t { Plain = 1, Cmyk = 2, Pantone = 4 };

struct ColorTableEntry {
  std::string name;  // at most 29 characters; empty: the entry is free
  ColorValue color = BlackValue;
  std::uint32_t inkWord = 0;
  ColorKind colorKind = ColorKind::Plain;
  std::int16_t pantoneValue = -1;
  friend bool operator==(const ColorTableEntry&, const ColorTableEntry&) = default;
};

struct ColorTable {
  static constexpr int Register = 0;
  static constexpr int BlackEntry = 1;
  static constexpr int WhiteEntry = 2;
  static constexpr int WebText = 3;
  static constexpr int FirstUserEntry = 4;
  static constexpr int Size = 61;

  std::array<ColorTableEntry, Size> entries;
  KeptImage image;

  ColorTable();
  int usedCount() const;
  int freeEntry() const;  // from the users' colors on; -1 none
};

int FindColorEntry(const ColorTable& table, ColorValue color);
int FormatColorEntryName(const ColorTable& table, std::string& name);
bool AddColorEntry(ColorTable& table, ColorValue color, const std::string& name);
void AddWebTextColor(ColorTable& table);
void addFirstColors(ColorTable& table);  // those that a new publication begins with

// No replacement: whether the color is used.
bool ReplaceColorInObjects(ColorValue color, const ColorValue* replacement, ObjectChain& objects);
bool ReplaceColorEverywhere(Publication& publication, ColorValue color, const ColorValue* replacement);

ColorValue ResolveColor(const Publication& publication, ColorValue color);  // the one that is painted
ColorValue HexTextToColor(const std::string& text);

}  // namespace fv
