// A value that is stepped or typed in a bar shows at the object at once, and is taken over or given up later.
#pragma once

#include <cstdint>

namespace fv {

// While one value is applied.
class InFrameEditScope {
 public:
  explicit InFrameEditScope(std::uint32_t bits);  // InteractionBits
  ~InFrameEditScope();
  InFrameEditScope(const InFrameEditScope&) = delete;
  InFrameEditScope& operator=(const InFrameEditScope&) = delete;

 private:
  std::uint32_t before_;
};

bool IsInFrameEditActive();

enum class InFrameEnd { Deactivated = 10, Discarded = 16, Command = 273, Press = 513 };
// Every end but Discarded takes the values over. False when nothing was waiting.
bool EndInFrameEditMode(InFrameEnd reason);

// Before keys go to the text: letters that are typed again and again into a bar's value end there.
void endSelectionTyping();

}  // namespace fv
