#include "exchange/rtf_reader.h"

#include <algorithm>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include "exchange/imported_styles.h"
#include "exchange/rtf_looks.h"
#include "exchange/rtf_words.h"
#include "platform/files/code_page.h"
#include "platform/files/letter_pages.h"
#include "shared/story_letters.h"
#include "shared/strings.h"
#include "text/attribute_changes.h"
#include "text/code_interpreter.h"
#include "text/smart_quotes.h"
#include "text/story_codes.h"

namespace fv {

static constexpr std::string_view Beginning = "{\\rtf";

bool isRtf(std::string_view file) { return file.starts_with(Beginning); }

namespace {

using Words = std::vector<StoryWord>;

// Codes that may stand within a paragraph.
void addLetterCodes(const TextAttributes& from, const TextAttributes& to, Words& words) {
  static constexpr StoryCode Codes[] = {StoryCode::Color, StoryCode::Font,  StoryCode::Style,        StoryCode::Case,
                                        StoryCode::Size,  StoryCode::Shift, StoryCode::LetterSpacing};
  for (const StoryCode code : Codes) {
    const CodeArguments wanted = attributeArguments(to, code);
    if (wanted == attributeArguments(from, code)) continue;
    words.push_back(codeWord(int(code), wanted.count));
    words.insert(words.end(), wanted.words.begin(), wanted.words.begin() + wanted.count);
  }
}

// What text has of its own beside its style stays when another style takes that one's place.
TextAttributes moved(const TextAttributes& look, const TextAttributes& from, const TextAttributes& to) {
  TextAttributes result = to;
  const auto keepIfOwn = [&](auto field) {
    if (look.*field != from.*field) result.*field = look.*field;
  };
  const auto keepOwn = [&](auto... fields) { (keepIfOwn(fields), ...); };
  using A = TextAttributes;
  keepOwn(&A::color, &A::font, &A::style, &A::letterCase, &A::size, &A::shift, &A::letterSpacing, &A::alignment,
          &A::firstIndent, &A::leftIndent, &A::rightIndent, &A::spaceBelowMode, &A::spaceBelowLength, &A::leadingMode,
          &A::leadingPercent, &A::leadingLength);
  updateEffectiveValues(result);
  return result;
}

// Signs of fonts that hold no letters, as far as other fonts have them; the marks of lists, most of all.
char32_t letterOfSign(std::uint8_t sign) {
  static constexpr std::pair<std::uint8_t, char32_t> Letters[] = {{0x6D, U'µ'}, {0xA2, U'\u2032'}, {0xA3, U'\u2264'},
                                                                  {0xB0, U'°'}, {0xB1, U'±'},      {0xB3, U'\u2265'},
                                                                  {0xB4, U'×'}, {0xB8, U'÷'}};
  if (sign <= '@') return sign;
  const auto letter = std::ranges::find(Letters, sign, &std::pair<std::uint8_t, char32_t>::first);
  return letter == std::end(Letters) ? U'•' : letter->second;
}

class RtfReader {
 public:
  RtfReader(std::vector<std::uint8_t> file, const RtfOptions& options)
      : file_(std::move(file)),
        options_(options),
        tokens_({reinterpret_cast<const char*>(file_.data()), file_.size()}),
        looks_(options.keepsLook, options.styles.get()),
        groups_{{looks_.plainLetters, looks_.plainShape}} {}

  std::optional<ImportedParagraph> next() {
    while (!ended_ && !ready_) readToken();
    return std::exchange(ready_, std::nullopt);
  }
  int percent() const { return int(tokens_.place() * 100 / file_.size()); }

 private:
  static constexpr int MostReplacements = 16;

  struct Group {
    RtfLetters letters;
    RtfShape shape;
    std::int32_t replacements = 1;  // that follow a letter for programs which don't know it
    bool isMark = false;            // of a list
  };
  struct Run {
    std::size_t start = 0;  // in the paragraph's words
    RtfLetters letters;
  };
  struct DocumentStyle {
    std::string name;
    RtfLetters letters;
    RtfShape shape;
    std::optional<TextAttributes> look;  // since it was first used, as the one that its text follows
    TabTable tabs;
    ImportedStyle followed;
    bool isReplaced = false;
  };

  Group& group() { return groups_.back(); }

  // ---- Groups and words

