#include "platform/graphics/fonts/font_catalog.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "platform/files/ascii.h"

namespace fv {

namespace {

struct IgnoringCase {
  using is_transparent = void;
  bool operator()(std::string_view a, std::string_view b) const {
    return std::ranges::lexicographical_compare(a, b, {}, lowerAscii, lowerAscii);
  }
};

// What a font file promises before it is opened. Of two files for one style the first in this order counts.
struct Style {
  std::string family;
  bool oldFormat = false;
  bool italic = false;
  int weight = 400;
  int oddWidth = 0;
  std::string file;
  int fileIndex = 0;
  auto operator<=>(const Style&) const = default;
};
using Families = std::map<std::string, std::vector<Style>, IgnoringCase>;

// Fonts whose letters have the widths of others. Listed ones are offered to the user under the name they stand in for.
struct StandIn {
  const char* missing;
  const char* shownBy;
  bool listed;
};
constexpr std::array<StandIn, 17> StandIns = {{
    {"Arial", "Liberation Sans", true},
    {"Times New Roman", "Liberation Serif", true},
    {"Courier New", "Liberation Mono", true},
    {"Symbol", "Standard Symbols PS", true},
    {"Arial Narrow", "Liberation Sans Narrow", false},
    {"Helvetica", "Liberation Sans", false},
    {"Helv", "Liberation Sans", false},
    {"MS Sans Serif", "Liberation Sans", false},
    {"Times", "Liberation Serif", false},
    {"Tms Rmn", "Liberation Serif", false},
    {"MS Serif", "Liberation Serif", false},
    {"Courier", "Liberation Mono", false},
    {"Calibri", "Carlito", false},
    {"Cambria", "Caladea", false},
    {"Cambria", "Liberation Serif", false},
    {"Georgia", "Gelasio", false},
    {"Georgia", "Liberation Serif", false},
}};

// Old font records hold no more characters of a name.
constexpr std::size_t CutName = 31;

std::string textOf(FcPattern* pattern, const char* object, int index = 0) {
  FcChar8* value = nullptr;
  return FcPatternGetString(pattern, object, index, &value) == FcResultMatch ? reinterpret_cast<char*>(value) : "";
}

int numberOf(FcPattern* pattern, const char* object, int otherwise) {
  double value = otherwise;
  return FcPatternGetDouble(pattern, object, 0, &value) == FcResultMatch ? int(std::lround(value)) : otherwise;
}

// A family of many weights has a second name for each beyond regular and bold ("Inter Light"); it comes last. With it
// every family has at most the four styles that text knows.
std::string familyOf(FcPattern* pattern) {
  std::string name = textOf(pattern, FC_FAMILY);
  for (int i = 1; !textOf(pattern, FC_FAMILY, i).empty(); ++i) {
    if (textOf(pattern, FC_FAMILYLANG, i).starts_with("en")) name = textOf(pattern, FC_FAMILY, i);
  }
  return name;
}

bool hasLetters(FcPattern* pattern) {
  FcCharSet* characters = nullptr;
  if (FcPatternGetCharSet(pattern, FC_CHARSET, 0, &characters) != FcResultMatch) return false;
  return FcCharSetHasChar(characters, 'A') || FcCharSetHasChar(characters, 0xF041);
}

void sortOut(FcFontSet* found, Families& families) {
  std::vector<Style> styles;
  for (int i = 0; found && i < found->nfont; ++i) {
    FcPattern* pattern = found->fonts[i];
    Style style;
    style.family = familyOf(pattern);
    if (style.family.empty() || !hasLetters(pattern)) continue;
    style.italic = numberOf(pattern, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN;
    style.weight = int(std::lround(FcWeightToOpenTypeDouble(numberOf(pattern, FC_WEIGHT, FC_WEIGHT_REGULAR))));
    style.oddWidth = std::abs(numberOf(pattern, FC_WIDTH, FC_WIDTH_NORMAL) - FC_WIDTH_NORMAL);
    style.oldFormat = textOf(pattern, FC_FONTFORMAT) == "Type 1";
    style.file = textOf(pattern, FC_FILE);
    FcPatternGetInteger(pattern, FC_INDEX, 0, &style.fileIndex);
    styles.push_back(std::move(style));
  }
  std::sort(styles.begin(), styles.end());
  for (const Style& style : styles) {
    std::vector<Style>& family = families[style.family];
    // Old files name the same weights differently, so they count only for families that have no newer ones.
    const Style* last = family.empty() ? nullptr : &family.back();
    if (last && last->oldFormat != style.oldFormat) continue;
    if (last && last->weight == style.weight && last->italic == style.italic) continue;
    family.push_back(style);
  }
}

Families installedFamilies() {
  Families families;
  FcPattern* wanted = FcPatternBuild(nullptr, FC_SCALABLE, FcTypeBool, FcTrue, FC_VARIABLE, FcTypeBool, FcFalse,
                                     FC_COLOR, FcTypeBool, FcFalse, nullptr);
  FcObjectSet* facts = FcObjectSetBuild(FC_FAMILY, FC_FAMILYLANG, FC_WEIGHT, FC_SLANT, FC_WIDTH, FC_FILE, FC_INDEX,
                                        FC_FONTFORMAT, FC_CHARSET, nullptr);
  FcFontSet* found = FcFontList(nullptr, wanted, facts);
  sortOut(found, families);
  if (found) FcFontSetDestroy(found);
  FcObjectSetDestroy(facts);
  FcPatternDestroy(wanted);
  return families;
}

Families familiesOf(const std::vector<std::string>& files) {
  Families families;
  FcFontSet* found = FcFontSetCreate();
  for (const std::string& file : files) {
    int faces = 1;
    for (int index = 0; index < faces; ++index) {
      if (FcPattern* pattern =
              FcFreeTypeQuery(reinterpret_cast<const FcChar8*>(file.c_str()), index, nullptr, &faces)) {
        FcFontSetAdd(found, pattern);
      }
    }
  }
  sortOut(found, families);
  FcFontSetDestroy(found);
  return families;
}

}  // namespace

struct FontCatalog::State {
  std::vector<std::string> names;
  std::map<std::string, std::vector<std::unique_ptr<FontFace>>, IgnoringCase> faces;
  FontFace none{"", 400, false, "", 0};  // for a computer without a single font

