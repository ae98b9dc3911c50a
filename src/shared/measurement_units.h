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
  Pixels = 26,  // 96 to an inch whatever the screen, or a Web page would change with it
};

// A value typed with a unit goes only into a field of the same class.
enum class UnitClass : int { Number = 100, Length = 101, Angle = 102, Percentage = 103 };

struct MeasurementUnit {
  UnitType type;
  StringId shortName;  // typed and shown behind a value
  StringId longName;
  StringId settingName;  // the short name, unless another unit has the same
  int decimals;
  UnitClass unitClass;
  int rulerFigures[5];  // one for each zoom range of the rulers
};

std::span<const MeasurementUnit> measurementUnits();  // in the order of lists
const MeasurementUnit& FindUnitEntry(UnitType type);
std::string_view GetUnitShortName(UnitType type);

// By its setting name in any case, cut at the first blank; none when no unit is called so.
std::optional<UnitType> unitByName(std::string_view name);

// As it is shown: the number and how many decimals it has. Halves are rounded away from zero on the way back.
float TwipsToUnits(int value, UnitType type);
int UnitsToTwips(float value, UnitType type);

// For files: with a point and all the decimals asked for.
int ParseUnitNumber(std::string_view text, UnitType type);
std::string FormatUnitNumber(int value, UnitType type, int decimals);

// For users: "12.5", and "12.5 mm" with the unit's name. Decimals that say nothing are left out.
std::string formatMeasure(int value, UnitType type, char separator);
std::string withUnitName(std::string number, UnitType type);

// What a user typed: a number and perhaps a unit's name, whose case counts.
enum class MeasureFault { None, Invalid, SmallUnits };  // the last: 12 points or more behind the picas
struct TypedMeasure {
  int value = 0;
  MeasureFault fault = MeasureFault::None;
};
TypedMeasure parseMeasure(std::string_view text, UnitType fieldUnit, char separator);

}  // namespace fv
