/*
 * Builds the lists of import and export types from the settings and matches the first bytes of a
 * file to an import type. Each list is filled once and kept in the session, so callers can hold
 * pointers and indexes into it. fileTypesOf offers the types in the same order, which makes a
 * position in the dialog's list an index into graphicTypes. Recognition turns bytes into a code
 * and an extension, then takes the first listed type that has either.
 */
#include "exchange/pictures/graphic_types.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "exchange/files/file_dialog.h"
#include "model/objects/object_lists.h"
#include "platform/files/eps_files.h"
#include "platform/files/files.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/metafiles/flat_svg.h"
#include "shared/session.h"
#include "shared/setting_items.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

// ---- The lists

static constexpr std::string_view OwnLibrary = "vloacc10";  // what platform/ reads and writes

static std::optional<GraphicType> typeOf(const std::string& name, std::string_view setting) {
  enum Part { Route, Library, Extension, Reserved, Number, Kind, Code };
  std::vector<std::string> parts = settingItems(setting);
  if (parts.size() <= Kind || parts[Route].empty() || parts[Kind].empty() || parts[Extension].empty())
    return std::nullopt;
  GraphicType type{.name = name, .library = parts[Library], .extension = parts[Extension]};
  type.route = parts[Route][0];
  type.kind = parts[Kind][0];
  type.number = std::atoi(parts[Number].c_str());
  // Base 0 accepts hexadecimal, so "0x6B00" gives 27392. Without this part the code stays -1 and
  // only the extension can match a file.
  if (parts.size() > Code) type.code = int(std::strtol(parts[Code].c_str(), nullptr, 0));
  const bool byLibrary = type.route == 'I' || type.route == 'A';
  const bool usable =
      byLibrary ? type.library == OwnLibrary : std::string_view("-P+").find(type.route) != std::string::npos;
  return usable ? std::optional(type) : std::nullopt;
}

static std::vector<GraphicType> readTypes(TypeList list) {
  const bool import = list == TypeList::Import;
  const char* section = import ? "GraphicImportFilters" : "GraphicExportFilters";
  std::vector<GraphicType> types;
  for (const std::string& name : SettingNames(section)) {
    if (auto type = typeOf(name, ReadSetting(section, name))) types.push_back(std::move(*type));
  }
  // Sorted before the two general entries are added, so that they stay at the end, where
  // fileTypesOf expects them. An empty import list stays empty, and callers test for that.
  std::ranges::sort(types, {}, &GraphicType::name);
  if (import && !types.empty()) {
    for (const StringId all : {StringId::AllPictures, StringId::AllFiles})
      types.push_back({std::string(LoadStringRes(all)), "-", "*", '-', 'U', 0, -1});
  }
  return types;
}

namespace {
struct GraphicTypes {
  std::optional<std::vector<GraphicType>> lists[2];
};
}  // namespace

const std::vector<GraphicType>& graphicTypes(TypeList list) {
  // The optional tells a list not yet read from one that is empty, so an empty one is not read
  // again. Settings changed later in the session do not show here.
  auto& types = session().part<GraphicTypes>().lists[std::size_t(list)];
  if (!types) types = readTypes(list);
  return *types;
}

const GraphicType* findGraphicType(TypeList list, std::string_view name) {
  const std::vector<GraphicType>& types = graphicTypes(list);
  const auto found = std::ranges::find_if(types, [&](const GraphicType& type) { return sameText(type.name, name); });
  return found == types.end() ? nullptr : &*found;
}

std::string GraphicType::fileExtension() const {
  return extension == "x" ? "tif" : extension == "y" ? "eps" : extension;
}