  void readToken() {
    const RtfToken token = tokens_.next();
    const bool beginsGroup = std::exchange(beginsGroup_, false);
    switch (token.kind) {
      case RtfToken::End:
        end();
        break;
      case RtfToken::Open:
        open();
        break;
      case RtfToken::Close:
        close();
        break;
      case RtfToken::Letters:
        write(token.text);
        break;
      case RtfToken::Symbol:
        symbol(token.letter, beginsGroup);
        break;
      case RtfToken::Word:
        word(token, beginsGroup);
        break;
    }
  }

  void open() {
    static constexpr std::size_t MostGroups = 2000;
    beginsGroup_ = true;
    groups_.size() < MostGroups ? groups_.push_back(group()) : void(++deeperGroups_);
  }
  void close() {
    hiddenLetters_ = 0;
    if (deeperGroups_ > 0) {
      --deeperGroups_;
      return;
    }
    static constexpr std::size_t DocumentAlone = 2;
    if (groups_.size() <= DocumentAlone) return end();
    groups_.pop_back();
    lookChanged_ = true;
  }
  void end() {
    ended_ = true;
    if (!words_.empty() || !mark_.empty()) endParagraph();
  }

  void symbol(char symbol, bool beginsGroup) {
    switch (symbol) {
      case '\\':
      case '{':
      case '}':
        return write({&symbol, 1});
      case '\'':
        return hiddenLetters_ > 0 ? void(--hiddenLetters_ + tokens_.nextByte()) : writeByte(tokens_.nextByte());
      case '*':
        starred_ = beginsGroup_ = beginsGroup;
        return;
      case '~':
        return put(U'\u00A0');
      case '_':
        return put(U'-');
      case '-':
        return put(U'\u00AD');
      case '\t':
        return write("\t");
      case '\r':
      case '\n':
        return endParagraph();
    }
  }

  void word(const RtfToken& token, bool beginsGroup) {
    const bool starred = std::exchange(starred_, false) && beginsGroup;
    const RtfWord& word = findRtfWord(token.text);
    hiddenLetters_ = 0;
    if (word.action == RtfAction::None) {
      if (starred) tokens_.skipGroup();
    } else if (word.action <= RtfAction::ReadGroup) {
      if (beginsGroup) destination(word.action);
    } else if (looks_.apply(word, token, group().letters, group().shape)) {
      lookChanged_ = true;
      if (word.action == RtfAction::Style) takeLetters(token.number);
    } else {
      text(word, token.number);
    }
  }

  void destination(RtfAction action) {
    if (action == RtfAction::FontTable) {
      looks_.readFonts(tokens_);
    } else if (action == RtfAction::ColorTable) {
      looks_.readColors(tokens_);
    } else if (action == RtfAction::Stylesheet) {
      readStylesheet();
    } else if (action == RtfAction::SkippedGroup) {
      tokens_.skipGroup();
    }
    group().isMark |= action == RtfAction::ListMark;
  }

  void text(const RtfWord& word, std::int32_t number) {
    switch (word.action) {
      case RtfAction::Letter:
        return put(characterOfCode(std::uint8_t(word.value)));
      case RtfAction::Unicode:
        return writeUnit(char32_t(number & 0xFFFF));
      case RtfAction::Replacements:
        group().replacements = std::clamp(number, 0, MostReplacements);
        return;
      case RtfAction::Tab:
        return write("\t");
      case RtfAction::LineBreak:
        return putWords({codeWord(int(StoryCode::Break), 1), StoryWord(BreakKind::Line)});
      case RtfAction::ParagraphEnd:
        return endParagraph();
      case RtfAction::PageBreak:
        paragraphEndsHere_ = !words_.empty();
        lookChanged_ = true;
        return;
      case RtfAction::CodePage:
        page_ = word.value ? word.value : number;
        return;
      case RtfAction::SkippedBytes:
        return tokens_.skipBytes(number);
      default:
        return row(word.action, number);
    }
  }

  // ---- Letters

  void writeUnit(char32_t unit) {
    const bool isFirstHalf = unit >= 0xD800 && unit < 0xDC00, isSecondHalf = unit >= 0xDC00 && unit < 0xE000;
    const char32_t first = std::exchange(firstHalf_, isFirstHalf ? unit : 0);
    if (isSecondHalf && first) put(0x10000 + ((first - 0xD800) << 10) + (unit - 0xDC00));
    if (!isFirstHalf && !isSecondHalf) put(unit);
    hiddenLetters_ = group().replacements;
  }

