#include "docfile/element_names.h"

#include <array>
#include <charconv>

#include "model/publication.h"

namespace fv {

namespace {

struct ElementName {
  std::string_view text;
  bool numbered = false;
};

// By identifier, from 1. Other programs look elements up by these names, so they never change.
constexpr std::array<ElementName, 55> Names = {{
    {"Object", true},
    {"Page", true},
    {"OutlinePolygons"},
    {"Objects"},
    {"Page"},
    {"Resource", true},
    {"ResourceEntry", true},
    {"ResourceTable"},
    {"FrameTable"},
    {"StandardObjects"},
    {"OverflowObjects"},
    {"Resources"},
    {"Pages"},
    {"MasterPage"},
    {"Pasteboard"},
    {"Document"},
    {"FileInfo"},
    {"ColorTable"},
    {"GuideTable"},
    {"PageTable"},
    {"PostItTable"},
    {"FontTable"},
    {"EnumedPrinterTable"},
    {"Document"},
    {},
    {"ObjectIDs"},
    {"EmbeddedFile", true},
    {"DibFile", true},
    {"DibMask", true},
    {"ClrMapTable", true},
    {"OleResource", true},
    {"Database"},
    {"Ole"},
    {"Styles"},
    {"LibraryObjects"},
    {"EmbeddedFiles"},
    {"ResourceEntries"},
    {"\5SummaryInformation"},
    {"OleData", true},
    {"OleTable"},
    {},
    {"OleResourceEntry", true},
    {"OleResourceEntries"},
    {"URLTable"},
    {},
    {"Database", true},
    {"Databases"},
    {"DatabaseTable"},
    {"Java", true},
    {"Java"},
    {"WebInfo"},
    {"LibraryInfo"},
    {"JavaData", true},
    {"JavaNames"},
    {"IndexEntries"},
}};

const ElementName& nameOf(ElementId id) { return Names[std::size_t(id) - 1]; }

}  // namespace

std::string GetElementName(ElementId id, std::int32_t number) {
  const ElementName& name = nameOf(id);
  std::string text(name.text);
  return name.numbered ? text + std::to_string(number) : text;
}

std::optional<std::int32_t> elementNumber(ElementId id, std::string_view name) {
  const std::string_view start = nameOf(id).text;
  if (!name.starts_with(start)) return std::nullopt;
  std::int32_t number = 0;
  const char* const end = name.data() + name.size();
  const auto [behind, error] = std::from_chars(name.data() + start.size(), end, number);
  return error == std::errc() && behind == end ? std::optional(number) : std::nullopt;
}

WorkingStorages& workingStorages(Publication& publication) { return publication.parts.part<WorkingStorages>(); }

}  // namespace fv
