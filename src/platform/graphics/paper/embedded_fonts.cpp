#include "platform/graphics/paper/embedded_fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <cmath>
#include <cstdio>

#include "platform/files/ascii.h"

namespace fv {

namespace {

constexpr double Em = 2048;  // most font files count in these units, so their points stay exact

std::string letterName(char32_t character) {
  char name[12];
  if (character == U' ') return "space";
  std::snprintf(name, sizeof name, character < 0x10000 ? "uni%04X" : "u%05X", unsigned(character));
  return name;
}

// Outlines and the whole font are scrambled alike; the keys are part of the format.
std::string scrambled(const std::string& plain, std::uint16_t key) {
  std::string result;
  result.reserve(plain.size() + 4);
  const auto add = [&](std::uint8_t byte) {
    const std::uint8_t cipher = std::uint8_t(byte ^ key >> 8);
    key = std::uint16_t((cipher + key) * 52845u + 22719u);
    result.push_back(char(cipher));
  };
  for (int i = 0; i < 4; ++i) add(0);
  for (const char c : plain) add(std::uint8_t(c));
  return result;
}

class OutlineWriter {
 public:
  enum Operator { RLineTo = 5, RRCurveTo = 8, ClosePath = 9, Hsbw = 13, EndChar = 14, RMoveTo = 21 };

  std::string code;

  void number(int v) {
    if (v >= -107 && v <= 107) {
      byte(v + 139);
    } else if (v >= 108 && v <= 1131) {
      byte((v - 108) / 256 + 247), byte((v - 108) % 256);
    } else if (v >= -1131 && v <= -108) {
      byte((-v - 108) / 256 + 251), byte((-v - 108) % 256);
    } else {
      byte(255), byte(v >> 24), byte(v >> 16), byte(v >> 8), byte(v);
    }
  }
  void command(Operator op) { byte(op); }
  void step(PointF to) {
    const int x = int(std::lround(to.x)), y = int(std::lround(to.y));
    number(x - x_), number(y - y_);
    x_ = x, y_ = y;
  }

 private:
  void byte(int v) { code.push_back(char(v)); }
  int x_ = 0, y_ = 0;
};

std::string outlineCode(const Path& path, double advance) {
  OutlineWriter writer;
  writer.number(0), writer.number(int(std::lround(advance))), writer.command(OutlineWriter::Hsbw);
  const PointF* p = path.points.data();
  PointF at;
  for (const Path::Step step : path.steps) {
    const auto curve = [&](PointF a, PointF b, PointF end) {
      writer.step(a), writer.step(b), writer.step(end), writer.command(OutlineWriter::RRCurveTo);
      at = end;
    };
    switch (step) {
      case Path::Step::Move:
        writer.step(at = *p++), writer.command(OutlineWriter::RMoveTo);
        break;
      case Path::Step::Line:
        writer.step(at = *p++), writer.command(OutlineWriter::RLineTo);
        break;
      case Path::Step::Quad: {
        const PointF c = p[0], end = p[1];
        curve({at.x + (c.x - at.x) * 2 / 3, at.y + (c.y - at.y) * 2 / 3},
              {end.x + (c.x - end.x) * 2 / 3, end.y + (c.y - end.y) * 2 / 3}, end);
        p += 2;
        break;
      }
      case Path::Step::Cubic:
        curve(p[0], p[1], p[2]), p += 3;
        break;
      case Path::Step::Close:
        writer.command(OutlineWriter::ClosePath);
        break;
    }
  }
  writer.command(OutlineWriter::EndChar);
  return std::move(writer.code);
}

// The name that the file gives its face, without what would end a name in PostScript.
std::string nameOf(const LetterStyle& style) {
  const char* given = style.face->fontFile() ? FT_Get_Postscript_Name(style.face->fontFile()) : nullptr;
  std::string name;
  for (const char c : std::string(given ? given : style.face->family())) {
    const bool letter = lowerAscii(c) >= 'a' && lowerAscii(c) <= 'z', digit = c >= '0' && c <= '9';
    if (letter || digit || c == '-' || c == '+' || c == '_') name += c;
  }
  if (name.empty()) name = "Font";
  return style.thick ? name + "-Bold" : name;
}

std::string hexLines(const std::string& bytes) {
  constexpr char Digits[] = "0123456789abcdef";
  std::string text;
  text.reserve(bytes.size() * 2 + bytes.size() / 32 + 1);
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    text += Digits[std::uint8_t(bytes[i]) >> 4];
    text += Digits[std::uint8_t(bytes[i]) & 15];
    if (i % 32 == 31 || i + 1 == bytes.size()) text += '\n';
  }
  return text;
}

}  // namespace