  void write(std::string_view text) {
    const int replaced = std::min(hiddenLetters_, int(std::min<std::size_t>(text.size(), MostReplacements)));
    hiddenLetters_ -= replaced;
    text.remove_prefix(std::size_t(replaced));
    if (text.empty() || group().letters.hidden) return;
    beginText();
    if (hasSigns_ || betweenBytes_) {
      for (const char letter : text) writeByte(std::uint8_t(letter));
      return;
    }
    Words& words = group().isMark ? mark_ : words_;
    for (const char letter : text) {
      const auto byte = std::uint8_t(letter);
      if (byte >= 0x80) {
        writeByte(byte);
      } else if (byte == '"' || byte == '\'' || nextMark_ != HyphenMark::None) {
        putCode(byte);
      } else if (byte >= ' ' || byte == '\t') {
        words.push_back(textWord(byte));
      }
    }
  }
  void writeByte(std::uint8_t byte) {
    if (group().letters.hidden) return;
    beginText();
    if (hasSigns_) return put(letterOfSign(byte));
    const std::optional<char32_t> letter = letters_->take(byte);
    betweenBytes_ = !letter;
    if (letter) put(*letter);
  }

  void put(char32_t letter) {
    static constexpr char32_t SoftHyphen = 0xAD, FirstSign = 0xF000, LastSign = 0xF0FF, FirstAccent = 0x300,
                              LastAccent = 0x36F, LineSeparator = 0x2028;
    if (group().letters.hidden) return;
    beginText();
    if (letter == SoftHyphen) {
      nextMark_ = HyphenMark::Point;
    } else if (letter == LineSeparator) {
      putWords({codeWord(int(StoryCode::Break), 1), StoryWord(BreakKind::Line)});
    } else if (letter >= FirstSign && letter <= LastSign) {
      put(letterOfSign(std::uint8_t(letter)));
    } else if (const auto code = codeOfCharacter(letter)) {
      if (*code >= ' ' || *code == '\t') putCode(*code);
    } else {
      Words& words = group().isMark ? mark_ : words_;
      std::u32string letters(1, letter);
      const bool isAccent = letter >= FirstAccent && letter <= LastAccent;
      if (isAccent && !words.empty() && isLetterWord(words.back())) {
        letters.insert(letters.begin(), characterOfCode(textCharacter(words.back())));
        words.pop_back();
      }
      for (const char each : lettersForStory(letters)) putCode(std::uint8_t(each));
    }
  }
  void putCode(std::uint8_t code) {
    Words& words = group().isMark ? mark_ : words_;
    if (smartQuotes_ && IsStraightQuote(code)) {
      const bool behindLetter = !words.empty() && (isLetterWord(words.back()) || isSpaceWord(words.back()));
      code = SmartQuoteConvert(code, behindLetter ? textCharacter(words.back()) : std::uint8_t(' '));
    }
    const StoryWord word = textWord(code);
    const HyphenMark mark = std::exchange(nextMark_, HyphenMark::None);
    words.push_back(isLetterWord(word) ? withHyphenMark(word, mark) : word);
  }
  void putWords(std::initializer_list<StoryWord> words) {
    if (group().letters.hidden || group().isMark) return;
    beginText();
    words_.insert(words_.end(), words);
  }

  // Before each piece of text. The mark of a list comes in front of the paragraph's own look.
  void beginText() {
    if (!lookChanged_) return;
    if (paragraphEndsHere_) endParagraph();
    lookChanged_ = false;
    const RtfLooks::Font& font = looks_.font(group().letters.font);
    hasSigns_ = font.hasSigns;
    static constexpr std::size_t MostPages = 64;
    const int page = pages_.size() > MostPages ? 0 : font.page ? font.page : page_;
    letters_ = &pages_.try_emplace(page, page).first->second;
    if (group().isMark) return;
    if (runs_.empty() || runs_.back().letters != group().letters) runs_.push_back({words_.size(), group().letters});
    words_.insert(words_.end(), std::size_t(std::exchange(tabsBefore_, 0)), textWord('\t'));
    const auto mark = std::ranges::find_if(mark_, [](StoryWord word) { return isLetterWord(word); });
    words_.insert(words_.end(), mark, mark_.end());  // headings may have a tab alone
    mark_.clear();
  }

  // ---- Paragraphs

