#include "shared/attribute_units.h"

#include <algorithm>
#include <array>

#include "shared/attribute_ids.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/program_state.h"
#include "shared/session.h"

namespace fv {

namespace {

constexpr AttributeEntry entries[] = {
    {AttributeId::TextSize, 1, UnitType::Points, UnitType::None, "p"},
    {AttributeId::CharacterWidth, 1, UnitType::Percent, UnitType::None, "w"},
    {AttributeId::CharacterWidthLength, 1, UnitType::Points, UnitType::None, "wv"},
    {AttributeId::CharacterWidthMode, 1, UnitType::Count, UnitType::None, "wm"},
    {AttributeId::ColumnWidth, 1, UnitType::Inches, UnitType::None, "m"},
    {AttributeId::Alignment, 1, UnitType::Count, UnitType::None, "a"},
    {AttributeId::Leading, 1, UnitType::Percent, UnitType::None, "l"},
    {AttributeId::LeadingLength, 1, UnitType::Points, UnitType::None, "lv"},
    {AttributeId::LeadingMode, 1, UnitType::Count, UnitType::None, "lm"},
    {AttributeId::SpaceBelow, 1, UnitType::Percent, UnitType::None, "is"},
    {AttributeId::SpaceBelowLength, 1, UnitType::Points, UnitType::None, "iv"},
    {AttributeId::SpaceBelowMode, 1, UnitType::Count, UnitType::None, "im"},
    {AttributeId::TextFont, 1, UnitType::Count, UnitType::None, "f"},
    {AttributeId::TextRotation, 1, UnitType::Degrees, UnitType::None, "r"},
    {AttributeId::CharacterShift, 1, UnitType::Points, UnitType::None, "v"},
    {AttributeId::Slant, 1, UnitType::Degrees, UnitType::None, "sl"},
    {AttributeId::LetterSpacing, 1, UnitType::Percent, UnitType::None, "t"},
    {AttributeId::ListedText, 1, UnitType::Count, UnitType::None, ""},
    {AttributeId::TextColor, 1, UnitType::Count, UnitType::None, "c"},
    {AttributeId::SecondTextColor, 1, UnitType::Count, UnitType::None, ""},
    {AttributeId::TextPattern, 1, UnitType::Hundredths, UnitType::None, "pt"},
    {AttributeId::TextTint, 1, UnitType::Percent, UnitType::None, "pc"},
    {AttributeId::TextStyle, 1, UnitType::Count, UnitType::None, "s"},
    {AttributeId::TextCase, 1, UnitType::Count, UnitType::None, "tc"},
    {AttributeId::FirstLineIndent, 1, UnitType::Inches, UnitType::Inches, "if"},
    {AttributeId::LeftIndent, 1, UnitType::Inches, UnitType::Inches, "il"},
    {AttributeId::RightIndent, 1, UnitType::Inches, UnitType::Inches, "ir"},
    {AttributeId::LeastWordSpace, 1, UnitType::Percent, UnitType::None, "ms"},
    {AttributeId::WordSpace, 1, UnitType::Percent, UnitType::None, "os"},
    {AttributeId::GreatestWordSpace, 1, UnitType::Percent, UnitType::None, "hs"},
    {AttributeId::LastLineWordSpace, 1, UnitType::Percent, UnitType::None, "ll"},
    {AttributeId::HyphenationZone, 1, UnitType::Percent, UnitType::None, "hz"},
    {AttributeId::HyphenationLeastWord, 1, UnitType::Count, UnitType::None, "wl"},
    {AttributeId::HyphenationLeastStart, 1, UnitType::Count, UnitType::None, "pr"},
    {AttributeId::HyphenationLeastEnd, 1, UnitType::Count, UnitType::None, "sf"},
    {AttributeId::Hyphenation, 1, UnitType::Count, UnitType::None, "hy"},
    {AttributeId::PairKerning, 1, UnitType::Points, UnitType::None, "k"},
    {AttributeId::StoryStyle, 3, UnitType::Count, UnitType::None, "b"},
    {AttributeId::StoryStart, 0, UnitType::Count, UnitType::None, "e"},
    {AttributeId::TextField, 3, UnitType::Count, UnitType::None, "d"},
    {AttributeId::TabStop, 2, UnitType::Count, UnitType::None, "ta"},
    {AttributeId::TabInterval, 1, UnitType::Count, UnitType::None, "td"},
    {AttributeId::Bullet, 6, UnitType::Count, UnitType::None, "bu"},
    {AttributeId::Hyperlink, 1, UnitType::Count, UnitType::None, "ur"},
    {AttributeId::TextCondition, 1, UnitType::Count, UnitType::None, "h"},
    {AttributeId::DropCap, 4, UnitType::Count, UnitType::None, "dc"},
    {AttributeId::LineKind, 1, UnitType::Count, UnitType::None, ""},
    {AttributeId::LineWidth, 1, UnitType::Points, UnitType::None, ""},
    {AttributeId::LinePattern, 1, UnitType::Hundredths, UnitType::None, ""},
    {AttributeId::LineTint, 1, UnitType::Percent, UnitType::None, ""},
    {AttributeId::ShapeLineKind, 1, UnitType::Count, UnitType::None, ""},
    {AttributeId::ShapeLineWidth, 1, UnitType::Points, UnitType::None, ""},
    {AttributeId::ShapeCornerKind, 1, UnitType::Count, UnitType::None, ""},
    {AttributeId::CornerRadius, 1, UnitType::Points, UnitType::None, ""},
    {AttributeId::ShapeLinePattern, 1, UnitType::Hundredths, UnitType::None, ""},
    {AttributeId::ShapeLineTint, 1, UnitType::Percent, UnitType::None, ""},
    {AttributeId::FillPattern, 1, UnitType::Hundredths, UnitType::None, ""},
    {AttributeId::FillTint, 1, UnitType::Percent, UnitType::None, ""},
    {AttributeId::PictureRotation, 1, UnitType::Degrees, UnitType::None, ""},
    {AttributeId::PictureColor, 3, UnitType::Count, UnitType::None, ""},
    {AttributeId::PictureTint, 1, UnitType::Percent, UnitType::None, ""},
    {AttributeId::MarginBox, 0, UnitType::Count, UnitType::None, ""},
    {AttributeId::ViewZoom, 0, UnitType::Percent, UnitType::None, ""},
    {AttributeId::PageMeasure, 0, UnitType::Inches, UnitType::Inches, ""},
};

struct AttributeUnits {
  std::array<UnitPair, std::size(entries)> units;
  UnitPair paper;
  UnitPair web{UnitType::Pixels, UnitType::Pixels};

