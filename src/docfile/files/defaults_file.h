// The file that new publications begin with: standard objects, styles and colors.
#pragma once

#include <cstdint>
#include <string>

namespace fv {

struct Publication;

std::string GetDefaultsFilePath();  // one for paper, one for the Web

enum class DefaultsPart { All, StylesOnly };
bool LoadDefaultsFile(Publication& publication, DefaultsPart part = DefaultsPart::All, bool silent = false);
// A sum of SavedSettings, of which those for objects count. False when it failed; the old file stays.
bool SaveDefaultsFile(Publication& publication, std::uint32_t what);

}  // namespace fv