  void endParagraph() {
    if (group().letters.hidden) return;
    if (!mark_.empty()) {
      lookChanged_ = true;
      paragraphEndsHere_ = group().isMark = false;
      beginText();
    }
    const RtfShape& shape = rowShape_ ? *rowShape_ : group().shape;
    DocumentStyle* style = styleOf(shape.style);
    ImportedParagraph paragraph;
    paragraph.tabs = rowShape_ ? tabsOfRow(shape.tabs.interval) : tabsOf(shape);
    paragraph.spaceAbove = shape.above;
    if (style) {
      paragraph.style = style->followed.name;
      if (paragraph.tabs == style->tabs) paragraph.tabs = style->followed.tabs;
      if (shape.above == style->shape.above) paragraph.spaceAbove = style->followed.spaceAbove;
    }
    const auto lookOf = [&](const RtfLetters& letters) {
      const TextAttributes look = looks_.of(letters, shape);
      return style && style->isReplaced ? moved(look, *style->look, style->followed.look) : look;
    };
    TextAttributes look = paragraph.look = lookOf(runs_.empty() ? group().letters : runs_.front().letters);
    if (runs_.size() < 2) {
      paragraph.text.assign(words_.begin(), words_.end());
    } else {
      static constexpr std::size_t CodesOfRun = 4;
      paragraph.text.reserve(words_.size() + runs_.size() * CodesOfRun);
      for (std::size_t i = 0; i < runs_.size(); ++i) {
        const TextAttributes next = i == 0 ? look : lookOf(runs_[i].letters);
        addLetterCodes(std::exchange(look, next), next, paragraph.text);
        const std::size_t end = i + 1 < runs_.size() ? runs_[i + 1].start : words_.size();
        paragraph.text.insert(paragraph.text.end(), words_.begin() + std::ptrdiff_t(runs_[i].start),
                              words_.begin() + std::ptrdiff_t(end));
      }
    }
    ready_ = std::move(paragraph);
    words_.clear();
    runs_.clear();
    paragraphEndsHere_ = false;
    lookChanged_ = true;
    tabsBefore_ = int(cells_.size());
  }

  // Text of a hanging paragraph goes on at its left side behind the mark.
  static TabTable tabsOf(const RtfShape& shape) {
    TabTable tabs = shape.tabs;
    const auto end = tabs.stops.begin() + tabs.count;
    const auto place =
        std::find_if(tabs.stops.begin(), end, [&](const TabStop& stop) { return stop.position >= shape.leftIndent; });
    const bool hangs = shape.firstIndent < 0 && shape.leftIndent > 0;
    if (!hangs || tabs.count == TabTable::MaxStops || (place != end && place->position == shape.leftIndent))
      return tabs;
    std::move_backward(place, end, end + 1);
    *place = {.position = shape.leftIndent};
    ++tabs.count;
    return tabs;
  }

  // ---- Tables: each row is a paragraph, with a stop for each column.

  void row(RtfAction action, std::int32_t number) {
    static constexpr std::int32_t FarthestEdge = 32000;
    const auto length = std::int16_t(std::clamp(number, -FarthestEdge, FarthestEdge));
    if (action == RtfAction::RowStart) {
      edges_.clear();
      gap_ = 0;
    } else if (action == RtfAction::CellGap || (action == RtfAction::RowLeft && gap_ == 0)) {
      gap_ = std::abs(length);
    } else if (action == RtfAction::CellEdge) {
      if (edges_.size() < TabTable::MaxStops) edges_.push_back(length);
    } else if (action == RtfAction::CellEnd) {
      if (!rowShape_) rowShape_ = group().shape;
      cells_.push_back(group().shape.alignment);
      ++tabsBefore_;
      lookChanged_ = true;
    } else if (action == RtfAction::RowEnd) {
      if (!words_.empty() || !mark_.empty()) endParagraph();
      rowShape_.reset();
      cells_.clear();
      tabsBefore_ = 0;
    }
  }
  TabTable tabsOfRow(std::int16_t interval) const {
    TabTable tabs;
    tabs.interval = interval;
    for (std::size_t i = 1; i < std::min(cells_.size(), edges_.size()); ++i) {
      const int left = edges_[i - 1] + gap_, right = edges_[i] - gap_;
      const TabStop stop = cells_[i] == TextAlignment::Right ? TabStop{std::int16_t(right), TabKind::Right}
                           : cells_[i] == TextAlignment::Centered
                               ? TabStop{std::int16_t((left + right) / 2), TabKind::Center}
                               : TabStop{std::int16_t(left)};
      if (tabs.count == 0 || stop.position > tabs.stops[std::size_t(tabs.count - 1)].position)
        tabs.stops[std::size_t(tabs.count++)] = stop;
    }
    return tabs;
  }

  // ---- Styles

  void readStylesheet() {
    for (RtfTokens before = tokens_;; before = tokens_) {
      const RtfToken token = tokens_.next();
      if (token.kind == RtfToken::Open) readStyle();
      if (token.kind != RtfToken::Close && token.kind != RtfToken::End) continue;
      tokens_ = before;
      return;
    }
  }

