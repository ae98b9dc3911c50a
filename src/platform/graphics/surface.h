// The one thing that every drawer draws into: a picture, a page of PostScript, a printed page, a metafile or a record
// of calls. Pens, brushes and fonts are values that travel with each call.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "platform/graphics/image.h"
#include "platform/graphics/region.h"
#include "platform/graphics/types.h"

namespace fv {

enum class PenStyle { None, Solid, Dotted, Dashed, DashDotted, DashDoubleDotted };
enum class PenEnd { Flat, Square, Round };
enum class PenJoin { Miter, Bevel, Round };

// A line covers the pixels right of and below its points, without the last one, as if it ran from pixel to pixel: one
// from (10, 5) to (20, 5) with a width of 1 covers ten pixels of row 5. Wider ones grow alike on both sides, the odd
// pixel going right and down.
struct Pen {
  PenStyle style = PenStyle::Solid;
  Color color = Black;
  double width = 1;  // device pixels; 0 is the thinnest line of the device
  PenEnd end = PenEnd::Flat;
  PenJoin join = PenJoin::Miter;
  static Pen none() { return {PenStyle::None}; }
  friend bool operator==(const Pen&, const Pen&) = default;
};

enum class BrushStyle { None, Solid, Horizontal, Vertical, Falling, Rising, Cross, SlantedCross, Pattern };

// Hatches and patterns repeat every 8 dots of the surface's grid; a tint for paper is better a solid light color.
struct Brush {
  BrushStyle style = BrushStyle::Solid;
  Color color = Black;
  Color background = White.withAlpha(0);     // between the lines of a hatch or the set pixels of a pattern
  std::array<std::uint8_t, 8> pattern = {};  // 8 rows, the highest bit leftmost; set pixels take the color
  static Brush none() { return {BrushStyle::None}; }
  static Brush solid(Color color) { return {BrushStyle::Solid, color}; }
  friend bool operator==(const Brush&, const Brush&) = default;
};

struct BrushGrid {
  double dot = 0;  // side of a dot in device pixels; 0: that of a plain screen, on paper too
  PointF origin;   // where a cell of 8 x 8 begins
};

// How a drawn pixel meets the one below it. What NotXor and Mark draw is gone exactly when it is drawn again.
enum class PenRule {
  NotCopy = 4,
  Mark = 7,  // exclusive or of the whole pixel with its alpha: for pictures that hold nothing but marks
  NotXor = 10,
  Keep = 11,
  Copy = 13,
  Merge = 15,
  White = 16
};

// Raster operation of a blit; the byte in bits 16 to 23 is its truth table over pattern, source and destination. Any
// other value with such a table works too. Paper cannot be read back: there, rules that need it do what they do on
// white.
enum class BlitRule : std::uint32_t {
  Blackness = 0x00000042,
  DestinationInvert = 0x00550009,
  PatternInvert = 0x005A0049,
  SourceAnd = 0x008800C6,
  SourceInvert = 0x00660046,
  NotSourceInvert = 0x00990066,
  MaskedPattern = 0x00A20E09,
  PatternThroughSource = 0x00B8074A,  // the pattern where the source is black, the rest stays
  SourceCopy = 0x00CC0020,            // lays a picture over what is there, by its alpha
  SourcePaint = 0x00EE0086,
  PatternCopy = 0x00F00021,
  Whiteness = 0x00FF0062,
};

struct BlitStyle {
  BlitRule rule = BlitRule::SourceCopy;
  Color foreground = Black;  // for the black pixels of a picture of 1 bit
  Color background = White;  // for its white ones; alpha 0 leaves them out
  Brush pattern = Brush::solid(Black);
  bool smooth = true;  // when the size changes; else each pixel becomes a block
};

struct Font {
  std::string family = "Liberation Serif";
  double size = 12;       // height of the em in device pixels
  double widthScale = 1;  // width of the letters against their natural width
  int weight = 400;       // 400 regular, 700 bold
  bool italic = false;
  double angle = 0;  // degrees, counter-clockwise
  double slant = 0;  // degrees that upright strokes lean to the right
  friend bool operator==(const Font&, const Font&) = default;
};

struct DeviceFacts {
  Size size;   // drawable area in device pixels
  Rect paper;  // the whole sheet, seen from the drawable area; a picture is its own sheet
  double dotsPerInchX = 96;
  double dotsPerInchY = 96;
  bool color = true;
  bool takesPostScript = false;
  double fineness = 1;  // real pixels of the screen along one of these