  AttributeUnits() {
    std::ranges::transform(entries, units.begin(), [](const AttributeEntry& entry) {
      return UnitPair{entry.horizontal, entry.vertical};
    });
  }
  UnitPair& of(PublishingMode mode) { return mode == PublishingMode::Web ? web : paper; }
};

AttributeUnits& attributeUnits() { return session().part<AttributeUnits>(); }

template <class Field, class Value>
int findEntry(Field field, const Value& wanted) {
  const auto entry = std::ranges::find(entries, wanted, field);
  return entry != std::end(entries) ? int(entry - entries) + 1 : -1;
}

}  // namespace

int FindAttributeEntry(AttributeId attribute) { return findEntry(&AttributeEntry::attribute, attribute); }

int FindAttributeCode(std::string_view code) { return code.empty() ? -1 : findEntry(&AttributeEntry::code, code); }

AttributeEntry GetAttributeEntry(int index) {
  if (index < 1 || index > int(std::size(entries))) return {};
  AttributeEntry entry = entries[index - 1];
  const UnitPair& units = attributeUnits().units[index - 1];
  entry.horizontal = units.horizontal;
  entry.vertical = units.vertical;
  return entry;
}

std::string_view GetTextAttributeCode(AttributeId attribute) {
  const int index = FindAttributeEntry(attribute);
  return index > 0 ? entries[index - 1].code : std::string_view();
}

UnitType GetAttributeUnit(Axis axis, AttributeId attribute) {
  if (axis == Axis::Both) ReportInternalError(ErrorCode::GetAttributeUnit21131);
  const AttributeEntry entry = GetAttributeEntry(FindAttributeEntry(attribute));
  return axis == Axis::Vertical ? entry.vertical : entry.horizontal;
}

void SetAttributeUnitById(AttributeId attribute, Axis axis, UnitPair units) {
  const int index = FindAttributeEntry(attribute);
  if (index < 0) return;
  UnitPair& kept = attributeUnits().units[index - 1];
  if (axis != Axis::Vertical) kept.horizontal = units.horizontal;
  if (axis == Axis::Vertical || axis == Axis::Both) kept.vertical = units.vertical;
}

void SetMeasurementAttributeUnits(UnitPair page, std::optional<UnitType> textSize, std::optional<UnitType> lineWidth) {
  const auto setAll = [](std::initializer_list<AttributeId> attributes, UnitType unit) {
    for (const AttributeId attribute : attributes) SetAttributeUnitById(attribute, Axis::Both, {unit, unit});
  };
  SetAttributeUnitById(AttributeId::PageMeasure, Axis::Both, page);
  setAll({AttributeId::ColumnWidth, AttributeId::FirstLineIndent, AttributeId::LeftIndent, AttributeId::RightIndent},
         page.horizontal);
  if (textSize) setAll({AttributeId::TextSize}, *textSize);
  if (lineWidth) setAll({AttributeId::LineWidth, AttributeId::ShapeLineWidth, AttributeId::CornerRadius}, *lineWidth);
}

static UnitPair unitsByName(std::string_view horizontal, std::string_view vertical) {
  return {unitByName(horizontal).value_or(UnitType::Inches), unitByName(vertical).value_or(UnitType::Inches)};
}

void SetDefaultUnits(std::string_view paperX, std::string_view paperY, std::string_view webX, std::string_view webY,
                     PublishingMode mode) {
  if (!paperX.empty() && !paperY.empty()) keepDefaultUnits(PublishingMode::Paper, unitsByName(paperX, paperY));
  if (!webX.empty() && !webY.empty()) keepDefaultUnits(PublishingMode::Web, unitsByName(webX, webY));
  SetMeasurementAttributeUnits(defaultUnits(mode));
}

UnitPair defaultUnits(PublishingMode mode) { return attributeUnits().of(mode); }

void keepDefaultUnits(PublishingMode mode, UnitPair units) { attributeUnits().of(mode) = units; }

std::string FormatAttributeValue(Axis axis, AttributeId attribute, int value) {
  return formatMeasure(value, GetAttributeUnit(axis, attribute), programState().decimalSeparator);
}

std::string_view GetAttributeUnitName(Axis axis, AttributeId attribute) {
  return GetUnitShortName(GetAttributeUnit(axis, attribute));
}

std::string FormatUnitValue(AttributeId attribute, Axis axis, int value) {
  return withUnitName(FormatAttributeValue(axis, attribute, value), GetAttributeUnit(axis, attribute));
}

}  // namespace fv
