// What a test needs that opens windows: the toolkit without a screen, a clock to turn and a user to play. Each one
// starts with no window and an empty clipboard, and closes the windows that it leaves.
#pragma once

#include "platform/testing/player.h"

namespace fv {

class TestApplication {
 public:
  TestApplication();
  ~TestApplication();
  TestApplication(const TestApplication&) = delete;
  TestApplication& operator=(const TestApplication&) = delete;

  // Shown and active. Its content is as large as asked for.
  Window openWindow(Size size = {800, 600});

  HandClock clock;
  Player player;
};

}  // namespace fv
