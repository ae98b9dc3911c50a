#include <charconv>

#include "model/publication.h"
#include "shared/settings.h"

namespace fv {

static constexpr const char* Section = "General";
static constexpr const char* Key = "FrameDefaults";

void FrameDefaultsSetting(bool load) {
  FrameDefaults& defaults = frameDefaults();
  int* const numbers[] = {&defaults.margins.left,   &defaults.margins.top, &defaults.margins.right,
                          &defaults.margins.bottom, &defaults.columns,     &defaults.gap};
  if (load) {
    const std::string text = ReadSetting(Section, Key);
    const char* from = text.data();
    const char* const end = from + text.size();
    for (int* number : numbers) {  // a text with fewer numbers leaves the rest
      while (from < end && (*from == ',' || *from == ' ')) ++from;
      const auto [behind, error] = std::from_chars(from, end, *number);
      if (error != std::errc()) break;
      from = behind;
    }
    return;
  }
  std::string text;
  for (const int* number : numbers) text += (text.empty() ? "" : ",") + std::to_string(*number);
  WriteSetting(Section, Key, text);
}

}  // namespace fv
