#include "exchange/texts/rtf_looks.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "exchange/texts/imported_styles.h"
#include "model/doors.h"
#include "model/publication.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/doors.h"
#include "text/fonts/font_table.h"
#include "text/stories/code_interpreter.h"
#include "text/stories/text_attributes.h"

namespace fv {

static std::int16_t within(std::int64_t value, int least, int greatest) {
  return std::int16_t(std::clamp<std::int64_t>(value, least, greatest));
}
static constexpr int FarthestIndent = 32000, GreatestSpace = 20000;

RtfLooks::RtfLooks(const std::optional<ImportedStyle>& inPlace, std::shared_ptr<ImportedStyles> styles)
    : keepsLook_(!inPlace), styles_(std::move(styles)), base_(inPlace ? inPlace->look : defaultText().attributes) {
  if (!inPlace) return;
  plainLetters.style = base_.style;
  plainShape.alignment = TextAlignment(base_.alignment);
  plainShape.tabs = inPlace->tabs;
  plainShape.above = std::int16_t(inPlace->spaceAbove);
}

// ---- Tab stops

static void addStop(TabTable& tabs, TabStop stop) {
  if (tabs.count >= TabTable::MaxStops) return;
  const auto end = tabs.stops.begin() + tabs.count++;
  const auto place =
      std::find_if(tabs.stops.begin(), end, [&](const TabStop& each) { return each.position >= stop.position; });
  std::move_backward(place, end, end + 1);
  *place = stop;
}

TabTable tabsOf(const RtfShape& shape) {
  TabTable tabs = shape.tabs;
  const bool hangs = shape.firstIndent < 0 && shape.leftIndent > 0;
  const bool hasStop = std::any_of(tabs.stops.begin(), tabs.stops.begin() + tabs.count,
                                   [&](const TabStop& stop) { return stop.position == shape.leftIndent; });
  if (hangs && !hasStop) addStop(tabs, {shape.leftIndent});
  return tabs;
}

// ---- Words

bool RtfLooks::apply(const RtfWord& word, const RtfToken& token, RtfLetters& letters, RtfShape& shape) {
  const std::int32_t number = token.number;
  const auto setBit = [&](auto& bits) {
    bits = std::remove_reference_t<decltype(bits)>(number ? bits | word.value : bits & ~word.value);
  };
  const auto length = [number] { return within(number, -FarthestIndent, FarthestIndent); };
  switch (word.action) {
    case RtfAction::PlainLetters:
      letters = plainLetters;
      return true;
    case RtfAction::Font:
      letters.font = number;
      return true;
    case RtfAction::Size:
      letters.halfPoints = within(number, 8, 500);
      return true;
    case RtfAction::StyleBit:
      setBit(letters.style);
      return true;
    case RtfAction::NoUnderline:
      letters.style &= std::int16_t(~TextStyleFlags::Underline);
      return true;
    case RtfAction::Case:
      letters.letterCase = number ? TextCase(word.value) : TextCase::Normal;
      return true;
    case RtfAction::Color:
      letters.color = number;
      return true;
    case RtfAction::Spacing:
      letters.spacing = within(std::int64_t(number) * word.value, -FarthestIndent, FarthestIndent);
      return true;
    case RtfAction::Shift:
      letters.shift = within(std::int64_t(number) * word.value, -5000, 5000);
      return true;
    case RtfAction::Raised:
      letters.raised = std::int8_t(number ? word.value : 0);
      return true;
    case RtfAction::Hidden:
      setBit(letters.hidden);
      return true;

    case RtfAction::PlainParagraph:
      shape = plainShape;
      return true;
    case RtfAction::InTable:
      shape.inTable = true;
      return true;
    case RtfAction::Style:
      shape.style = number;
      return true;
    case RtfAction::Alignment:
      shape.alignment = TextAlignment(word.value);
      if (!keepsLook_ && shape.alignment != TextAlignment::Right && shape.alignment != TextAlignment::Centered)
        shape.alignment = plainShape.alignment;
      return true;
    case RtfAction::FirstIndent:
      shape.firstIndent = length();
      return true;
    case RtfAction::LeftIndent:
      shape.leftIndent = within(number, 0, FarthestIndent);
      return true;
    case RtfAction::RightIndent:
      shape.rightIndent = within(number, 0, FarthestIndent);
      return true;
    case RtfAction::SpaceAbove:
      if (keepsLook_) shape.above = within(number, 0, GreatestSpace);
      return true;
    case RtfAction::SpaceBelow:
      shape.below = within(number, -GreatestSpace, GreatestSpace);
      return true;
    case RtfAction::LineSpacing:
      shape.lineSpacing = length();
      return true;
    case RtfAction::LineSpacingIsMultiple:
      shape.spacingIsMultiple = number != 0;
      return true;
    case RtfAction::TabStop:
      nextStop_.position = length();
      addStop(shape.tabs, nextStop_);
      nextStop_ = {};
      return true;
    case RtfAction::TabKind:
      nextStop_.kind = TabKind(word.value);
      return true;
    case RtfAction::TabLeader:
      nextStop_.leader = std::uint8_t(word.value);
      return true;
    case RtfAction::TabInterval:
      plainShape.tabs.interval = shape.tabs.interval = within(number, 1, FarthestIndent);
      return true;
    case RtfAction::HyphenationZone:
      hyphenationZone = number;
      return true;
    case RtfAction::DefaultFont:
      usualFont = number;
      return true;
    default:
      return false;
  }
}

// ---- Attributes

static void setLineSpacing(const RtfShape& shape, TextAttributes& look) {
  static constexpr int Automatic = 120, OldAutomatic = 1000;
  const int spacing = shape.lineSpacing;
  // At least so much: lines of larger letters need more.
  const bool isLeast = spacing > 0 && !shape.spacingIsMultiple;
  const bool automatic = spacing == 0 || spacing == OldAutomatic || (isLeast && spacing <= look.size * Automatic / 100);
  look.leadingMode = automatic || shape.spacingIsMultiple;
  look.leadingPercent = std::int16_t(automatic ? Automatic : shape.spacingIsMultiple ? std::abs(spacing) / 2 : 120);
  if (!look.leadingMode) look.leadingLength = std::int16_t(std::abs(spacing));
}

TextAttributes RtfLooks::of(const RtfLetters& letters, const RtfShape& shape) {
  TextAttributes look = base_;
  look.style = letters.style;
  look.alignment = std::int16_t(shape.alignment);
  if (keepsLook_) {
    look.size = std::int16_t(letters.halfPoints * 10);
    look.color = color(letters.color);
    const Font& wanted = font(letters.font);
    if (const auto face = wanted.face ? wanted.face : font(usualFont).face) look.font = *face;
    look.letterCase = std::int16_t(letters.letterCase);
    look.shift = letters.shift;
    look.letterSpacing = within(std::int64_t(letters.spacing) * 100 / look.size, -50, 200);
    look.letterSpacingMode = 1;
    look.firstIndent = shape.firstIndent;
    look.leftIndent = shape.leftIndent;
    look.rightIndent = shape.rightIndent;
    look.spaceBelowMode = 1;
    look.spaceBelowLength = shape.below;
    setLineSpacing(shape, look);
  }
  if (hyphenationZone >= 0) look.hyphenationZone = within(std::int64_t(hyphenationZone) * 100 / look.size, 1, 1000);
  if (letters.raised) {
    look.shift = std::int16_t(look.shift - letters.raised * look.size / 3);
    look.size = std::int16_t(look.size * 2 / 3);
  }
  updateEffectiveValues(look);
  return look;
}

// ---- Tables of the document

const RtfLooks::Font& RtfLooks::font(std::int32_t number) const {
  static const Font None;
  const auto found = fonts_.find(number < 0 ? usualFont : number);
  return found == fonts_.end() ? None : found->second;
}

void RtfLooks::addFont(std::int32_t number, const std::string& name, int family, int charset, int page) {
  struct Charset {
    int number, page;
  };
  static constexpr Charset Pages[] = {{0, 1252},   {77, 10000}, {128, 932},  {129, 949},  {130, 1361}, {134, 936},
                                      {136, 950},  {161, 1253}, {162, 1254}, {163, 1258}, {177, 1255}, {178, 1256},
                                      {186, 1257}, {204, 1251}, {222, 874},  {238, 1250}, {254, 437},  {255, 850}};
  static constexpr int Signs = 2;
  static constexpr StringId Families[] = {StringId::TimesNewRoman, StringId::Arial, StringId::CourierNew};
  static constexpr std::int32_t GreatestNumber = 65535;
  if (number < 0 || number > GreatestNumber) return;
  Font font{.page = page, .hasSigns = charset == Signs, .face = FindFontByName(name)};
  for (const Charset& each : Pages) {
    if (page == 0 && each.number == charset) font.page = each.page;
  }
  if (!font.face && family >= 1 && family <= int(std::size(Families)))
    font.face = FindFontByName(LoadStringRes(Families[family - 1]));
  fonts_[number] = font;
}

void RtfLooks::readFonts(RtfTokens& tokens) {
  static constexpr int NoCharset = -1;
  std::int32_t number = 0, family = 0, charset = NoCharset, page = 0;
  std::string name;
  for (int depth = 1; depth > 0;) {
    const RtfTokens before = tokens;
    const RtfToken token = tokens.next();
    switch (token.kind) {
      case RtfToken::End:
        return;
      case RtfToken::Open:
        ++depth;
        break;
      case RtfToken::Close:
        if (--depth == 0) tokens = before;  // whoever reads the groups sees the end of this one
        break;
      case RtfToken::Symbol:
        if (token.letter == '*') tokens.skipGroup();  // another name, or a description of the letters
        if (token.letter == '\'') name += char(tokens.nextByte());
        break;
      case RtfToken::Word: {
        const RtfWord& word = findRtfWord(token.text);
        if (word.action == RtfAction::Font) number = token.number;
        if (word.action == RtfAction::FontFamily) family = word.value;
        if (word.action == RtfAction::FontCharset) charset = token.number;
        if (word.action == RtfAction::CodePage) page = token.number;
        break;
      }
      case RtfToken::Letters:
        for (const char letter : token.text) {
          if (letter != ';') {
            name += letter;
            continue;
          }
          addFont(number, utf8OfLatin(name), family, charset, page);
          name.clear();
          family = page = 0;
          charset = NoCharset;
        }
        break;
    }
  }
}

void RtfLooks::readColors(RtfTokens& tokens) {
  std::optional<Color> color;  // none: that of all text
  const auto mix = [&color](std::uint8_t Color::*part, std::int32_t number) {
    if (!color) color.emplace();
    (*color).*part = std::uint8_t(number);
  };
  for (RtfTokens before = tokens;; before = tokens) {
    const RtfToken token = tokens.next();
    if (token.kind == RtfToken::End) return;
    if (token.kind == RtfToken::Open) tokens.skipGroup(), tokens.next();
    if (token.kind == RtfToken::Close) {
      tokens = before;
      return;
    }
    const RtfAction action = token.kind == RtfToken::Word ? findRtfWord(token.text).action : RtfAction::None;
    if (action == RtfAction::Red) mix(&Color::red, token.number);
    if (action == RtfAction::Green) mix(&Color::green, token.number);
    if (action == RtfAction::Blue) mix(&Color::blue, token.number);
    if (token.kind != RtfToken::Letters) continue;
    for (const char letter : token.text) {
      static constexpr std::size_t MostColors = 65535;
      if (letter == ';' && colors_.size() < MostColors) colors_.push_back({std::exchange(color, std::nullopt)});
    }
  }
}

ColorValue RtfLooks::color(std::int32_t number) {
  if (!styles_) return base_.color;
  const bool isNamed = number >= 0 && std::size_t(number) < colors_.size() && colors_[std::size_t(number)].color;
  if (!isNamed) return openPublication()->isWeb() ? PublicationColor : BlackValue;
  DocumentColor& wanted = colors_[std::size_t(number)];
  if (!wanted.value) wanted.value = styles_->color(*wanted.color);
  return *wanted.value;
}

}  // namespace fv