  // How much larger than on a plain screen a drawing of the interface is made.
  double interfaceScale() const { return std::max(1., dotsPerInchX / 96) * fineness; }
};

enum class ClipMode { Intersect, Exclude };

enum class LabelAlign { Left, Center, Right };

struct LabelStyle {
  LabelAlign align = LabelAlign::Left;
  bool wrap = false;       // else one line, shortened with an ellipsis
  bool mnemonics = false;  // "&" underlines the next character
  bool bold = false;
  double sizeStep = 0;  // pixels above or below the interface font
};

class Surface {
 public:
  virtual ~Surface() = default;

  virtual DeviceFacts facts() const = 0;

  // Keeps clip, mapping, pen rule and grid as they are now; the level to give back to restore, counted from 1.
  // Restoring drops the levels above too; 0 does nothing.
  virtual int save() = 0;
  virtual void restore(int level) = 0;

  // Clips by rectangles lie on whole pixels. Two outlines in one path with FillRule::Alternate clip to their exclusive
  // or.
  virtual void clipRect(const RectF& rect, ClipMode mode = ClipMode::Intersect) = 0;
  virtual void clipPath(const Path& path, FillRule rule, ClipMode mode = ClipMode::Intersect) = 0;
  virtual void clipRegion(const Region& region) = 0;  // device pixels, whatever the mapping
  // The clip that a saved level keeps, 0 the whole device. All else and the levels stay.
  virtual void resetClip(int level) = 0;
  virtual Rect clipBox() const = 0;                    // bounds of what can be drawn, in the coordinates of the calls
  virtual bool isVisible(const Rect& rect) const = 0;  // false when the clip leaves nothing of it

  // From the coordinates of the calls to device pixels; identity at the start. Only the widths of pens are not mapped.
  virtual void setMapping(const Matrix& matrix) = 0;
  virtual Matrix mapping() const = 0;

  // Pen rule of all shapes and text that follow.
  virtual void setRule(PenRule rule) = 0;
  virtual PenRule rule() const = 0;

  // Who shows a page larger, or moves it, gives another grid, so that hatches grow and move with it.
  virtual void setBrushGrid(const BrushGrid& grid) = 0;
  virtual BrushGrid brushGrid() const = 0;

  virtual void path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule = FillRule::Alternate) = 0;
  virtual void polygon(std::span<const PointF> points, const Pen& pen, const Brush& brush,
                       FillRule rule = FillRule::Alternate);
  virtual void polyline(std::span<const PointF> points, const Pen& pen);
  void line(PointF from, PointF to, const Pen& pen);
  virtual void rectangle(const RectF& rect, const Pen& pen, const Brush& brush);  // the pen stays inside
  void fillRect(const RectF& rect, const Brush& brush);

  // A part of a picture fills the target; a target whose right lies left of its left, or bottom above top, mirrors it.
  virtual void image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style = {}) = 0;
  // Only where the mask (1 bit, as large as the picture) is white.
  virtual void maskedImage(const RectF& target, const Image& picture, const Image& mask, const Rect& source) = 0;
  // A blit without a picture.
  virtual void patternBlit(const RectF& target, const Brush& pattern, BlitRule rule) = 0;

  // The baseline starts at the point; each character moves the pen by its own advance, in the units of the font's size.
  virtual void text(PointF baseline, std::u32string_view characters, std::span<const double> advances, const Font& font,
                    Color color) = 0;

  // Interface text in the interface font, UTF-8, centred vertically.
  virtual void label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style = {}) = 0;
  virtual Size labelSize(std::string_view text, const LabelStyle& style = {}, int maxWidth = 0) const = 0;

  // Raw PostScript in device pixels, y down, from the top left of the printable area. False where it is not taken.
  virtual bool postScript(std::string_view code) = 0;
};

}  // namespace fv
