#include "exchange/object_transfer.h"

#include <algorithm>
#include <string_view>

#include "exchange/embedded_sites.h"
#include "exchange/packages.h"
#include "model/geometry.h"
#include "platform/files/files.h"
#include "platform/files/folders.h"
#include "shared/paths.h"
#include "shared/system_services.h"

namespace fv {

// The ending by which the desktop finds the program. The document tells its type in its first bytes.
static std::string_view endingOf(Bytes document) {
  static constexpr std::pair<std::string_view, std::string_view> Endings[] = {
      {"text", "odt"},         {"spreadsheet", "ods"}, {"graphics", "odg"},
      {"presentation", "odp"}, {"formula", "odf"},     {"chart", "odc"},
  };
  static constexpr std::string_view Type = "application/vnd.oasis.opendocument.";
  const std::string_view start(reinterpret_cast<const char*>(document.data()),
                               std::min<std::size_t>(document.size(), 200));
  const std::size_t at = start.find(Type);
  if (!start.starts_with("PK") || at == start.npos) return {};
  const std::string_view kind = start.substr(at + Type.size());
  const auto* found = std::ranges::find_if(Endings, [&](const auto& each) { return kind.starts_with(each.first); });
  return found == std::end(Endings) ? std::string_view() : found->second;
}

Size sizeOfDocument(const DataObject& data) {
  static constexpr std::int64_t Inch = 1440, HundredthsInInch = 2540;
  const std::optional<ObjectDescriptor> told = objectDescriptorOf(data);
  if (!told) return {};
  return {ClampCoord(told->size.width * Inch / HundredthsInInch),
          ClampCoord(told->size.height * Inch / HundredthsInInch)};
}

bool placeDocument(const DataObject& data, std::optional<Point> corner) {
  const std::vector<std::uint8_t> document = data.read(formats::EmbeddedObject);
  const std::string_view ending = endingOf(document);
  const TempFile place = ending.empty() ? TempFile() : MakeTempFileName();
  if (place.path.empty()) return false;
  // In a folder of its own, under the name that the object will have.
  const std::optional<ObjectDescriptor> told = objectDescriptorOf(data);
  std::string name = told && !told->typeName.empty() ? told->typeName : "Object";
  std::ranges::replace(name, '/', ' ');
  const std::string folder = place.path + ".object", path = joinPath(folder, name + "." + std::string(ending));
  if (makeFolder(folder) != FileError::None || replaceWholeFile(path, document) != FileError::None) return false;
  DataObject file;
  file.addFiles({path});
  const bool placed = placeEmbedded(PackageClass, file, corner);
  removeFolder(folder);
  return placed;
}

}  // namespace fv
