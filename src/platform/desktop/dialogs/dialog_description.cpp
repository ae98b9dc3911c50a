/*
 * Turns the text of a dialog into a DialogDescription, one line at a time. Line cuts a line into
 * words, commas and quoted texts and holds one token at a time; Reader looks at it, acts on it and
 * moves on. Indentation alone decides what belongs to what: Reader keeps a stack of the lists of
 * parts that are still open and adds a new part to the one its depth selects. The meaning of the
 * words stands in tables. The first mistake ends the reading with a message that bears the number
 * of the line.
 */
#include "platform/desktop/dialogs/dialog_description.h"

#include <charconv>
#include <optional>

namespace fv {

namespace {

// End and Comma leave the text empty, so looking them up in a table finds nothing, and a line that
// stops early fails like one with a wrong word.
struct Token {
  enum Type { End, Comma, Word, Text } type = End;
  std::string text;
};

// The words of one line.
class Line {
 public:
  explicit Line(std::string_view line) : rest_(line) { next(); }

  const Token& token() const { return token_; }
  bool ended() const { return token_.type == Token::End; }
  bool broken() const { return broken_; }

  void next() {
    while (!rest_.empty() && rest_.front() == ' ') rest_.remove_prefix(1);
    token_ = {};
    if (rest_.empty()) return;
    if (rest_.front() == ',') {
      token_.type = Token::Comma;
      rest_.remove_prefix(1);
    } else if (rest_.front() == '"') {
      token_.type = Token::Text;
      readText();
    } else {
      token_.type = Token::Word;
      std::size_t end = std::min(rest_.find_first_of(" ,"), rest_.size());
      // Behind an equals sign commas belong to the value, so the word runs to the next space. Only
      // a comma at its very end is left for the row: columns=10,20, label gives the word
      // columns=10,20, then a comma, then label.
      if (rest_.substr(0, end).find('=') != rest_.npos) {
        end = std::min(rest_.find(' '), rest_.size());
        if (rest_[end - 1] == ',') --end;
      }
      token_.text = rest_.substr(0, end);
      rest_.remove_prefix(end);
    }
  }

  // Moves on only when the whole word is a number that fits an int. At 12x the token stays, and
  // the caller can still read it as something else.
  std::optional<int> number() {
    int value = 0;
    const char* end = token_.text.data() + token_.text.size();
    if (token_.type != Token::Word) return {};
    const auto read = std::from_chars(token_.text.data(), end, value);
    if (read.ec != std::errc{} || read.ptr != end) return {};
    next();
    return value;
  }

 private:
  void readText() {
    rest_.remove_prefix(1);
    while (!rest_.empty() && rest_.front() != '"') {
      // A backslash makes a quote part of the text; as the last character of the line it stands
      // for itself.
      if (rest_.front() == '\\' && rest_.size() > 1)
        rest_.remove_prefix(1), token_.text += escaped(rest_.front());
      else
        token_.text += rest_.front();
      rest_.remove_prefix(1);
    }
    // Without a closing quote the text has taken the rest of the line, and the next token is End.
    // Nothing clears the flag afterwards, so ended() still finds it.
    broken_ = rest_.empty();
    if (!broken_) rest_.remove_prefix(1);
  }
  static char escaped(char c) { return c == 'n' ? '\n' : c == 't' ? '\t' : c; }

