#include "docfile/records/story_upgrade.h"

#include <algorithm>
#include <array>

#include "docfile/records/field_codes.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "shared/strings.h"
#include "text/fonts/font_table.h"

namespace fv {

// ---- Fonts

static FontId idOf(const FontEntry& entry) { return FontId(entry.faceNumber * 4); }

FontId UpgradeFontCode(FontId font) {
  const FontTable& table = fontTable();
  const FontEntry* old = table.find(font);
  if (!old || old->device == 0) return font;
  const auto serves = [old](const FontEntry& entry) {
    return entry.device == 0 && entry.available() && sameText(entry.name, old->name);
  };
  const auto found = std::ranges::find_if(table.entries, serves);
  return found == table.entries.end() ? font : idOf(*found);
}

FontId MapStoredFontCode(FontId font, const SourceFile& source) {
  if (!source.fonts || std::int16_t(font) <= 0) return font;
  const FontEntry* found = nullptr;
  if (const FontEntry* stored = source.fonts->find(font)) {
    for (const FontEntry& entry : fontTable().entries) {
      if (!entry.available() || !sameText(entry.name, stored->name)) continue;
      const bool ofDevice = entry.flags & FontFlags::DeviceFont;
      if (!found || !ofDevice) found = &entry;
      if (!ofDevice) break;
    }
  }
  if (found) return idOf(*found);
  if (source.fontsReplaced) *source.fontsReplaced = true;
  return ChooseAvailableFont(FontChoice::Arial | FontChoice::TimesNewRoman);
}

// ---- Codes

StoryWord patternOf(StoryWord old) {
  switch (old) {
    case 160:
    case 700:
      return StoryWord(PatternCode::White);
    case 200:
    case 300:
    case 400:
    case 500:
      return StoryWord(old - 100);
    case 600:
      return StoryWord(PatternCode::None);
    default:
      return StoryWord(PatternCode::Solid);
  }
}

namespace {

using Arguments = std::vector<StoryWord>;

// Fields showed dates and times as the user's country writes them; now they name one of the program's formats.
StoryWord fieldOf(StoryWord old, const Publication* publication) {
  enum Old { PageNumber = 0, Time = 1, ShortDate = 2, LongDate = 3, FileName = 4 };
  const int paper = publication ? publication->pages.paperCode : 0;
  constexpr int WideA4 = 24;
  const int otherCountries = paper == PaperCodes::A4 || paper == WideA4 ? 0 : 2;
  switch (old) {
    case Time:
      return StoryWord(fieldCode(FieldKind::Time, MatchLocaleTimeFormat().value_or(2)));
    case ShortDate:
      return StoryWord(fieldCode(FieldKind::Date, MatchLocaleDateFormat(DateStyle::Short).value_or(otherCountries)));
    case LongDate:
      return StoryWord(fieldCode(FieldKind::Date, MatchLocaleDateFormat(DateStyle::Long).value_or(otherCountries + 1)));
    case FileName:
      return StoryWord(fieldCode(FieldKind::FileName));
    default:
      return old;
  }
}

class Upgrade {
 public:
  Upgrade(const PageObject& object, const SourceFile& source)
      : object_(object), source_(source), version_(source.version) {}

  static bool isNeeded(const SourceFile& source) {
    const int version = source.version;
    return version < 89 || hasFreeColors(version) || source.fonts || source.startsPaperPublication;
  }

  std::vector<StoryWord> run(std::span<const StoryWord> words) {
    out_.reserve(words.size() + 2);
    for (std::size_t i = 0; i < words.size();) {
      const std::size_t length = std::min<std::size_t>(std::size_t(itemLength(words[i])), words.size() - i);
      const std::span item = words.subspan(i, length);
      if (isCodeWord(item[0])) {
        takeCode(item);
      } else if (!isHardSpaceOfOldFile(item[0])) {
        out_.insert(out_.end(), item.begin(), item.end());
      }
      i += length;
    }
    return std::move(out_);
  }

  int sizeBeforeText() const { return sizeBeforeText_; }

 private:
  // Texts could have colors that the publication lacked.
  static bool hasFreeColors(int version) { return version >= 95 && version < 100; }
  bool isHardSpaceOfOldFile(StoryWord word) const {
    return version_ < 49 && isLetterWord(word) && (word & 0xFF) == 0xA0;
  }

  void takeCode(std::span<const StoryWord> item) {
    const StoryWord word = item[0];
    Arguments arguments(item.begin() + 1, item.end());
    arguments.resize(16);  // so that each may be named
    int count = int(item.size()) - 1;
    const StoryCode code = codeOf(word);

    if (version_ < 26 && code == StoryCode::Pattern) arguments[0] = patternOf(arguments[0]);
    if (version_ < 49 && (code == StoryCode::Rotation || code == StoryCode::Slant)) arguments[0] *= 10;
    if (version_ < 49 && code == StoryCode::TabStop && count == 6) return;
    if (version_ < 60 && code == StoryCode::Field) {
      arguments[1] = arguments[2] = 0;
      count = 3;
    }
    if (version_ < 89 && code == StoryCode::Field) arguments[2] = fieldOf(arguments[2], source_.into);
    takeFonts(code, arguments);
    if (code == StoryCode::Color || code == StoryCode::SecondColor) takeColor(arguments);
    if (code == StoryCode::Size && !inText_) sizeBeforeText_ = std::int16_t(arguments[0]);
    inText_ |= code == StoryCode::TextStart;

    out_.push_back(StoryWord((word & ~0x0F00) | count << 8));
    out_.insert(out_.end(), arguments.begin(), arguments.begin() + count);
  }

  void takeFonts(StoryCode code, Arguments& arguments) {
    const int place = code == StoryCode::Font ? 0 : code == StoryCode::DropCap ? 1 : code == StoryCode::Bullet ? 2 : -1;
    if (place >= 0) {
      FontId& font = arguments[std::size_t(place)];
      if (version_ < 72) font = UpgradeFontCode(font);
      font = MapStoredFontCode(font, source_);
    }
  }

  void takeColor(Arguments& arguments) const {
    const ColorValue before = ColorValue(arguments[0]) << 16 | arguments[1];
    ColorValue color = before;
    if (source_.startsPaperPublication && color == PublicationColor) color = BlackValue;
    if (hasFreeColors(version_)) color = ValidateColorRef(object_, color);
    arguments[0] = StoryWord(color >> 16);
    arguments[1] = StoryWord(color);
  }

  const PageObject& object_;
  const SourceFile& source_;
  int version_;
  std::vector<StoryWord> out_;
  bool inText_ = false;
  int sizeBeforeText_ = 0;
};

}  // namespace

void UpgradeStoryCodes(PageObject& object, const SourceFile& source) {
  TextData* text = object.as<TextData>();
  if (!text || !Upgrade::isNeeded(source)) return;
  Upgrade upgrade(object, source);
  const std::vector<StoryWord> words = upgrade.run({text->words.data(), std::size_t(text->words.size())});
  if (!std::ranges::equal(words, text->words)) text->words = StoryWords(words);
  // The space above the first paragraph was a length before version 39.
  if (source.version < 39 && text->spaceAbove != 0 && upgrade.sizeBeforeText() > 0) {
    text->spaceAbovePercent = std::int16_t(std::int64_t(text->spaceAbove) * 100 / upgrade.sizeBeforeText());
    text->spaceAboveMode = 0;
  }
}

}  // namespace fv
