/*
 * Reads a font file on first need and turns it into measures, glyph numbers and kerning in shares
 * of the em. Questions about the file's content go through contents(), which opens it once with a
 * FreeType library shared by the living faces and keeps the outcome, even a failure. Widths and
 * kerning pairs are worked out later still, on their first call, and stay in the same Contents.
 * Kerning is measured by shaping text with HarfBuzz, which reads the file by itself, while glyphs
 * and advances come from FreeType.
 */
#include "platform/graphics/fonts/font_face.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_TRUETYPE_TABLES_H
#include <hb-ot.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>
#include <vector>

#include "platform/files/code_page.h"

namespace fv {

namespace {

// The 256 codes of a symbol font lie at U+F000 to U+F0FF, so code 0x41 is U+F041.
constexpr char32_t SymbolBase = 0xF000;

// Open as long as a face is.
struct FreeType {
  FT_Library library = nullptr;
  FreeType() { FT_Init_FreeType(&library); }
  ~FreeType() { FT_Done_FreeType(library); }
};

// The static holds only a weak reference: the last face to go closes the library, and the next one
// to open a file starts a new one.
std::shared_ptr<FreeType> freeType() {
  static std::weak_ptr<FreeType> current;
  std::shared_ptr<FreeType> library = current.lock();
  if (!library) current = library = std::make_shared<FreeType>();
  return library;
}

template <class T>
using HarfBuzz = std::unique_ptr<T, void (*)(T*)>;

// Signs by code instead of letters: either the file says so, or its own encoding calls the "A" otherwise.
CharacterSet characterSetOf(FT_Face face) {
  bool ownEncoding = false;
  for (int i = 0; i < face->num_charmaps; ++i) {
    if (face->charmaps[i]->encoding == FT_ENCODING_MS_SYMBOL) return CharacterSet::Symbol;
    // A custom encoding is only noted, because a symbol map further on in the list still decides
    // at once.
    ownEncoding = ownEncoding || face->charmaps[i]->encoding == FT_ENCODING_ADOBE_CUSTOM;
  }
  char name[32] = "";
  // The lookup uses the selected map, so contents() has to choose one before this runs. A font
  // that cannot name its glyphs counts as Latin.
  if (!ownEncoding || FT_Get_Glyph_Name(face, FT_Get_Char_Index(face, 'A'), name, sizeof name) != 0) {
    return CharacterSet::Latin;
  }
  // Where code 65 leads to "Alpha", or to the missing glyph with its usual name ".notdef", the
  // names differ and the face is a symbol font.
  return std::strcmp(name, "A") == 0 ? CharacterSet::Latin : CharacterSet::Symbol;
}

FontMetrics metricsOf(FT_Face face) {
  FontMetrics metrics;
  // At least 1, because advances, widths and kerning are divided by it.
  metrics.emHeight = std::max<int>(1, face->units_per_EM);
  metrics.ascent = std::max<int>(0, face->ascender);
  // FreeType counts the descender upwards, so -434 becomes a descent of 434.
  metrics.descent = std::max<int>(0, -face->descender);
  metrics.averageWidth = metrics.emHeight / 2;
  metrics.underlinePosition = face->underline_position;
  metrics.underlineThickness = std::max<int>(1, face->underline_thickness);
  metrics.strikeoutPosition = metrics.emHeight * 26 / 100;
  metrics.strikeoutThickness = metrics.underlineThickness;
  if (const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2))) {
    // The two Windows values replace ascent and descent together, unless both are zero;
    // usWinDescent already counts downwards.
    if (os2->usWinAscent + os2->usWinDescent > 0) {
      metrics.ascent = os2->usWinAscent;
      metrics.descent = os2->usWinDescent;
    }
    if (os2->xAvgCharWidth > 0) metrics.averageWidth = os2->xAvgCharWidth;
    if (os2->yStrikeoutSize > 0 && os2->yStrikeoutPosition > 0) {  // the file gives the upper edge
      metrics.strikeoutThickness = os2->yStrikeoutSize;
      // From the upper edge to the middle of the stroke: 530 with a thickness of 102 gives 530 -
      // 51 = 479.
      metrics.strikeoutPosition = os2->yStrikeoutPosition - os2->yStrikeoutSize / 2;
    }
  }
  return metrics;
}