  std::string_view rest_;
  Token token_;
  bool broken_ = false;
};

// Both combo and choice give the same kind; readPart() tells them apart by the word and makes only
// combo editable.
constexpr std::pair<std::string_view, ControlKind> kinds[] = {
    {"label", ControlKind::Label},     {"text", ControlKind::Text},     {"edit", ControlKind::Edit},
    {"check", ControlKind::Check},     {"radio", ControlKind::Radio},   {"button", ControlKind::Button},
    {"combo", ControlKind::Combo},     {"choice", ControlKind::Combo},  {"list", ControlKind::List},
    {"picture", ControlKind::Picture}, {"scroll", ControlKind::Scroll}, {"area", ControlKind::Area},
    {"slider", ControlKind::Slider},   {"tabs", ControlKind::Tabs},     {"progress", ControlKind::Progress},
};

constexpr std::pair<std::string_view, PartKind> blocks[] = {
    {"column", PartKind::Column}, {"group", PartKind::Group},     {"panel", PartKind::Panel},
    {"hint", PartKind::Panel},    {"buttons", PartKind::Buttons},
};

constexpr std::pair<std::string_view, DialogKind> heads[] = {
    {"dialog", DialogKind::Dialog},
    {"page", DialogKind::Page},
    {"wizard", DialogKind::WizardPage},
    {"part", DialogKind::Part},
};

// With pointers to members one statement in readWord() sets any of these. Another word without a
// value needs a row here and a bool to point to.
constexpr std::pair<std::string_view, bool ControlDescription::*> flags[] = {
    {"hidden", &ControlDescription::hidden},      {"disabled", &ControlDescription::disabled},
    {"checked", &ControlDescription::checked},    {"default", &ControlDescription::isDefault},
    {"at-start", &ControlDescription::atStart},   {"number", &ControlDescription::number},
    {"read-only", &ControlDescription::readOnly}, {"password", &ControlDescription::password},
    {"spin", &ControlDescription::spin},          {"sorted", &ControlDescription::sorted},
    {"several", &ControlDescription::several},    {"ticks", &ControlDescription::ticks},
    {"drawn", &ControlDescription::ownerDrawn},   {"new-set", &ControlDescription::newSet},
    {"heading", &ControlDescription::heading},    {"bold", &ControlDescription::bold},
    {"soft", &ControlDescription::soft},          {"vertical", &ControlDescription::vertical},
    {"stretch", &ControlDescription::stretch},    {"bare", &ControlDescription::bare},
};

constexpr std::pair<std::string_view, int ControlDescription::*> numbers[] = {
    {"max", &ControlDescription::maxLength},
    {"for", &ControlDescription::labelOf},
    {"width", &ControlDescription::width},
    {"lines", &ControlDescription::lines},
};

template <typename Table>
auto find(const Table& table, std::string_view word) -> const std::remove_reference_t<decltype(table[0])>* {
  for (const auto& row : table)
    if (row.first == word) return &row;
  return nullptr;
}

class Reader {
 public:
  Reader(std::string_view text, DialogDescription& description, std::string& error)
      : text_(text), description_(description), error_(error) {}

  bool read() {
    std::vector<std::vector<DialogPart>*> open = {&description_.parts};  // by depth
    for (std::string_view line; nextLine(line);) {
      const std::size_t indent = line.find_first_not_of(' ');
      if (indent == line.npos || line[indent] == '#') continue;
      Line words(line);
      if (indent == 0) {
        // A number other than 0 shows that a head has been read, which is why readHead() refuses
        // 0.
        if (description_.id != 0) return fail("a second dialog begins");
        if (!readHead(words)) return false;
        continue;
      }
      const std::size_t depth = indent / 2;
      // A line may stand one step deeper than the innermost open block. An indent of 1 gives depth
      // 0, and the test for odd numbers turns it away before the stack could be emptied and its
      // back() used.
      if (indent % 2 != 0 || depth > open.size()) return fail("stands too far in");
      if (description_.id == 0) return fail("no dialog has begun");
      // The entries are addresses inside vectors that still grow: adding a part may move its
      // neighbours and with them the lists they hold. So the deeper entries go before anything is
      // added. An indent of 4 is depth 2: two entries stay, and the part goes into the block
      // opened at depth 1.
      open.resize(depth);
      DialogPart part;
      if (!readPart(words, part)) return false;
      open.back()->push_back(std::move(part));
      DialogPart& placed = open.back()->back();
      // Rows open nothing, so a line further in below a row fails the test of the depth.
      if (placed.kind != PartKind::Row && placed.kind != PartKind::FieldRow) open.push_back(&placed.parts);
    }
    return description_.id != 0 || fail("the text is empty");
  }

 private:
  bool nextLine(std::string_view& line) {
    if (text_.empty()) return false;
    const std::size_t end = std::min(text_.find('\n'), text_.size());
    line = text_.substr(0, end);
    // The last line may lack its line feed, hence the limit. Blank lines and remarks are counted
    // too, so a message names the line as it stands in the text.
    text_.remove_prefix(std::min(end + 1, text_.size()));
    ++lineNumber_;
    return true;
  }

  bool fail(const std::string& reason) {
    error_ = "line " + std::to_string(lineNumber_) + ": " + reason;
    return false;
  }

  // The order is fixed: kind, number, name, then a caption, picture= and resizable where they are
  // given. A word out of its place is left over, and ended() reports it.
  bool readHead(Line& words) {
    const auto* head = find(heads, words.token().text);
    if (!head) return fail("\"" + words.token().text + "\" begins no dialog");
    description_.kind = head->second;
    words.next();
    const auto id = words.number();
    if (!id || *id == 0 || words.token().type != Token::Word) return fail("a number and a name are missing");
    description_.id = *id;
    description_.name = words.token().text;
    words.next();
    if (words.token().type == Token::Text) {
      description_.caption = words.token().text;
      words.next();
    }
    if (words.token().text.starts_with("picture=")) {
      description_.picture = words.token().text.substr(8);
      words.next();
    }
    if (words.token().text == "resizable") {
      description_.resizable = true;
      words.next();
    }
    return ended(words);
  }

