// Letters that are no letters, in a story while it is edited or checked.
#pragma once

namespace fv {

namespace sign {
inline constexpr char BreakRight = 17;  // a line break that sets its line to the right, in the middle, spread out
inline constexpr char BreakCentred = 18;
inline constexpr char BreakSpread = 19;
inline constexpr char IndexMark = 25;
inline constexpr char ParagraphEnd = 26;
inline constexpr char LineBreak = 27;
inline constexpr char Field = 28;
inline constexpr char CodeStart = 29;
inline constexpr char CodeEnd = 30;
inline constexpr char Short = 31;              // with the next sign a code "g" of that sign
inline constexpr char CommaSpace = char(141);  // blanks as wide as a comma, as the type is high, and as a digit
inline constexpr char EmSpace = char(143);
inline constexpr char DigitSpace = char(144);
}  // namespace sign

constexpr bool endsLine(char letter) {
  return letter == sign::ParagraphEnd || letter == sign::LineBreak ||
         (letter >= sign::BreakRight && letter <= sign::BreakSpread);
}
constexpr bool isFixedSpace(char letter) {
  return letter == sign::CommaSpace || letter == sign::EmSpace || letter == sign::DigitSpace;
}
constexpr bool isMark(char letter) { return letter == sign::IndexMark || letter == sign::Field; }

}  // namespace fv
