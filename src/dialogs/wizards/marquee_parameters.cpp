/*
 * Turns a marquee into the flat parameter list of an applet and back, and draws a still picture of
 * it. Both conversions go through one ordered list of a line's fields, so what is written is found
 * again in the same places. The parameter list begins with the ground and the number of lines, and
 * the fields of each line follow. Reading is strict: another length or another kind in some place
 * gives no marquee.
 */
#include "dialogs/wizards/marquee_parameters.h"

#include <algorithm>

#include "model/colors/color_table.h"
#include "model/shown_page.h"
#include "platform/graphics/fonts/letter_line.h"
#include "platform/graphics/metafiles/metafile_recorder.h"

namespace fv {

namespace {

// As templates name them.
enum Kind : std::uint32_t { Number = 0, Text = 1, OfColor = 2, Repeats = 3, Percentage = 4, Address = 5 };
// OfLine must equal the number of use calls in withParameters, since marqueeOf checks the length
// by it. Three lines make 2 + 3 * 9 = 29 parameters.
constexpr std::size_t InFront = 2, OfLine = 9;  // parameters

// Both ways by one list, which stands in the order in which the template takes them.
template <class Line, class Use>
void withParameters(Line& line, Use use) {
  // Line is const when parameters are written and not const when they are read, so the same calls
  // hand out fields to copy or fields to fill.
  use(Number, line.speed);
  use(Text, line.text);
  use(Text, line.face);
  use(Percentage, line.size);
  use(Text, line.style);
  use(OfColor, line.color);
  use(Text, line.place);
  use(Text, line.direction);
  use(Address, line.link);
}

}  // namespace

std::vector<AppletParameter> marqueeParameters(const Marquee& marquee) {
  std::vector<AppletParameter> parameters{{.kind = OfColor, .value = marquee.ground},
                                          {.kind = Repeats, .value = std::uint32_t(marquee.lines.size())}};
  for (const MarqueeLine& line : marquee.lines) {
    withParameters(line, [&]<class Value>(Kind kind, const Value& value) {
      if constexpr (std::is_same_v<Value, std::string>) {
        parameters.push_back({.kind = kind, .text = value});
      } else {
        parameters.push_back({.kind = kind, .value = std::uint32_t(value)});
      }
    });
  }
  return parameters;
}

std::optional<Marquee> marqueeOf(const std::vector<AppletParameter>& parameters) {
  const std::size_t lines = parameters.size() < InFront ? 0 : parameters[1].value;
  // This check is what keeps next inside the list in the loop below. A count above MostLines is
  // refused before it is multiplied.
  if (lines < 1 || lines > Marquee::MostLines || parameters.size() != InFront + lines * OfLine) return std::nullopt;
  Marquee marquee{parameters[0].value, std::vector<MarqueeLine>(lines)};
  auto next = parameters.begin() + InFront;
  bool fits = true;
  for (MarqueeLine& line : marquee.lines) {
    withParameters(line, [&]<class Value>(Kind kind, Value& value) {
      // Once false it stays false. The fields are still filled, but the marquee is dropped at the
      // end.
      fits = fits && next->kind == kind;
      if constexpr (std::is_same_v<Value, std::string>) {
        value = next->text;
      } else {
        value = Value(next->value);
      }
      ++next;
    });
  }
  return fits ? std::optional(marquee) : std::nullopt;
}

// ---- The still picture

static Font fontOf(const MarqueeLine& line, double height) {
  const auto has = [&](std::string_view style) { return line.style.find(style) != line.style.npos; };
  const std::string face = line.face == "TimesRoman" ? "Times New Roman"
                           : line.face == "Courier"  ? "Courier New"
                                                     : line.face;
  return {.family = face, .size = height, .weight = has("BOLD") ? 700 : 400, .italic = has("ITALIC")};
}

Metafile marqueeStill(const Marquee& marquee) {
  static constexpr Size Pixels{1000, 200};
  static constexpr double DotsPerInch = 254, Above = 0.85, Below = 0.2;  // parts of the letters' size
  const auto painted = [](ColorValue color) { return Color::fromValue(ResolveColor(*openPublication(), color)); };
  MetafileRecorder recorder(MetafileKind::Enhanced, Pixels, DotsPerInch);
  recorder.clipRect({0, 0, double(Pixels.width), double(Pixels.height)}, ClipMode::Intersect);
  recorder.fillRect({0, 0, double(Pixels.width), double(Pixels.height)}, Brush::solid(painted(marquee.ground)));
  for (const MarqueeLine& line : marquee.lines) {
    // A size of 25 gives letters of 50 in the height of 200.
    const double size = std::clamp(line.size, 1, 100) * Pixels.height / 100.;
    const LetterLine letters(line.text, fontOf(line, size));
    const double top = size * Above, bottom = Pixels.height - size * Below;
    // With letters of 50 the baselines are 42.5, 116.25 and 190. A place other than "TOP" and
    // "BOTTOM" counts as the middle.
    const double baseline = line.place == "TOP" ? top : line.place == "BOTTOM" ? bottom : (top + bottom) / 2;
    // A text wider than the picture starts left of 0, and the clip cuts it at both ends.
    letters.draw(recorder, {(Pixels.width - letters.width()) / 2, baseline}, painted(line.color));
  }
  return recorder.finish();
}

}  // namespace fv