  bool ended(const Line& words) {
    // Asked first, for a text without an end also uses up the line and would pass as complete.
    if (words.broken()) return fail("a text has no end");
    return words.ended() || fail("\"" + words.token().text + "\" is too much");
  }

  bool readPart(Line& words, DialogPart& part) {
    if (const auto* block = find(blocks, words.token().text)) {
      part.kind = block->second;
      part.control.kind = part.kind == PartKind::Panel ? ControlKind::Panel : ControlKind::Group;
      const bool isHint = block->first == "hint";
      words.next();
      // Columns and the buttons have nothing to say of themselves.
      if (part.kind == PartKind::Column || part.kind == PartKind::Buttons) return ended(words);
      if (!readControl(words, part.control)) return false;
      if (isHint) fillHint(part);
      return ended(words);
    }
    part.kind = PartKind::Row;
    if (words.token().text == "under") {
      part.kind = PartKind::FieldRow;
      words.next();
    }
    for (;;) {
      const auto* kind = find(kinds, words.token().text);
      // A comma at the end of the line leads here with nothing left to read and fails, as does a
      // kind in quotes.
      if (!kind || words.token().type != Token::Word) return fail("\"" + words.token().text + "\" is no control");
      DialogPart control;
      control.control.kind = kind->second;
      control.control.editable = kind->first == "combo";
      words.next();
      if (!readControl(words, control.control)) return false;
      part.parts.push_back(std::move(control));
      if (words.token().type != Token::Comma) return ended(words);
      words.next();
    }
  }

  // A heading, if there is one, and room for the hints that the program shows.
  static void fillHint(DialogPart& panel) {
    // Text, lines and width written on the hint line move to the labels inside, and the panel
    // keeps none of them. A hint without a text gets no heading.
    ControlDescription heading;
    heading.kind = ControlKind::Label;
    heading.id = HintHeadingItem;
    heading.text = std::exchange(panel.control.text, {});
    heading.bold = true;
    ControlDescription words;
    words.kind = ControlKind::Label;
    words.id = HintTextItem;
    words.soft = true;
    words.lines = std::exchange(panel.control.lines, 0);
    words.width = std::exchange(panel.control.width, 0);
    if (words.lines == 0) words.lines = 3;
    panel.control.id = HintPanelItem;
    for (const ControlDescription& line : {heading, words})
      if (line.id != HintHeadingItem || !line.text.empty())
        panel.parts.push_back({PartKind::Row, {}, {{PartKind::Control, line, {}}}});
  }

  // The number, the text and the words behind the kind.
  bool readControl(Line& words, ControlDescription& control) {
    // Keeps the low 16 bits, so -1 becomes 65535.
    if (const auto id = words.number()) control.id = *id & 0xFFFF;
    if (words.token().type == Token::Text) {
      control.text = words.token().text;
      words.next();
    }
    for (; words.token().type == Token::Word; words.next())
      if (!readWord(words.token().text, control)) return fail("\"" + words.token().text + "\" is not understood");
    return true;
  }

  static bool readWord(std::string_view word, ControlDescription& control) {
    if (const auto* flag = find(flags, word)) return control.*flag->second = true;
    // A word without an equals sign has an empty value and so an empty list: width alone is
    // refused below, and so is width=10,20, while columns=10,20 gives the list 10 and 20.
    const std::size_t sign = std::min(word.find('='), word.size());
    const std::string_view key = word.substr(0, sign);
    std::string_view value = word.substr(std::min(sign + 1, word.size()));
    if (key == "picture") {
      control.picture = value;
      return !value.empty();
    }
    std::vector<int> list;
    while (!value.empty()) {
      int number = 0;
      const auto read = std::from_chars(value.data(), value.data() + value.size(), number);
      if (read.ec != std::errc{}) return false;
      list.push_back(number);
      value.remove_prefix(read.ptr - value.data());
      if (value.starts_with(','))
        value.remove_prefix(1);
      else if (!value.empty())
        return false;
    }
    if (key == "columns") {
      control.columns = list;
      return !list.empty();
    }
    const auto* number = find(numbers, key);
    if (!number || list.size() != 1) return false;
    control.*number->second = list[0];
    return true;
  }

  std::string_view text_;
  DialogDescription& description_;
  std::string& error_;
  int lineNumber_ = 0;
};

}  // namespace

// Starts from an empty description, so nothing of an earlier one stays. After a failure it holds
// what was read up to the mistake; error is written only then.
bool readDialogDescription(std::string_view text, DialogDescription& description, std::string& error) {
  description = {};
  return Reader(text, description, error).read();
}

}  // namespace fv
