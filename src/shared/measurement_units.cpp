#include "shared/measurement_units.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <string>

#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr StringId NoName{};

constexpr MeasurementUnit units[] = {
    {UnitType::None, NoName, NoName, NoName, 0, UnitClass::Number, {}},
    {UnitType::Pixels,
     StringId::UnitPix,
     StringId::UnitPixels,
     StringId::UnitPix,
     0,
     UnitClass::Length,
     {-200, -200, -100, -100, -50}},
    {UnitType::Inches,
     StringId::UnitIn,
     StringId::UnitInches,
     StringId::UnitIn,
     2,
     UnitClass::Length,
     {-2, -1, -1, 2, 4}},
    {UnitType::InchTenths,
     StringId::UnitIn,
     StringId::UnitInches10ths,
     StringId::UnitIn10,
     2,
     UnitClass::Length,
     {-10, -5, 5, 5, 10}},
    {UnitType::Picas,
     StringId::UnitPp,
     StringId::UnitPicas,
     StringId::UnitPp,
     2,
     UnitClass::Length,
     {-24, -12, -6, -6, -6}},
    {UnitType::Points,
     StringId::UnitPt,
     StringId::UnitPoint,
     StringId::UnitPt,
     1,
     UnitClass::Length,
     {-200, -200, -100, -100, -50}},
    {UnitType::Ciceros,
     StringId::UnitCd,
     StringId::UnitCiceros,
     StringId::UnitCd,
     2,
     UnitClass::Length,
     {-24, -12, -6, -6, -6}},
    {UnitType::Didots,
     StringId::UnitD,
     StringId::UnitDidots,
     StringId::UnitD,
     1,
     UnitClass::Length,
     {-200, -200, -100, -100, -50}},
    {UnitType::Millimeters,
     StringId::UnitMm,
     StringId::UnitMillimeters,
     StringId::UnitMm,
     1,
     UnitClass::Length,
     {-100, -50, -50, -10, -10}},
    {UnitType::Centimeters,
     StringId::UnitCm,
     StringId::UnitCentimeters,
     StringId::UnitCm,
     2,
     UnitClass::Length,
     {-10, -5, -5, 5, 10}},
    {UnitType::Meters, StringId::UnitM, StringId::UnitMeters, StringId::UnitM, 3, UnitClass::Length, {}},
    {UnitType::Degrees, StringId::UnitDeg, NoName, StringId::UnitDeg, 1, UnitClass::Angle, {}},
    {UnitType::Count, NoName, NoName, NoName, 0, UnitClass::Number, {}},
    {UnitType::Tenths, NoName, NoName, NoName, 0, UnitClass::Number, {}},
    {UnitType::Hundredths, NoName, NoName, NoName, 0, UnitClass::Number, {}},
    {UnitType::Thousandths, NoName, NoName, NoName, 0, UnitClass::Number, {}},
    {UnitType::Percent, NoName, NoName, NoName, 0, UnitClass::Percentage, {}},
};

constexpr double TwipsInPoint = 20;
constexpr double TwipsInDidot = 21.4304;

// Of the program's units in one that is shown.
std::optional<double> factorOf(UnitType type) {
  switch (type) {
    case UnitType::Inches:
    case UnitType::InchTenths:
      return 1440;
    case UnitType::Millimeters:
      return 56.693;
    case UnitType::Centimeters:
      return 566.93;
    case UnitType::Meters:
      return 56693;
    case UnitType::Points:
      return TwipsInPoint;
    case UnitType::Didots:
      return TwipsInDidot;
    case UnitType::Pixels:
      return 15;
    case UnitType::Degrees:
    case UnitType::Hundredths:
      return 100;
    case UnitType::Tenths:
      return 10;
    case UnitType::Thousandths:
      return 1000;
    default:
      return {};
  }
}

bool isPlain(UnitType type) { return type == UnitType::None || type == UnitType::Count || type == UnitType::Percent; }

// Picas and ciceros have 12 points or didots, shown as hundredths: 3.06 is 3 picas and 6 points.
bool countsInTwelfths(UnitType type) { return type == UnitType::Picas || type == UnitType::Ciceros; }
double smallUnit(UnitType type) { return type == UnitType::Picas ? TwipsInPoint : TwipsInDidot; }

int smallUnitsBehind(float value) { return int((value - std::trunc(value)) * 100 + 0.5f); }

// Settings have called points "p", and so do many who type them.
std::string_view presentName(std::string_view name) {
  return sameText(name, "p") ? LoadStringRes(StringId::UnitPt) : name;
}

int wholeNumber(double value) { return int(std::clamp(value, -2147483599.0, 2147483599.0)); }

// Digits with at most one point. What no float can hold is as large as can be.
float readNumber(std::string_view digits) {
  float value = 0;
  const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), value, std::chars_format::fixed);
  return read.ec == std::errc::result_out_of_range ? std::numeric_limits<float>::max() : value;
}