// Orders pairs by first code, then second: 65 and 86 give 65 * 256 + 86 = 16726. kerning() builds
// its wanted value in the same way, so the two must change together.
int pairKey(const KerningPair& pair) { return pair.first << 8 | pair.second; }

// 1139 units of an em of 2048 are 55.6 and become 56; halves round away from zero, alike for
// closer and wider pairs.
int hundredths(double units, int emHeight) { return int(std::lround(units * 100 / emHeight)); }

}  // namespace

struct FontFace::Contents {
  std::shared_ptr<FreeType> freeType;
  FT_Face face = nullptr;
  CharacterSet characterSet = CharacterSet::Latin;
  FontMetrics metrics;
  std::optional<std::array<std::uint16_t, 256>> widths;
  std::optional<std::vector<KerningPair>> kerning;

  // Runs before the members are destroyed, so the face is closed while freeType still keeps its
  // library open.
  ~Contents() {
    if (face) FT_Done_Face(face);
  }
};

FontFace::FontFace(std::string family, int weight, bool italic, std::string file, int fileIndex)
    : family_(std::move(family)), weight_(weight), italic_(italic), file_(std::move(file)), fileIndex_(fileIndex) {}

// Stands here because the unique_ptr can delete Contents only where its definition is known.
FontFace::~FontFace() = default;

FontFace::Contents& FontFace::contents() const {
  if (contents_) return *contents_;
  contents_ = std::make_unique<Contents>();
  contents_->freeType = freeType();
  // After a failure the Contents stays with a null face, Latin and the default em of 1000, so
  // later calls do not try the file again.
  if (FT_New_Face(contents_->freeType->library, file_.c_str(), fileIndex_, &contents_->face) != 0) {
    contents_->face = nullptr;
    return *contents_;
  }
  // FreeType selects a Unicode map by itself if there is one. Without any selected map no
  // character would be found, so the first is taken, before characterSetOf() looks up its "A".
  if (!contents_->face->charmap && contents_->face->num_charmaps > 0) {
    FT_Set_Charmap(contents_->face, contents_->face->charmaps[0]);
  }
  contents_->characterSet = characterSetOf(contents_->face);
  contents_->metrics = metricsOf(contents_->face);
  return *contents_;
}

FT_FaceRec_* FontFace::fontFile() const { return contents().face; }
CharacterSet FontFace::characterSet() const { return contents().characterSet; }
const FontMetrics& FontFace::metrics() const { return contents().metrics; }

char32_t FontFace::character(std::uint8_t code) const {
  return characterSet() == CharacterSet::Symbol ? SymbolBase + code : characterOfCode(code);
}

std::uint32_t FontFace::glyph(char32_t character) const {
  const FT_Face face = fontFile();
  if (!face) return 0;
  if (const FT_UInt found = FT_Get_Char_Index(face, character)) return found;
  if (characterSet() == CharacterSet::Symbol) {
    // Symbol fonts may keep their signs at either place, so the other one is tried: 0x41 becomes
    // U+F041, and U+F041 becomes 0x41.
    return FT_Get_Char_Index(face, character < 256 ? SymbolBase + character : character & 0xFF);
  }
  // Many fonts leave these to the letters that look alike.
  if (character == 0xA0) return FT_Get_Char_Index(face, ' ');
  if (character == 0xAD) return FT_Get_Char_Index(face, '-');
  return 0;
}

// In design units; half an em where the file says nothing.
static double advanceOf(const FontFace& face, char32_t character) {
  FT_Fixed units = 0;
  const FT_Face file = face.fontFile();
  const bool known = file && FT_Get_Advance(file, face.glyph(character), FT_LOAD_NO_SCALE, &units) == 0;
  // An unreadable file has the default em of 1000, so each character gets 500 units, which is 50
  // in widths().
  return known ? double(units) : face.metrics().emHeight / 2.0;
}

double FontFace::advance(char32_t character) const { return advanceOf(*this, character) / metrics().emHeight; }

const std::array<std::uint16_t, 256>& FontFace::widths() const {
  auto& widths = contents().widths;
  if (!widths) {
    widths.emplace();
    for (int code = 0; code < 256; ++code) {
      (*widths)[code] = std::uint16_t(hundredths(advanceOf(*this, character(std::uint8_t(code))), metrics().emHeight));
    }
  }
  return *widths;
}

