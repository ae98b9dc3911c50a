// What comes along with the program to begin with: clipart, templates, tours. It lies in one folder beside the program,
// where paths in settings may begin.
#pragma once

#include <string>
#include <string_view>

namespace fv {

std::string samplesFolder();                    // whether or not it is there
std::string sampleFile(std::string_view path);  // an absolute one, or one in the samples
// The folder that a key of section "Directories" names; empty: it is not there.
std::string sampleFolder(std::string_view directoryKey);

}  // namespace fv
