#include "docfile/files/first_styles.h"

#include <string>
#include <utility>

#include "docfile/streams/frame_table_stream.h"
#include "model/objects/attributes.h"
#include "model/objects/object_kinds.h"
#include "model/standard_objects.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/fonts/font_table.h"
#include "text/stories/text_attributes.h"

namespace fv {

namespace {

struct FirstStyle {
  StringId name;
  ObjectKindCode kind;
  std::vector<std::pair<AttributeId, int>> values;
  int contentsLevel = 0;
};

std::vector<FirstStyle> descriptions() {
  using enum AttributeId;
  static constexpr int Point = 20;
  return {
      {StringId::BodyStyle, ObjectKindCode::Text, {}},
      {StringId::HeadingStyle,
       ObjectKindCode::Text,
       {{TextSize, 16 * Point}, {TextStyle, TextStyleFlags::Bold}, {SpaceAboveMode, 1}, {SpaceAboveLength, 12 * Point}},
       1},
      {StringId::CaptionStyle, ObjectKindCode::Text, {{TextSize, 9 * Point}, {TextStyle, TextStyleFlags::Italic}}},
      {StringId::ContentsTitle, ObjectKindCode::Text, {{TextSize, 16 * Point}, {TextStyle, TextStyleFlags::Bold}}},
      {StringId::Contents1st, ObjectKindCode::Text, {{SpaceAboveMode, 1}, {SpaceAboveLength, 4 * Point}}},
      {StringId::Contents2nd, ObjectKindCode::Text, {{LeftIndent, 12 * Point}}},
      {StringId::IndexTitle, ObjectKindCode::Text, {{TextSize, 16 * Point}, {TextStyle, TextStyleFlags::Bold}}},
      {StringId::IndexSeparator,
       ObjectKindCode::Text,
       {{TextStyle, TextStyleFlags::Bold}, {SpaceAboveMode, 1}, {SpaceAboveLength, 8 * Point}}},
      {StringId::IndexSub, ObjectKindCode::Text, {{LeftIndent, 12 * Point}}},
      {StringId::FrameStyle, ObjectKindCode::Box, {{LineWidth, Point}, {FillPattern, int(PatternCode::None)}}},
      {StringId::PanelStyle,
       ObjectKindCode::Box,
       {{LineWidth, 0}, {FillPattern, int(PatternCode::Solid)}, {FillColor, int(BlackValue)}, {FillTint, 10}}},
  };
}

}  // namespace

std::vector<OwnedObject> firstStyles(Publication& publication) {
  if (fontTable().entries.empty()) BuildFontTable(false);
  InitDefaultTextAttributes(publication, true);
  ResetStandardTextObject(publication);
  std::vector<OwnedObject> styles;
  for (const FirstStyle& each : descriptions()) {
    const PageObject* standard = FindObjectOfType(publication.standardObjects, each.kind);
    OwnedObject style = standard ? duplicateObject(*standard) : CreateObject(each.kind);
    MakeNamedStyle(style.get());
    style->name = LoadStringRes(each.name);
    for (const auto& [id, value] : each.values) setAttribute(id, style.get(), value);
    if (TextData* text = style->as<TextData>()) text->contentsLevel = std::int16_t(each.contentsLevel);
    styles.push_back(std::move(style));
  }
  return styles;
}

}  // namespace fv
