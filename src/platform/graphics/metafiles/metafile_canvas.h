// What the records of both kinds of metafiles draw with: pens, brushes and fonts in logical units, mapped onto a
// surface.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/graphics/surface.h"

namespace fv {

struct LogicalPen {
  PenStyle style = PenStyle::Solid;
  Color color = Black;
  double width = 0;  // logical units
  PenEnd end = PenEnd::Round;
  PenJoin join = PenJoin::Round;
  bool insideFrame = false;
};

struct LogicalBrush {
  Brush brush = Brush::solid(White);
  std::shared_ptr<const Image> tile;  // in place of the brush
};

struct LogicalFont {
  double height = 0;  // above 0 of a line, below 0 of the em, 0 the usual one
  double width = 0;   // of an average letter; 0: as the font has it
  double angle = 0;   // degrees, counter-clockwise
  int weight = 400;
  bool italic = false;
  bool underline = false;
  bool strikeOut = false;
  bool symbol = false;
  std::string family;
};

struct PlacedText;
struct LogicalText {
  PointF at;
  std::u32string characters;
  std::vector<double> advances;  // logical units; empty: as the font has them
  RectF box;
  bool fillsBox = false;
  bool clipsToBox = false;
};

class MetafileCanvas {
 public:
  // Text stands left of, across (6) or right of its point, below, above or on it; 1 moves the point on.
  enum Align : unsigned { MovesPoint = 1, Right = 2, Center = 6, Bottom = 8, Baseline = 24 };
  enum MapMode { Text = 1, LowMetric, HighMetric, LowEnglish, HighEnglish, Twips, Isotropic, Anisotropic };
  enum class ArcKind { Open, Chord, Pie, FromPoint };
  enum class ClipBy { Intersect = 1, Union, ExclusiveOr, Exclude, Replace };

  struct State {
    Matrix world;
    int mapMode = Text;
    PointF windowOrigin, viewportOrigin;
    PointF windowExtent{1, 1}, viewportExtent{1, 1};
    LogicalPen pen;
    LogicalBrush brush;
    LogicalFont font;
    Color textColor = Black;
    Color backColor = White;
    bool opaque = true;  // gaps of hatches, and behind text
    FillRule fillRule = FillRule::Alternate;
    int rule = 13;  // how pens and brushes meet what is there: a truth table of both, counted from 1
    unsigned align = 0;
    double extraSpacing = 0;  // logical units after each character
    double extraBlank = 0;    // and after each blank
    bool clockwiseArcs = false;
    PointF point;
    int level = 0;              // of the surface, below this state
    std::size_t firstClip = 0;  // in the list of all clips
    std::size_t clips = 0;      // that hold
  };
  State now;
  bool boxesTakeEdges = true;  // a rectangle's right and bottom line lie on its sides, else one pixel before

  // The matrix leads from the pixels of the device that the metafile was made for to the surface's coordinates.
  MetafileCanvas(Surface& surface, const Matrix& deviceToSurface, PointF pixelsPerMillimeter);
  ~MetafileCanvas();
  MetafileCanvas(const MetafileCanvas&) = delete;
  MetafileCanvas& operator=(const MetafileCanvas&) = delete;

  Matrix toSurface() const;
  PointF lengthOfPixels(PointF device) const;  // in logical units
  void setMapMode(int mode);

  bool save();
  bool restore(int level);  // below 0 counted from the last one

  // In logical units. While an outline is gathered, shapes join it and nothing is drawn.
  void draw(const Path& shape, bool stroke, bool fill);
  // Goes on from the point, where the path begins, and moves it to the end.
  void drawOn(const Path& line);
  void drawRect(const RectF& rect, double radiusX = 0, double radiusY = 0);
  void drawEllipse(const RectF& rect);
  void drawArc(const RectF& ellipse, PointF from, PointF to, ArcKind kind);
  void drawText(const LogicalText& text);
  void drawImage(const RectF& target, const Image& picture, const Rect& source, std::uint32_t rule);
  void drawMasked(const RectF& target, const Image& picture, const Image& mask, const Rect& source);
  void fillRect(const RectF& target, std::uint32_t rule);  // a blit of the brush alone
  void setPixel(PointF at, Color color);
  void fillRegion(const Path& region, const LogicalBrush& brush);
  void invertRegion(const Path& region);
  // Only its edge, so wide inside.
  void frameRegion(const Path& region, const LogicalBrush& brush, PointF width);

  void beginOutline();
  void endOutline() { gathering_ = false; }
  void closeFigure();
  void widenOutline();  // becomes the area that the pen would cover
  void drawOutline(bool stroke, bool fill);
  bool clipToOutline(ClipBy by);
  void dropOutline();

  void clipRect(const RectF& rect, ClipMode mode);
  bool clipDevice(const Path& pixels, ClipBy by);
  void resetClip();
  bool moveClip(PointF by);  // logical units

 private:
  struct Clip {
    Path outline;  // in the surface's coordinates
    FillRule rule;
    ClipMode mode;
  };
  void narrow(Clip clip);
  void remember(Clip clip);
  bool clip(const Path& outline, FillRule rule, ClipBy by);
  double pixel() const;  // one of the device, in the surface's coordinates
  Pen surfacePen() const;
  Brush surfaceBrush() const;
  RectF frame(const RectF& rect) const;
  void add(const Path& outline, bool stroke, bool fill);
  void addOn(const Path& outline);
  void paint(const Path& outline, Pen pen, bool fill);
  void fillTiles(const Path& outline, const Image& tile);
  void addLetters(const PlacedText& text);
  void drawRules(const PlacedText& text);
  template <class Blit>
  void onTarget(const RectF& target, const Blit& blit);

  PointF pageScale() const;
  void putImage(const RectF& target, const Image& picture, const Rect& source, BlitRule rule);
  Surface& drawn();  // for all that comes now

  struct HeldMask {
    RectF target;
    Image mask;
    Rect source;
    Matrix place;
    State state;
  };
  Surface& surface_;
  std::optional<HeldMask> held_;
  Matrix deviceToSurface_;
  PointF pixelsPerMillimeter_;
  Matrix before_;  // the surface's own mapping
  int base_;
  std::vector<State> levels_;
  std::vector<Clip> clips_;
  Path outline_;  // in the surface's coordinates
  bool gathering_ = false;
  bool widened_ = false;
};

}  // namespace fv
