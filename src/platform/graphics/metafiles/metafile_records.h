// Windows metafiles, plain or placeable, and enhanced metafiles, record by record. Files may be damaged or hostile:
// what readMetafile gives has only records that lie within it.
#pragma once

#include <optional>
#include <string>

#include "platform/files/bytes.h"
#include "platform/graphics/types.h"

namespace fv {

enum class MetafileKind { Plain, Placeable, Enhanced };

// Records of enhanced metafiles.
enum class Emr : std::uint32_t {
  Header = 1,
  PolyBezier = 2,
  Polygon = 3,
  Polyline = 4,
  PolyBezierTo = 5,
  PolylineTo = 6,
  PolyPolyline = 7,
  PolyPolygon = 8,
  SetWindowExtEx = 9,
  SetWindowOrgEx = 10,
  SetViewportExtEx = 11,
  SetViewportOrgEx = 12,
  SetBrushOrgEx = 13,
  Eof = 14,
  SetPixelV = 15,
  SetMapperFlags = 16,
  SetMapMode = 17,
  SetBkMode = 18,
  SetPolyFillMode = 19,
  SetRop2 = 20,
  SetStretchBltMode = 21,
  SetTextAlign = 22,
  SetColorAdjustment = 23,
  SetTextColor = 24,
  SetBkColor = 25,
  OffsetClipRgn = 26,
  MoveToEx = 27,
  SetMetaRgn = 28,
  ExcludeClipRect = 29,
  IntersectClipRect = 30,
  ScaleViewportExtEx = 31,
  ScaleWindowExtEx = 32,
  SaveDc = 33,
  RestoreDc = 34,
  SetWorldTransform = 35,
  ModifyWorldTransform = 36,
  SelectObject = 37,
  CreatePen = 38,
  CreateBrushIndirect = 39,
  DeleteObject = 40,
  AngleArc = 41,
  Ellipse = 42,
  Rectangle = 43,
  RoundRect = 44,
  Arc = 45,
  Chord = 46,
  Pie = 47,
  SelectPalette = 48,
  CreatePalette = 49,
  SetPaletteEntries = 50,
  ResizePalette = 51,
  RealizePalette = 52,
  ExtFloodFill = 53,
  LineTo = 54,
  ArcTo = 55,
  PolyDraw = 56,
  SetArcDirection = 57,
  SetMiterLimit = 58,
  BeginPath = 59,
  EndPath = 60,
  CloseFigure = 61,
  FillPath = 62,
  StrokeAndFillPath = 63,
  StrokePath = 64,
  FlattenPath = 65,
  WidenPath = 66,
  SelectClipPath = 67,
  AbortPath = 68,
  GdiComment = 70,
  FillRgn = 71,
  FrameRgn = 72,
  InvertRgn = 73,
  PaintRgn = 74,
  ExtSelectClipRgn = 75,
  BitBlt = 76,
  StretchBlt = 77,
  MaskBlt = 78,
  PlgBlt = 79,
  SetDibitsToDevice = 80,
  StretchDibits = 81,
  ExtCreateFontIndirectW = 82,
  ExtTextOutA = 83,
  ExtTextOutW = 84,
  PolyBezier16 = 85,
  Polygon16 = 86,
  Polyline16 = 87,
  PolyBezierTo16 = 88,
  PolylineTo16 = 89,
  PolyPolyline16 = 90,
  PolyPolygon16 = 91,
  PolyDraw16 = 92,
  CreateMonoBrush = 93,
  CreateDibPatternBrushPt = 94,
  ExtCreatePen = 95,
  PolyTextOutA = 96,
  PolyTextOutW = 97,
  SetIcmMode = 98,
  SmallTextOut = 108,
  AlphaBlend = 114,
  SetLayout = 115,
  TransparentBlt = 116,
  GradientFill = 118,
};

// Records of Windows metafiles. The low byte tells the call, the high byte its number of words.
enum class Wmf : std::uint16_t {
  Eof = 0x0000,
  SaveDc = 0x001E,
  RealizePalette = 0x0035,
  SetPalEntries = 0x0037,
  CreatePalette = 0x00F7,
  SetBkMode = 0x0102,
  SetMapMode = 0x0103,
  SetRop2 = 0x0104,
  SetRelAbs = 0x0105,
  SetPolyFillMode = 0x0106,
  SetStretchBltMode = 0x0107,
  SetTextCharExtra = 0x0108,
  RestoreDc = 0x0127,
  InvertRegion = 0x012A,
  PaintRegion = 0x012B,
  SelectClipRegion = 0x012C,
  SelectObject = 0x012D,
  SetTextAlign = 0x012E,
  ResizePalette = 0x0139,
  DibCreatePatternBrush = 0x0142,
  SetLayout = 0x0149,
  DeleteObject = 0x01F0,
  CreatePatternBrush = 0x01F9,
  SetBkColor = 0x0201,
  SetTextColor = 0x0209,
  SetTextJustification = 0x020A,
  SetWindowOrg = 0x020B,
  SetWindowExt = 0x020C,
  SetViewportOrg = 0x020D,
  SetViewportExt = 0x020E,
  OffsetWindowOrg = 0x020F,
  OffsetViewportOrg = 0x0211,
  LineTo = 0x0213,
  MoveTo = 0x0214,
  OffsetClipRgn = 0x0220,
  FillRegion = 0x0228,
  SetMapperFlags = 0x0231,
  SelectPalette = 0x0234,
  CreatePenIndirect = 0x02FA,
  CreateFontIndirect = 0x02FB,
  CreateBrushIndirect = 0x02FC,
  Polygon = 0x0324,
  Polyline = 0x0325,
  ScaleWindowExt = 0x0410,
  ScaleViewportExt = 0x0412,
  ExcludeClipRect = 0x0415,
  IntersectClipRect = 0x0416,
  Ellipse = 0x0418,
  FloodFill = 0x0419,
  Rectangle = 0x041B,
  SetPixel = 0x041F,
  FrameRegion = 0x0429,
  AnimatePalette = 0x0436,
  TextOut = 0x0521,
  PolyPolygon = 0x0538,
  ExtFloodFill = 0x0548,
  RoundRect = 0x061C,
  PatBlt = 0x061D,
  Escape = 0x0626,
  CreateRegion = 0x06FF,
  Arc = 0x0817,
  Pie = 0x081A,
  Chord = 0x0830,
  BitBlt = 0x0922,
  DibBitBlt = 0x0940,
  ExtTextOut = 0x0A32,
  StretchBlt = 0x0B23,
  DibStretchBlt = 0x0B41,
  SetDibToDev = 0x0D33,
  StretchDib = 0x0F43,
};

// A record as it stands in the file: its type and size first (enhanced), or its size in words and its type.
struct MetafileRecord {
  std::uint32_t type = 0;
  Bytes bytes;
};

class Metafile {
 public:
  MetafileKind kind = MetafileKind::Enhanced;

