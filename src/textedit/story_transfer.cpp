#include "textedit/story_transfer.h"

#include "model/edit_state.h"
#include "model/text_objects.h"
#include "platform/files/files.h"
#include "shared/attribute_units.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"
#include "text/story_cursor.h"
#include "text/story_flow.h"
#include "text/text_parts.h"

namespace fv {

namespace {

namespace Byte {
constexpr char ParagraphEnd = 26, LineBreak = 27, FieldEnd = 28, Open = 29, Close = 30, Mark = 31;
}

// Codes that are not here say nothing outside the program.
struct NamedCode {
  StoryCode code;
  AttributeId attribute;
};
constexpr NamedCode NamedCodes[] = {
    {StoryCode::TextStart, AttributeId::StoryStart},
    {StoryCode::TabStop, AttributeId::TabStop},
    {StoryCode::TabInterval, AttributeId::TabInterval},
    {StoryCode::Field, AttributeId::TextField},
    {StoryCode::Color, AttributeId::TextColor},
    {StoryCode::Pattern, AttributeId::TextPattern},
    {StoryCode::Tint, AttributeId::TextTint},
    {StoryCode::Font, AttributeId::TextFont},
    {StoryCode::Style, AttributeId::TextStyle},
    {StoryCode::Case, AttributeId::TextCase},
    {StoryCode::Size, AttributeId::TextSize},
    {StoryCode::Shift, AttributeId::CharacterShift},
    {StoryCode::ColumnWidth, AttributeId::ColumnWidth},
    {StoryCode::Slant, AttributeId::Slant},
    {StoryCode::WidthMode, AttributeId::CharacterWidthMode},
    {StoryCode::WidthPercent, AttributeId::CharacterWidth},
    {StoryCode::WidthLength, AttributeId::CharacterWidthLength},
    {StoryCode::LeadingMode, AttributeId::LeadingMode},
    {StoryCode::LeadingPercent, AttributeId::Leading},
    {StoryCode::LeadingLength, AttributeId::LeadingLength},
    {StoryCode::PairKerning, AttributeId::PairKerning},
    {StoryCode::LetterSpacing, AttributeId::LetterSpacing},
    {StoryCode::Alignment, AttributeId::Alignment},
    {StoryCode::Hyphenation, AttributeId::Hyphenation},
    {StoryCode::Bullet, AttributeId::Bullet},
    {StoryCode::DropCap, AttributeId::DropCap},
    {StoryCode::Hyperlink, AttributeId::Hyperlink},
    {StoryCode::Condition, AttributeId::TextCondition},
    {StoryCode::WordSpace, AttributeId::WordSpace},
    {StoryCode::LeastWordSpace, AttributeId::LeastWordSpace},
    {StoryCode::LastLineWordSpace, AttributeId::LastLineWordSpace},
    {StoryCode::HyphenationLeastWord, AttributeId::HyphenationLeastWord},
    {StoryCode::HyphenationLeastStart, AttributeId::HyphenationLeastStart},
    {StoryCode::HyphenationLeastEnd, AttributeId::HyphenationLeastEnd},
    {StoryCode::GreatestWordSpace, AttributeId::GreatestWordSpace},
    {StoryCode::HyphenationZone, AttributeId::HyphenationZone},
    {StoryCode::FirstIndent, AttributeId::FirstLineIndent},
    {StoryCode::LeftIndent, AttributeId::LeftIndent},
    {StoryCode::RightIndent, AttributeId::RightIndent},
    {StoryCode::SpaceBelowPercent, AttributeId::SpaceBelow},
    {StoryCode::SpaceBelowLength, AttributeId::SpaceBelowLength},
    {StoryCode::SpaceBelowMode, AttributeId::SpaceBelowMode},
    {StoryCode::Rotation, AttributeId::TextRotation},
};

std::string record(AttributeId attribute, const std::string& values = {}) {
  return Byte::Open + std::string(GetTextAttributeCode(attribute)) + values + Byte::Close;
}

std::string valueText(AttributeId attribute, int value) {
  const UnitType unit = GetAttributeEntry(FindAttributeEntry(attribute)).horizontal;
  return FormatUnitNumber(value, unit, FindUnitEntry(unit).decimals);
}

// The code at a place with its values; empty when it has no name.
std::string codeText(const StoryWords& words, std::int32_t place) {
  const StoryCode code = codeOf(words[place]);
  const auto named = std::ranges::find(NamedCodes, code, &NamedCode::code);
  if (named == std::end(NamedCodes)) return {};
  if (code == StoryCode::TextStart) return record(named->attribute);
  if (code == StoryCode::Color) {
    return record(named->attribute, std::to_string(std::int32_t(words[place + 1]) << 16 | words[place + 2]));
  }
  const int count = code == StoryCode::LetterSpacing ? 1 : codeArguments(words[place]);
  std::string values;
  for (int i = 1; i <= count && place + i < words.size(); ++i) {
    values += (i > 1 ? " " : "") + valueText(named->attribute, std::int16_t(words[place + i]));
  }
  return record(named->attribute, values);
}

// The words from one place up to another; a field goes without its text.
std::string fileText(const StoryWords& words, std::int32_t first, std::int32_t end) {
  std::string text;
  int length = 0;
  for (std::int32_t i = first; i < end; i += length) {
    const StoryWord word = words[i];
    length = itemLength(word);
    if (!(word & 0x8000)) {
      const bool point = isLetterWord(word) && hyphenMark(word) == HyphenMark::Point;
      if (point) text += {Byte::Mark, '-'};
      text += char(textCharacter(word));
      if (point) text += {Byte::Mark, '0'};
      continue;
    }
    if (const BreakKind kind = breakAt(words, i); endsLine(kind)) {
      const bool endsParagraph = kind == BreakKind::ParagraphEnd || kind == BreakKind::Cut;
      text += endsParagraph ? Byte::ParagraphEnd : Byte::LineBreak;
      continue;
    }
    if (!isCodeWord(word)) continue;
    text += codeText(words, i);
    if (isCode(word, StoryCode::Field) && i + 1 < end) {
      text += Byte::FieldEnd + record(AttributeId::TextField, "0");
      length += words[i + 1];
    }
  }
  return text;
}

std::int32_t textStart(const StoryWords& words) {
  std::int32_t i = 0;
  while (i < words.size() - 1 && !isCode(words[i], StoryCode::TextStart)) i += itemLength(words[i]);
  return i;
}

std::string header(const PageObject& text) {
  const TextData& data = *text.as<TextData>();
  const std::string style = text.name.empty() ? std::string(LoadStringRes(StringId::NoStyle)) : text.name;
  const int page = data.frameFlags & FrameFlags::Overflow ? -data.framePageId.value : shownPage().number.value;
  return record(AttributeId::StoryStyle,
                '"' + latinOfUtf8(style) + "\" " + std::to_string(page) + ',' + std::to_string(text.id.value));
}

// Font, style and size are told for every text, whether it has codes for them or the default ones.
std::string leadingText(PageObject* text) {
  const StoryWords& words = text->as<TextData>()->words;
  const std::int32_t start = textStart(words);
  std::string codes = fileText(words, 0, start);
  const TextReading reading(text);
  const TextAttributes& look = reading->textStart.attributes;
  const std::pair<StoryCode, int> always[] = {
      {StoryCode::Font, look.font}, {StoryCode::Style, look.style}, {StoryCode::Size, look.size}};
  for (const auto& [code, value] : always) {
    bool told = false;
    for (std::int32_t i = 0; i < start; i += itemLength(words[i])) told |= isCode(words[i], code);
    const AttributeId attribute = std::ranges::find(NamedCodes, code, &NamedCode::code)->attribute;
    if (!told) codes += record(attribute, valueText(attribute, value));
  }
  return codes;
}

}  // namespace

std::string WriteStoryText(PageObject* text) {
  if (!text || !text->isText()) return {};
  const StoryWords& words = text->as<TextData>()->words;
  std::int32_t start = textStart(words);
  if (!continuesBlock(text)) {
    return header(*text) + leadingText(text) + fileText(words, start, words.size() - 1);
  }
  // What is in force where a part begins was told in the part before it.
  while (start < words.size() - 1 && breakAt(words, start) != BreakKind::ParagraphStart)
    start += itemLength(words[start]);
  return fileText(words, start, words.size() - 1);
}

int ExportStoryText(PageObject* text, std::string& path) {
  if (!text || !text->isText()) return -1;
  const FramePageId frame = text->as<TextData>()->framePageId;
  const std::vector<PageObject*> texts = framePage(frame) ? StoryFlow(frame).texts() : std::vector{text};
  std::string all;
  for (PageObject* each : texts) {
    const bool insideParagraph = continuesParagraph(each);
    if (insideParagraph && all.ends_with(Byte::ParagraphEnd)) all.pop_back();
    all += WriteStoryText(each);
  }
  const TempFile file = MakeTempFileName();
  const Bytes bytes(reinterpret_cast<const std::uint8_t*>(all.data()), all.size());
  if (file.path.empty() || replaceWholeFile(file.path, bytes) != FileError::None) return -1;
  path = file.path;
  return int(texts.size());
}

}  // namespace fv
