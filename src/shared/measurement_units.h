// Units in which users see and type lengths, angles and percentages, against the program's own: 1/1440 inch (twips)
// and hundredths of a degree.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace fv {

enum class StringId : int;

enum class UnitType : int {
  None = 0,
  Inches = 3,
  Millimeters = 4,
  Centimeters = 5,
  Picas = 6,  // 3.06 is 3 picas and 6 points; ciceros and didots alike
  Points = 7,
  Ciceros = 8,
  Didots = 10,
  Meters = 11,
  InchTenths = 12,  // inches with a ruler in tenths
  Degrees = 15,
  Count = 20,
  Tenths = 21,
  Hundredths = 22,
  Thousandths = 23,
  Percent = 25,
  Pixels = 26,
};

// A value typed with a unit goes only into a field of the same class.
enum class UnitClass : int { Number = 100, Length = 101, Angle = 102, Percentage = 103 };

struct MeasurementUnit {
  UnitType type;
  StringId shortName;  // 0: none
  StringId longName;
  int decimals;
  UnitClass unitClass;
  int rulerFigures[5];  // one for each zoom range of the rulers
};

// In the order in which dialogs list them.
std::span<const MeasurementUnit> measurementUnits();
const MeasurementUnit& FindUnitEntry(UnitType type);

std::string_view GetUnitShortName(UnitType type);
std::string_view unitLongName(UnitType type);
int GetUnitDecimals(UnitType type);

// By the short name, in any case and cut at its first blank; "in10" is inches with tenths. None when no unit is
// called so.
std::optional<UnitType> unitByName(std::string_view name);
std::string_view unitSettingName(UnitType type);  // the name that unitByName() knows

float TwipsToUnits(int value, UnitType type);
int UnitsToTwips(float value, UnitType type);  // rounds half away from zero
float TwipsToPicas(int value, UnitType type);
int PicasToTwips(float value, UnitType type);

// With a point, for files.
int ParseUnitNumber(std::string_view text, UnitType type);

// With the user's decimal separator: the number alone, and with the unit's name behind it.
std::string FormatUnitNumber(int value, UnitType type, int decimals);
std::string formatMeasure(int value, UnitType type);

// What a user typed: a number and perhaps a unit's name, which counts in its case.
enum class TypedError { None, Invalid, SmallUnits };  // the last: 12 or more points behind the picas
struct TypedMeasure {
  int value = 0;
  TypedError error = TypedError::None;
};
TypedMeasure parseMeasure(std::string_view text, UnitType fieldUnit);

}  // namespace fv