std::vector<FileType> fileTypesOf(TypeList list) {
  static constexpr std::pair<std::string_view, std::string_view> OtherEndings[] = {
      {"jpg", "jpeg"}, {"tif", "tiff"}, {"svg", "svgz"}};
  std::vector<FileType> types;
  for (const GraphicType& type : graphicTypes(list)) {
    const std::string extension = type.fileExtension();
    types.push_back(type.kind == 'U' ? allFiles() : fileType(type.name, extension));
    // For import, jpg gets ";*.jpeg" added to its pattern; export keeps the one ending.
    for (const auto& [usual, other] : OtherEndings) {
      if (list == TypeList::Import && extension == usual) types.back().pattern.append(";*.").append(other);
    }
  }
  if (list == TypeList::Export || types.empty()) return types;
  // The last entry but one is all pictures. It gets the joined patterns of the real types before
  // it: of four entries, that is types[0] and then i = 1 only.
  FileType& pictures = types[types.size() - 2];
  pictures = {std::string(LoadStringRes(StringId::AllPictures)), types[0].pattern};
  for (std::size_t i = 1; i + 2 < types.size(); ++i) pictures.pattern += ";" + types[i].pattern;
  return types;
}

// ---- What a file holds

namespace {
struct Content {
  int code = -1;
  std::string_view extension;
};
}  // namespace

static constexpr int PlainEps = 0x1800, EpsWithHeader = 0x1700, Tiff = 0x6B00;

bool isPhotoCdImage(Bytes start) {
  static constexpr std::size_t MarkAt = 2048;
  static constexpr std::string_view Mark = "PCD_IPI";
  // The size is tested first, as the mark ends at byte 2055 and a shorter start has nothing to
  // compare.
  return start.size() >= MarkAt + Mark.size() && std::equal(Mark.begin(), Mark.end(), start.begin() + MarkAt);
}

static Content contentOf(Bytes start) {
  // The value of the detected format is the index, so a row out of place would give files the
  // wrong type.
  static constexpr Content Bitmaps[] = {{0x0100, "bmp"}, {0x0500, "png"},  {0x6500, "jpg"}, {0x6200, "gif"},
                                        {Tiff, "x"},     {0x0700, "webp"}, {0x0400, "pcx"}};  // as PictureFormat
  if (const auto metafile = detectMetafile(start))
    return *metafile == MetafileKind::Enhanced ? Content{0x0300, "emf"} : Content{0x0200, "wmf"};
  if (const auto bitmap = detectPictureFormat(start)) return Bitmaps[std::size_t(*bitmap)];

  const std::string_view text = asText(start);
  if (text.starts_with("\xC5\xD0\xD3\xC6")) return {EpsWithHeader, "y"};
  if (beginsPostScript(start)) return {PlainEps, "y"};
  if (isPhotoCdImage(start) || text.starts_with("PCD_OPA")) return {0x0600, "pcd"};
  if (looksLikeSvg(start)) return {0x0900, "svg"};
  return {};
}

static const GraphicType* typeWith(const Content& content) {
  if (content.code < 0) return nullptr;
  const std::vector<GraphicType>& types = graphicTypes(TypeList::Import);
  // Code and extension are tested together, so an earlier type that matches by extension wins over
  // a later one that matches by code. The "*" of the general entries matches no content.
  const auto found = std::ranges::find_if(types, [&](const GraphicType& type) {
    return type.code == content.code || sameText(type.extension, content.extension);
  });
  return found == types.end() ? nullptr : &*found;
}

const GraphicType* DetectGraphicType(const std::string& path) { return typeWith(contentOf(readStartOfFile(path))); }

// Content that nobody recognizes gives null even when the user chose a type. A chosen type stays
// only when it describes the same content: one with the code EpsWithHeader is kept for a plain
// PostScript file, but a PNG type chosen for a JPEG gives way to the detected one.
const GraphicType* RecognizeGraphicType(Bytes start, const GraphicType* chosen) {
  const Content content = contentOf(start);
  const GraphicType* detected = typeWith(content);
  if (!detected || !chosen || chosen->kind == 'U') return detected;
  const bool bothEps = content.extension == "y" &&
                       (chosen->code == PlainEps || chosen->code == EpsWithHeader || chosen->extension == "y");
  const bool keeps = (chosen->extension == "x" && content.code == Tiff) || bothEps || chosen->code == content.code;
  return keeps ? chosen : detected;
}

const GraphicType* RecognizeGraphicType(const std::string& path, const GraphicType* chosen) {
  return RecognizeGraphicType(readStartOfFile(path), chosen);
}

}  // namespace fv
