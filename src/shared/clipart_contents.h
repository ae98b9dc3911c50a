// What a publication keeps of a picture that was chosen in the clipart browser: where it stands in which gallery, and
// the drawing itself, for when all of that is gone.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/files/bytes.h"

namespace fv {

struct ClipartContents {
  std::string gallery;                // its file; empty: it has no name
  std::string category;               // names; empty: none
  std::string picture;                // its file; empty: none
  std::vector<std::uint8_t> drawing;  // a metafile of the old kind, without the placeable header
  friend bool operator==(const ClipartContents&, const ClipartContents&) = default;
};

std::vector<std::uint8_t> writeClipartContents(const ClipartContents& contents);
std::optional<ClipartContents> readClipartContents(Bytes bytes);

}  // namespace fv