// Sets every letter before every other one and takes the difference to its own advance: this way the pairs are found
// wherever the font keeps them.
std::span<const KerningPair> FontFace::kerningPairs() const {
  auto& kerning = contents().kerning;
  // An empty list that is present means that the search was done and found nothing. The span
  // points into this list and lasts as long as the face.
  if (kerning) return *kerning;
  kerning.emplace();
  const HarfBuzz<hb_blob_t> blob(hb_blob_create_from_file(file_.c_str()), hb_blob_destroy);
  const HarfBuzz<hb_face_t> face(hb_face_create(blob.get(), unsigned(fileIndex_)), hb_face_destroy);
  if (!fontFile() || hb_face_get_glyph_count(face.get()) == 0) return *kerning;
  const HarfBuzz<hb_font_t> font(hb_font_create(face.get()), hb_font_destroy);
  const HarfBuzz<hb_buffer_t> buffer(hb_buffer_create(), hb_buffer_destroy);

  std::vector<std::uint8_t> codes;
  for (int code = 33; code < 256; ++code) {
    // Only codes with a glyph take part; controls and the space, up to 32, are left out from the
    // start.
    if (glyph(character(std::uint8_t(code))) != 0) codes.push_back(std::uint8_t(code));
  }
  std::vector<hb_feature_t> features;
  // Switched off so that each letter keeps a glyph of its own. A ligature would merge two letters,
  // and its advance would say nothing about the pair.
  for (const char* name : {"liga", "clig", "calt", "rlig", "ccmp", "locl"}) {
    features.push_back({hb_tag_from_string(name, 4), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END});
  }
  // "AAABACA" has the pairs of A with A, B and C both ways round; the first stands there twice.
  for (std::size_t i = 0; i < codes.size(); ++i) {
    std::vector<std::uint8_t> text;
    for (std::size_t j = i; j < codes.size(); ++j) text.insert(text.end(), {codes[i], codes[j]});
    text.push_back(codes[i]);
    std::vector<std::uint32_t> characters;
    for (const std::uint8_t code : text) characters.push_back(character(code));
    // Clearing also drops direction and script, so they are set anew for each text before shaping.
    hb_buffer_clear_contents(buffer.get());
    hb_buffer_add_utf32(buffer.get(), characters.data(), int(text.size()), 0, int(text.size()));
    hb_buffer_set_flags(buffer.get(), HB_BUFFER_FLAG_PRESERVE_DEFAULT_IGNORABLES);  // the soft hyphen is a letter here
    hb_buffer_set_direction(buffer.get(), HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer.get(), HB_SCRIPT_LATIN);
    hb_shape(font.get(), buffer.get(), features.data(), unsigned(features.size()));
    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer.get(), &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer.get(), &count);
    // Glyph 0 would report the pair of the letter with itself a second time, and the last glyph
    // has no follower.
    for (unsigned g = 1; g + 1 < count; ++g) {
      const std::size_t at = glyphs[g].cluster;
      // An "A" that advances 1366 units alone and 1214 before "V" has a change of -152, in an em
      // of 2048 an amount of -7. HarfBuzz works in design units here, as no other scale is set.
      const int change = positions[g].x_advance - hb_font_get_glyph_h_advance(font.get(), glyphs[g].codepoint);
      const int amount = hundredths(change, metrics().emHeight);
      // The cluster is the index in the text, which leads back to the two codes. Changes that
      // round to zero are not kept.
      if (amount != 0 && at + 1 < text.size()) kerning->push_back({text[at], text[at + 1], std::int16_t(amount)});
    }
  }
  // kerning() searches by halving and depends on this order.
  std::sort(kerning->begin(), kerning->end(), [](const auto& a, const auto& b) { return pairKey(a) < pairKey(b); });
  return *kerning;
}

int FontFace::kerning(std::uint8_t first, std::uint8_t second) const {
  const auto pairs = kerningPairs();
  const int wanted = first << 8 | second;
  const auto found = std::lower_bound(pairs.begin(), pairs.end(), wanted,
                                      [](const KerningPair& pair, int value) { return pairKey(pair) < value; });
  // The search stops at the first pair not below the wanted one, which may be a different pair or
  // the end; both mean no kerning.
  return found != pairs.end() && pairKey(*found) == wanted ? found->amount : 0;
}

}  // namespace fv
