// Writes records of either kind of metafile from shapes in device pixels, and only those settings that change.
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "platform/graphics/metafiles/metafile_records.h"
#include "platform/graphics/pixels/image_operations.h"
#include "platform/graphics/surface.h"

namespace fv {

class MetafileWriter {
 public:
  static std::unique_ptr<MetafileWriter> create(MetafileKind kind, Size size, double dotsPerInch);
  virtual ~MetafileWriter() = default;

  enum class Setting { PenRule, FillRule, BackMode, BackColor, TextColor, TextAlign };
  void set(Setting setting, std::uint32_t value);

  // Wide lines are solid, with round ends and corners.
  virtual void usePen(const Pen& pen) = 0;
  virtual void useBrush(const Brush& brush) = 0;
  virtual void useFont(const Font& font, double averageWidth, bool symbol) = 0;

  virtual bool takesCurves() const = 0;  // and clips of any outline
  // All contours of a filled outline are closed.
  virtual void outline(const Path& pixels, bool stroke, bool fill) = 0;
  virtual bool takesText(std::u32string_view characters, bool symbol) const = 0;
  virtual void text(PointF baseline, std::u32string_view characters, std::span<const double> advances) = 0;
  virtual void bitmap(const RectF& pixels, const std::vector<std::uint8_t>& packed, Size size, BlitRule rule) = 0;
  virtual void patternBlit(const RectF& pixels, BlitRule rule) = 0;

  virtual void save() = 0;
  void restore();  // to the last save; settings and objects are chosen anew
  virtual void clipRect(const Rect& pixels) = 0;
  virtual void clipOutline(const Path& pixels) = 0;  // contours that lie in each other leave holes

  Metafile finish();

 protected:
  explicit MetafileWriter(MetafileKind kind) { metafile_.kind = kind; }

  enum class Slot { Pen, Brush, Font };
  // Makes the object that the record's fields describe, unless there is one, and selects it.
  void select(Slot slot, std::uint32_t createRecord, const std::vector<std::uint8_t>& fields);

  virtual void putSetting(Setting setting, std::uint32_t value) = 0;
  virtual void putObject(std::uint32_t createRecord, std::uint16_t number, const std::vector<std::uint8_t>& fields) = 0;
  virtual void putSelection(std::uint16_t number) = 0;
  virtual void putRestore() = 0;

  int units(double pixels) const;
  // Rounded so that a long line does not drift.
  std::vector<int> steps(std::span<const double> advances) const;

  Metafile metafile_;
  double unitsPerPixel_ = 1;
  int firstObject_ = 0;

 private:
  std::map<Setting, std::uint32_t> settings_;
  std::map<Slot, std::uint16_t> selected_;
  std::map<std::pair<std::uint32_t, std::vector<std::uint8_t>>, std::uint16_t> objects_;
};

}  // namespace fv
