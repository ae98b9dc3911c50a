// Files that lie on discs. The user is asked for the right one, as often as he likes.
#pragma once

#include <string>
#include <string_view>

namespace fv {

enum class StringId : int;

enum class DiscAnswer { GivenUp = -1, Missing = 0, Reachable = 1 };  // missing: on no disc either

// The folder of the drive that the user chose, else of the first disc; empty: there is none.
std::string discFolder();
// Discs name their files in capitals or small letters, as the system shows them. Empty: there is no such file.
std::string findInAnyCase(const std::string& folder, std::string_view path);

// The key of section "Misc" that names the disc, with the number behind it. A "!" at the start of the path stands for
// the drive, and what has no folder lies in the samples; the path becomes the whole one.
DiscAnswer EnsureFileOnCd(std::string& path, StringId disc, int number = 0);
DiscAnswer EnsureFileOnCd(std::string& path);  // on the program's own disc
// The folder that this key of section "Directories" names, or that of paper backgrounds.
DiscAnswer EnsureSettingPathOnCd(StringId key);

}  // namespace fv