  // The words of a style, which may name the one it is based on behind all others.
  template <class Use>
  void forEachWordOfStyle(RtfTokens& tokens, const Use& use) {
    for (RtfToken token = tokens.next(); token.kind != RtfToken::Close && token.kind != RtfToken::End;
         token = tokens.next()) {
      if (token.kind == RtfToken::Open) {
        tokens.skipGroup();
        tokens.next();
      } else {
        use(token);
      }
    }
  }
  void readStyle() {
    static constexpr std::string_view OtherKinds[] = {"cs", "ds", "ts"};
    DocumentStyle style{.letters = looks_.plainLetters, .shape = looks_.plainShape};
    bool isForParagraphs = true;
    RtfTokens ahead = tokens_;
    forEachWordOfStyle(ahead, [&](const RtfToken& token) {
      if (token.kind == RtfToken::Symbol && token.letter == '*') isForParagraphs = false;
      if (token.kind != RtfToken::Word) return;
      if (std::ranges::find(OtherKinds, token.text) != std::end(OtherKinds)) isForParagraphs = false;
      const auto base =
          findRtfWord(token.text).action == RtfAction::BasedOn ? styles_.find(token.number) : styles_.end();
      if (base == styles_.end()) return;
      style.letters = base->second.letters;
      style.shape = base->second.shape;
    });
    forEachWordOfStyle(tokens_, [&](const RtfToken& token) {
      if (token.kind == RtfToken::Word) looks_.apply(findRtfWord(token.text), token, style.letters, style.shape);
      if (token.kind == RtfToken::Letters) style.name += token.text;
      if (token.kind == RtfToken::Symbol && token.letter == '\'') style.name += char(tokens_.nextByte());
    });
    style.name = utf8OfLatin(style.name.substr(0, style.name.find(';')));
    static constexpr std::size_t MostStyles = 5000;
    if (isForParagraphs && !style.name.empty() && styles_.size() < MostStyles)
      styles_[style.shape.style] = std::move(style);
  }

  // Only what a paragraph has besides its style is repeated with it.
  void takeLetters(std::int32_t number) {
    const auto style = styles_.find(number);
    if (style != styles_.end()) group().letters = style->second.letters;
  }

  // None for text that follows no style.
  DocumentStyle* styleOf(std::int32_t number) {
    const bool follows = options_.styles && options_.keepsLook && options_.place == CopiedInto::NewText;
    const auto found = follows ? styles_.find(number) : styles_.end();
    if (found == styles_.end()) return nullptr;
    DocumentStyle& style = found->second;
    if (!style.look) {
      style.look = looks_.of(style.letters, style.shape);
      style.tabs = tabsOf(style.shape);
      style.followed = options_.styles->use({style.name, *style.look, style.tabs, style.shape.above});
      style.isReplaced = !(style.followed.look == *style.look);
    }
    return &style;
  }

  const std::vector<std::uint8_t> file_;
  const RtfOptions options_;
  RtfTokens tokens_;
  RtfLooks looks_;
  std::map<std::int32_t, DocumentStyle> styles_;
  const bool smartQuotes_ = typingOptions().smartQuotes;

  std::vector<Group> groups_;  // the first one holds the document
  std::size_t deeperGroups_ = 0;
  bool beginsGroup_ = false;
  bool starred_ = false;
  bool ended_ = false;
  std::optional<ImportedParagraph> ready_;

  int page_ = 0;  // of the document
  std::map<int, LetterPage> pages_;
  LetterPage* letters_ = nullptr;  // of the font
  bool hasSigns_ = false;
  bool betweenBytes_ = false;
  char32_t firstHalf_ = 0;
  int hiddenLetters_ = 0;  // that only stand for one which was read
  HyphenMark nextMark_ = HyphenMark::None;

  Words words_;  // of the paragraph
  std::vector<Run> runs_;
  Words mark_;
  bool lookChanged_ = true;
  bool paragraphEndsHere_ = false;  // when more text comes

  std::optional<RtfShape> rowShape_;  // that of the first cell
  std::vector<TextAlignment> cells_;
  std::vector<std::int16_t> edges_;
  int gap_ = 0;
  int tabsBefore_ = 0;
};

}  // namespace

ParagraphReader readRtf(std::vector<std::uint8_t> file, const RtfOptions& options) {
  if (!isRtf({reinterpret_cast<const char*>(file.data()), file.size()})) return {};
  const auto reader = std::make_shared<RtfReader>(std::move(file), options);
  return {[reader] { return reader->next(); }, [reader] { return reader->percent(); }};
}

}  // namespace fv
