#include <gtest/gtest.h>

#include "shared/attribute_ids.h"
#include "shared/attribute_units.h"
#include "shared/program_state.h"
#include "shared/session.h"

namespace fv {

TEST(Measurement, TypedValues) {
  const auto invalid = MeasureFault::Invalid;
  const struct {
    std::string_view text;
    UnitType unit;
    int value;
    MeasureFault fault = MeasureFault::None;
  } cases[] = {
      {"1", UnitType::Inches, 1440},
      {"10 mm", UnitType::Inches, 567},
      {" 2,54cm ", UnitType::Inches, 1440},
      {"10", UnitType::Didots, 214},
      {"10 pix", UnitType::Inches, 150},
      {"12 pt", UnitType::Inches, 240},
      {"12 p", UnitType::Inches, 240},
      {"-0,5", UnitType::Points, -10},
      {"0,025", UnitType::Points, 1},
      {"+,5", UnitType::Inches, 720},
      {"3,11 pp", UnitType::Inches, 940},
      {"3,06", UnitType::Picas, 840},
      {"1", UnitType::Ciceros, 257},
      {"3,12 pp", UnitType::Inches, 0, MeasureFault::SmallUnits},
      {"45", UnitType::Degrees, 4500},
      {"80%", UnitType::Percent, 80},
      {"7,9", UnitType::Count, 7},
      {"99999999999999999999999999999999999999999999", UnitType::Inches, 2147483599},
      {"", UnitType::Inches, 0, invalid},
      {"-", UnitType::Inches, 0, invalid},
      {",", UnitType::Inches, 0, invalid},
      {"1,2,3", UnitType::Inches, 0, invalid},
      {"1.5", UnitType::Inches, 0, invalid},
      {"12IN", UnitType::Inches, 0, invalid},
      {"12 in in", UnitType::Inches, 0, invalid},
      {"12 deg", UnitType::Inches, 0, invalid},
  };
  for (const auto& c : cases) {
    const TypedMeasure typed = parseMeasure(c.text, c.unit, ',');
    EXPECT_EQ(typed.value, c.value) << c.text;
    EXPECT_EQ(typed.fault, c.fault) << c.text;
  }
}

TEST(Measurement, ShownValues) {
  const struct {
    int value;
    UnitType unit;
    std::string_view text;
  } cases[] = {
      {1440, UnitType::Inches, "1 in"},   {180, UnitType::Inches, "0,13 in"}, {-7087, UnitType::Millimeters, "-125 mm"},
      {250, UnitType::Points, "12,5 pt"}, {1450, UnitType::Picas, "6,01 pp"}, {1000, UnitType::Picas, "4,02 pp"},
      {1640, UnitType::Picas, "6,10 pp"}, {1440, UnitType::Picas, "6 pp"},    {-1, UnitType::Inches, "0 in"},
      {80, UnitType::Percent, "80%"},     {150, UnitType::Pixels, "10 pix"},  {4550, UnitType::Degrees, "45,5 deg"},
  };
  for (const auto& c : cases) EXPECT_EQ(withUnitName(formatMeasure(c.value, c.unit, ','), c.unit), c.text);
  EXPECT_EQ(FormatUnitNumber(250, UnitType::Points, 3), "12.500");
  EXPECT_EQ(ParseUnitNumber("12.500", UnitType::Points), 250);
}

TEST(AttributeUnits, FollowTheModeAndTheSettings) {
  Session session;
  programState().decimalSeparator = ',';
  EXPECT_EQ(FormatUnitValue(AttributeId::TextSize, Axis::Single, 210), "10,5 pt");
  EXPECT_EQ(FormatUnitValue(AttributeId::LineTint, Axis::Single, 80), "80%");

  SetDefaultUnits("MM", "cm", "pix", "nonsense", PublishingMode::Paper);
  EXPECT_EQ(FormatUnitValue(AttributeId::PageMeasure, Axis::Horizontal, 567), "10 mm");
  EXPECT_EQ(GetAttributeUnit(Axis::Vertical, AttributeId::PageMeasure), UnitType::Centimeters);
  EXPECT_EQ(GetAttributeUnit(Axis::Single, AttributeId::LeftIndent), UnitType::Millimeters);
  EXPECT_EQ(defaultUnits(PublishingMode::Web), (UnitPair{UnitType::Pixels, UnitType::Inches}));

  SetDefaultUnits("", "", "", "", PublishingMode::Web);
  EXPECT_EQ(GetAttributeUnitName(Axis::Horizontal, AttributeId::PageMeasure), "pix");
  SetMeasurementAttributeUnits({}, UnitType::Millimeters);
  EXPECT_EQ(GetAttributeUnit(Axis::Single, AttributeId::TextSize), UnitType::Millimeters);
  EXPECT_EQ(GetAttributeUnit(Axis::Single, AttributeId::LineWidth), UnitType::Points);
}

TEST(AttributeUnits, LetterCodes) {
  Session session;
  EXPECT_EQ(GetAttributeEntry(FindAttributeCode("pc")).attribute, AttributeId::TextTint);
  EXPECT_EQ(GetAttributeEntry(FindAttributeCode("p")).attribute, AttributeId::TextSize);
  EXPECT_EQ(GetAttributeEntry(FindAttributeEntry(AttributeId::Bullet)).valueCount, 6);
  EXPECT_EQ(GetTextAttributeCode(AttributeId::LineKind), "");
  EXPECT_EQ(FindAttributeCode(""), -1);
  EXPECT_EQ(FindAttributeEntry(AttributeId::FillColor), -1);
}

}  // namespace fv
