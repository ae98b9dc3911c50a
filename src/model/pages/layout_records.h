// The guides of a page or a frame: margins, columns, ruler guides and grid, as data; and the record that the layout
// operations work on now.
#pragma once

#include <array>

#include "model/types.h"

namespace fv {

struct ObjectList;

inline constexpr int GuideUnused = -32767;
inline constexpr int MaxColumns = 20;
inline constexpr int MaxRulerGuides = 50;  // of each direction

enum class GuideKind : std::int32_t {
  None = 10000,
  Margins = 10010,
  LeftColumnEdge = 10032,
  Gutter = 10033,
  RightColumnEdge = 10034,
  HorizontalRuler = 10045,
  VerticalRuler = 10046,
  ZeroPoint = 10047,
  ColumnGuidesSwitch = 10057,
  RulerGuidesSwitch = 10058,
  ColumnTop = 10067,
  ColumnBottom = 10068,
  GridSwitch = 10080,
  Other = 10081,
};

struct ColumnEntry {
  std::int16_t entryWord = 30;
  std::int32_t top = GuideUnused;
  std::int32_t width = 0;
  std::int32_t bottom = GuideUnused;
  std::array<std::int32_t, 3> kept{};  // carried with the entry
  friend bool operator==(const ColumnEntry&, const ColumnEntry&) = default;
};

// Between column k and column k + 1.
struct GutterGuide {
  std::int32_t firstLine = GuideUnused;
  std::int32_t secondLine = GuideUnused;
  friend bool operator==(const GutterGuide&, const GutterGuide&) = default;
};

// What a page and a frame page both have, and what is exchanged when another frame's layout comes into force.
struct LayoutBlocks {
  Rect margins{GuideUnused, GuideUnused, GuideUnused, GuideUnused};  // of a frame page: its box
  std::int32_t leftColumnEdge = GuideUnused;
  std::int32_t rightColumnEdge = GuideUnused;
  std::array<GutterGuide, MaxColumns - 1> gutters;  // used from 0 on without holes
  std::array<ColumnEntry, 30> columns;              // the first 20 belong to columns
  friend bool operator==(const LayoutBlocks&, const LayoutBlocks&) = default;
};

struct LayoutRecord : LayoutBlocks {
  std::int32_t gridSpacingX = 120;
  std::int32_t gridSpacingY = 120;
  std::array<std::int32_t, MaxRulerGuides> horizontalGuides;
  std::array<std::int32_t, MaxRulerGuides> verticalGuides;
  Point gridOrigin;
  std::int32_t unitLengthX = 480;
  std::int32_t divisionsX = 1;
  std::int32_t unitLengthY = 480;
  std::int32_t divisionsY = 1;
  KeptImage image;

  LayoutRecord() {
    horizontalGuides.fill(GuideUnused);
    verticalGuides.fill(GuideUnused);
  }
  friend bool operator==(const LayoutRecord& a, const LayoutRecord& b);  // without the image

  LayoutBlocks& blocks() { return *this; }
  const LayoutBlocks& blocks() const { return *this; }
};

// The page list whose layout is worked on, and its record; usually the page shown.
struct LayoutTarget {
  ObjectList* list = nullptr;
  LayoutRecord* record = nullptr;
};
LayoutTarget& layoutTarget();
LayoutRecord* currentLayout();

void SetLayoutTargetList(ObjectList* list);
LayoutRecord* SelectLayoutRecord(ObjectList* list);
// Both at once, and back at the end.
class LayoutScope {
 public:
  explicit LayoutScope(ObjectList* list);
  ~LayoutScope();
  LayoutScope(const LayoutScope&) = delete;
  LayoutScope& operator=(const LayoutScope&) = delete;

 private:
  LayoutTarget before_;
};

// These change the current record; without one they do nothing.
void SetGridSpacing(int x, int y);
int SetMarginBox(int left, int top, int right, int bottom);
void SetGridBlock(int originX, int originY, int unitLengthX, int divisionsX, int unitLengthY, int divisionsY);

struct ColumnSettings {
  std::uint32_t count = 1;
  std::uint32_t gutter = 240;
};
ColumnSettings DefaultColumnSettings();

// In the order in which margins are remembered.
struct Margins {
  std::uint32_t right = 0;
  std::uint32_t left = 0;
  std::uint32_t top = 0;
  std::uint32_t bottom = 0;
};

// Of the pages of a paper publication; read and kept with the settings.
struct RememberedMargins {
  Margins margins{1080, 1080, 1080, 1080};
};
Margins& rememberedMargins();
inline Margins GetRememberedMargins() { return rememberedMargins(); }

int ColumnWidth(int count, int gutter);
int CountLayoutGuides();  // the number of columns
int GutterWidth(int count);
void ClampMarginsToArea(Margins& margins, const Rect& area);
void ClampColumnSettings(ColumnSettings& settings);
void LayOutEqualColumns(ColumnSettings* settings, bool keep);
void RecomputeColumnEntries(int width, bool keep, int mode);

// Left and right side of a column of any record.
struct ColumnSides {
  int left = 0;
  int right = 0;
};
int countColumns(const LayoutBlocks& layout);
ColumnSides columnSides(const LayoutBlocks& layout, int column);

}  // namespace fv
