// The unit in which each attribute is shown and typed, and the letters that name attributes in tagged text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "shared/attribute_ids.h"
#include "shared/measurement_units.h"
#include "shared/publishing_mode.h"

namespace fv {

enum class Axis : int { Horizontal = 0, Vertical = 1, Both = 2, Single = 3 };

struct AttributeEntry {
  AttributeId attribute;
  int valueCount;       // 0 to 6
  UnitType horizontal;  // also the unit of a single value
  UnitType vertical;
  std::string_view code;  // one or two small letters, or none
};

// Entries count from 1; their units are those of the moment. -1: no such attribute.
int FindAttributeEntry(AttributeId attribute);
AttributeEntry GetAttributeEntry(int index);
int FindAttributeCode(std::string_view code);
std::string_view GetTextAttributeCode(AttributeId attribute);

struct UnitPair {
  UnitType horizontal = UnitType::Inches;
  UnitType vertical = UnitType::Inches;
  friend bool operator==(const UnitPair&, const UnitPair&) = default;
};

UnitType GetAttributeUnit(Axis axis, AttributeId attribute);
void SetAttributeUnitById(AttributeId attribute, Axis axis, UnitPair units);

// For rulers, page dialogs, column widths and indents; where given, also for text sizes and for lines and corners.
void SetMeasurementAttributeUnits(UnitPair page, std::optional<UnitType> textSize = {},
                                  std::optional<UnitType> lineWidth = {});

// Paper and Web publishing keep units of their own; two empty names leave a pair as it is, unknown ones mean inches.
// The pair of the mode is applied.
void SetDefaultUnits(std::string_view paperX, std::string_view paperY, std::string_view webX, std::string_view webY,
                     PublishingMode mode);
UnitPair defaultUnits(PublishingMode mode);
void keepDefaultUnits(PublishingMode mode, UnitPair units);

// As the user sees it: the number alone, its unit, and both.
std::string FormatAttributeValue(Axis axis, AttributeId attribute, int value);
std::string_view GetAttributeUnitName(Axis axis, AttributeId attribute);
std::string FormatUnitValue(AttributeId attribute, Axis axis, int value);

}  // namespace fv
