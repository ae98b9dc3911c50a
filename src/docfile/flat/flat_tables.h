// The tables of old files, as streams of compound files hold them. A table that is not there, or lies outside the file,
// is empty.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "shared/file_header.h"

namespace fv {

class FlatBytes;

struct FlatDocument {
  std::vector<std::uint8_t> record;
  std::uint32_t pages = 0;  // these are places in the file, or 0
  std::uint32_t sharedObjects = 0;
  std::uint32_t pictures = 0;
  std::uint32_t colors = 0;
  std::uint32_t fonts = 0;
  std::uint32_t printerFonts = 0;
  std::uint64_t frames = 0;
  std::uint64_t objectBase = 0;  // from which shared objects count the places of the next ones
  std::string face;              // of the first text, in defaults files without a font table
};
// Behind the file's head, unless that names another place.
std::optional<FlatDocument> readFlatDocument(FlatBytes& file, const FileInfoHeader& header);

std::vector<std::uint8_t> flatFrameTable(FlatBytes& file, std::uint64_t place);
std::vector<std::uint8_t> flatFontTable(FlatBytes& file, std::uint64_t place);
std::vector<std::uint8_t> flatPrinterFonts(FlatBytes& file, std::uint64_t place);

}  // namespace fv