void EmbeddedFonts::letters(const LetterStyle& style, std::u32string_view characters, std::vector<Letter>& found) {
  KnownFace& face = faces_[{style.face->file(), style.face->fileIndex(), style.thick}];
  found.clear();
  for (const char32_t c : characters) {
    Letter& known = c < face.latin.size() ? face.latin[c] : face.others[c];
    if (known.font < 0) known = add(face, style, c);
    found.push_back(known);
  }
}

EmbeddedFonts::Letter EmbeddedFonts::add(KnownFace& face, const LetterStyle& style, char32_t character) {
  // Latin letters keep their codes, so that the file can be read; others take what is free.
  const auto isFree = [&](int font, int code) {
    return fonts_[std::size_t(font)].outlineOfCode[std::size_t(code)] < 0;
  };
  const bool latin = (character >= 32 && character < 127) || (character > 160 && character < 256);
  Letter letter;
  for (const int font : face.fonts) {
    if (latin && isFree(font, int(character))) letter = {font, std::uint8_t(character)};
    for (int code = 128; letter.font < 0 && code <= 160; ++code) {
      if (!latin && isFree(font, code)) letter = {font, std::uint8_t(code)};
    }
    if (letter.font >= 0) break;
  }
  if (letter.font < 0) {
    EmbeddedFont& font = fonts_.emplace_back();
    font.outlineOfCode.fill(-1);
    font.name = nameOf(style);
    face.fonts.push_back(int(fonts_.size()) - 1);
    letter = {face.fonts.back(), std::uint8_t(latin ? character : 128)};
  }
  letter.advance = std::round(style.face->advance(character) * Em) / Em;
  LetterStyle upright = style;
  upright.letters = {1, 0, 0, -1, 0, 0};
  EmbeddedFont& font = fonts_[std::size_t(letter.font)];
  font.outlineOfCode[letter.code] = int(font.outlines.size());
  font.outlines.push_back({character, letter.advance * Em, letterShape(upright, Em, character)});
  return letter;
}

std::string EmbeddedFonts::definition(int number) const {
  const EmbeddedFont& font = fonts_[std::size_t(number)];
  const std::string& name = font.name;
  std::vector<PointF> corners = {{0, 0}};
  for (const Outline& outline : font.outlines) {
    if (outline.path.empty()) continue;
    const RectF box = boxOf(outline.path.points);
    corners.insert(corners.end(), {{box.left, box.top}, {box.right, box.bottom}});
  }
  const Rect bounds = pixelsOf(boxOf(corners), {-32000, -32000, 32000, 32000});
  std::string text =
      "%!PS-AdobeFont-1.0: " + name +
      " 001.000\n12 dict begin\n/FontInfo 1 dict dup begin/isFixedPitch false def end readonly def\n/FontName /" +
      name + " def\n/PaintType 0 def\n/FontType 1 def\n/FontMatrix[0.00048828125 0 0 0.00048828125 0 0]readonly def\n";
  text += "/FontBBox{";
  for (const int side : {bounds.left, bounds.top, bounds.right, bounds.bottom}) text += std::to_string(side) + " ";
  text += "}readonly def\n";
  text += "/Encoding 256 array 0 1 255{1 index exch/.notdef put}for\n";
  for (int code = 0; code < 256; ++code) {
    const int outline = font.outlineOfCode[std::size_t(code)];
    if (outline < 0) continue;
    text += "dup " + std::to_string(code) + "/" + letterName(font.outlines[std::size_t(outline)].character) + " put\n";
  }
  text += "readonly def\ncurrentdict end\ncurrentfile eexec\n";

  constexpr std::uint16_t OutlineKey = 4330, FontKey = 55665;
  std::string hidden =
      "dup/Private 8 dict dup begin\n/RD{string currentfile exch readstring pop}executeonly def\n"
      "/ND{noaccess def}executeonly def\n/NP{noaccess put}executeonly def\n/BlueValues[]def\n/MinFeature{16 16}def\n"
      "/password 5839 def\n2 index/CharStrings " +
      std::to_string(font.outlines.size() + 1) + " dict dup begin\n";
  const auto add = [&](const std::string& letter, const Path& path, double advance) {
    const std::string code = scrambled(outlineCode(path, advance), OutlineKey);
    hidden += "/" + letter + " " + std::to_string(code.size()) + " RD " + code + " ND\n";
  };
  add(".notdef", {}, Em / 2);
  for (const Outline& outline : font.outlines) add(letterName(outline.character), outline.path, outline.advance);
  hidden += "end\nend\nreadonly put\nnoaccess put\n/F" + std::to_string(number) +
            " exch definefont pop\nmark currentfile closefile\n";
  text += hexLines(scrambled(hidden, FontKey));
  for (int i = 0; i < 8; ++i) text += std::string(64, '0') + "\n";
  return text + "cleartomark\n";
}

}  // namespace fv