std::string_view trimBlanks(std::string_view text) {
  while (text.starts_with(' ')) text.remove_prefix(1);
  while (text.ends_with(' ')) text.remove_suffix(1);
  return text;
}

std::string decimalText(double value, int decimals) {
  const double scale = std::pow(10.0, decimals);
  const double rounded = std::round(value * scale) / scale;  // halves away from zero, as people do it
  return fillPattern("%." + std::to_string(decimals) + "f", {rounded == 0 ? 0.0 : rounded});
}

}  // namespace

std::span<const MeasurementUnit> measurementUnits() { return units; }

const MeasurementUnit& FindUnitEntry(UnitType type) {
  const auto unit = std::ranges::find(units, type, &MeasurementUnit::type);
  if (unit != std::end(units)) return *unit;
  ReportInternalError(ErrorCode::FindUnitEntry21135);
  return units[0];
}

std::string_view GetUnitShortName(UnitType type) {
  return type == UnitType::Percent ? "%" : LoadStringRes(FindUnitEntry(type).shortName);
}

std::optional<UnitType> unitByName(std::string_view name) {
  name = presentName(name.substr(0, name.find(' ')));
  for (const MeasurementUnit& unit : units) {
    if (!name.empty() && sameText(name, LoadStringRes(unit.settingName))) return unit.type;
  }
  return {};
}

float TwipsToUnits(int value, UnitType type) {
  if (countsInTwelfths(type)) {
    const int small = int(std::abs(double(value)) / smallUnit(type) + 0.5);
    const float shown = float(small / 12 + (small % 12) / 100.0);
    return value < 0 ? -shown : shown;
  }
  if (isPlain(type)) return float(value);
  if (const auto factor = factorOf(type)) return float(value / *factor);
  ReportInternalError(ErrorCode::TwipsToUnits21170);
  return float(value);
}

int UnitsToTwips(float value, UnitType type) {
  const float amount = std::abs(value);
  double twips = 0;
  if (countsInTwelfths(type)) {
    twips = (std::trunc(amount) * 12.0 + smallUnitsBehind(amount)) * smallUnit(type);
  } else if (isPlain(type)) {
    twips = amount;
  } else if (const auto factor = factorOf(type)) {
    twips = float(amount * *factor + 0.5);  // a float, so that 0.025 points are one twip
  } else {
    ReportInternalError(ErrorCode::UnitsToTwips21173);
  }
  return wholeNumber(value < 0 ? -twips : twips);
}

int ParseUnitNumber(std::string_view text, UnitType type) {
  text = trimBlanks(text);
  if (text.starts_with('+')) text.remove_prefix(1);
  return UnitsToTwips(readNumber(text), type);
}

std::string FormatUnitNumber(int value, UnitType type, int decimals) {
  return decimalText(TwipsToUnits(value, type), decimals);
}

std::string formatMeasure(int value, UnitType type, char separator) {
  std::string text = FormatUnitNumber(value, type, FindUnitEntry(type).decimals);
  const std::size_t point = text.find('.');
  if (point == std::string::npos) return text;
  // 3.10 picas have 10 points, so there both places are needed.
  if (!countsInTwelfths(type) || text.ends_with(".00")) text.erase(text.find_last_not_of('0') + 1);
  if (text.ends_with('.')) text.pop_back();
  if (point < text.size()) text[point] = separator;
  return text;
}

std::string withUnitName(std::string number, UnitType type) {
  const std::string_view name = GetUnitShortName(type);
  if (!name.empty() && type != UnitType::Percent) number += ' ';
  return number += name;
}

TypedMeasure parseMeasure(std::string_view text, UnitType fieldUnit, char separator) {
  const TypedMeasure invalid{0, MeasureFault::Invalid};
  text = trimBlanks(text);
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);

  std::size_t length = 0;
  std::string number;
  for (; length < text.size(); ++length) {
    const char c = text[length];
    const bool isDigit = c >= '0' && c <= '9';
    if (!isDigit && (c != separator || number.find('.') != std::string::npos)) break;
    number += isDigit ? c : '.';
  }
  if (number.find_first_not_of('.') == std::string::npos) return invalid;

  UnitType unit = fieldUnit;
  if (const std::string_view name = presentName(trimBlanks(text.substr(length))); !name.empty()) {
    const auto named =
        std::ranges::find_if(units, [&](const MeasurementUnit& u) { return GetUnitShortName(u.type) == name; });
    if (named == std::end(units) || named->unitClass != FindUnitEntry(fieldUnit).unitClass) return invalid;
    unit = named->type;
  }
  const float value = readNumber(number);
  if (countsInTwelfths(unit) && smallUnitsBehind(value) >= 12) return {0, MeasureFault::SmallUnits};
  return {UnitsToTwips(negative ? -value : value, unit), MeasureFault::None};
}

}  // namespace fv