  // Placeable: the picture's box in its own units. Enhanced: what is drawn, in pixels of the reference device; there
  // right and bottom lie inside.
  Rect bounds;
  int unitsPerInch = 1440;  // placeable only

  // Enhanced only.
  Rect frame;  // the whole picture in hundredths of a millimetre
  Size device{1920, 1080};
  Size deviceMillimeters{508, 286};
  std::string description;
  std::uint16_t handles = 1;  // pens, brushes and other objects that are alive at a time, and one more

  // Width and height in hundredths of a millimetre; nothing for a plain one, which names no size.
  Size physicalSize() const;

  // The records one after the other; an enhanced metafile's header is the first.
  Bytes records() const { return records_; }
  std::size_t recordCount() const { return recordCount_; }
  // Moves the position on; none at the end.
  std::optional<MetafileRecord> next(std::size_t& position) const;
  bool holdsOnlyBitmaps() const;  // an enhanced one into which a program has put a photo

  void append(Bytes record);
  void append(Emr type, Bytes parameters);  // padded to 4 bytes
  void append(Wmf type, Bytes parameters);  // padded to 2 bytes

 private:
  std::vector<std::uint8_t> records_;
  std::size_t recordCount_ = 0;
};

// None when the bytes are no metafile, or a record does not hold together.
std::optional<Metafile> readMetafile(Bytes file);

// The kind that the first bytes promise.
std::optional<MetafileKind> detectMetafile(Bytes start);

// The whole file; header and sizes are made anew, and a missing last record is added. Nothing when it would pass the
// format's limits.
std::vector<std::uint8_t> writeMetafile(const Metafile& metafile);

}  // namespace fv