  void add(const std::string& name, const std::vector<Style>& styles) {
    names.push_back(name);
    for (const Style& style : styles) {
      faces[name].push_back(std::make_unique<FontFace>(name, style.weight, style.italic, style.file, style.fileIndex));
    }
  }

  const std::vector<std::unique_ptr<FontFace>>* find(std::string_view family) const {
    auto found = faces.find(family);
    if (found == faces.end() && family.size() == CutName) {
      found = faces.lower_bound(family);
      if (found != faces.end() && !sameAscii(found->first.substr(0, CutName), family)) found = faces.end();
    }
    return found == faces.end() ? nullptr : &found->second;
  }
};

FontCatalog::FontCatalog() = default;
FontCatalog::~FontCatalog() = default;

FontCatalog::State& FontCatalog::state() {
  if (state_) return *state_;
  state_ = std::make_unique<State>();
  Families found = files_.empty() ? installedFamilies() : familiesOf(files_);
  for (const StandIn& standIn : StandIns) {
    const auto other = found.find(std::string_view(standIn.shownBy));
    if (standIn.listed && other != found.end()) found.try_emplace(standIn.missing, other->second);
  }
  for (const auto& [name, styles] : found) state_->add(name, styles);
  return *state_;
}

const std::vector<std::string>& FontCatalog::families() { return state().names; }

bool FontCatalog::has(std::string_view family) { return state().find(family) != nullptr; }

std::vector<const FontFace*> FontCatalog::faces(std::string_view family) {
  std::vector<const FontFace*> faces;
  if (const auto* found = state().find(family)) {
    for (const auto& face : *found) faces.push_back(face.get());
  }
  return faces;
}

const FontFace& FontCatalog::match(std::string_view family, int weight, bool italic) {
  const State& all = state();
  const auto* faces = all.find(family);
  for (const StandIn& standIn : StandIns) {
    if (faces) break;
    if (!IgnoringCase()(family, standIn.missing) && !IgnoringCase()(standIn.missing, family)) {
      faces = all.find(standIn.shownBy);
    }
  }
  if (!faces) faces = all.find(StandIns[0].missing);
  if (!faces && !all.faces.empty()) faces = &all.faces.begin()->second;
  if (!faces) return all.none;
  const auto distance = [&](const std::unique_ptr<FontFace>& face) {
    return std::abs(face->weight() - weight) + (face->italic() != italic ? 1000 : 0);
  };
  return **std::min_element(faces->begin(), faces->end(),
                            [&](const auto& a, const auto& b) { return distance(a) < distance(b); });
}

bool FontCatalog::refresh() {
  if (!files_.empty() || !state_ || FcConfigUptoDate(nullptr)) return false;
  FcInitReinitialize();
  earlier_.push_back(std::move(state_));
  return true;
}

void FontCatalog::useFiles(std::vector<std::string> files) {
  files_ = std::move(files);
  state_.reset();
}

FontCatalog& fontCatalog() {
  static FontCatalog catalog;
  return catalog;
}

}  // namespace fv
