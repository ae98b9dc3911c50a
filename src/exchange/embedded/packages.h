// Any file as an object on the page. It is opened in the desktop's own program for it, and what is saved there comes
// back.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/compound_file.h"
#include "platform/graphics/types.h"

namespace fv {

// In place of the file's bytes.
struct PackageLink {
  std::string path;
  std::int64_t modified = 0;  // when its picture was made; seconds since 1970
  bool manual = false;        // the user says when it is looked at again
};
std::optional<PackageLink> readPackageLink(const Storage& from);
FileError writePackageLink(Storage& to, const PackageLink& link);
FileError dropPackageLink(Storage& from);  // only the picture is left

struct PackageFile {
  std::string name, type;
  Point corner;  // of what is seen of its page; hundredths of a millimetre
  std::vector<std::uint8_t> contents;
};
std::optional<PackageFile> readPackage(const Storage& from);  // of a link as its file is now
std::string packageType(const Storage& from);                 // also of a link; empty: it is no package

inline constexpr std::string_view PackageClass = "Package";
// Beside files in what a package is made from: it only names them. The byte is 1 when the user renews it himself.
inline constexpr std::string_view LinkSourceFormat = "Link Source";

void registerPackages();

}  // namespace fv
