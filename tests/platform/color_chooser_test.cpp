#include "platform/desktop/dialogs/color_chooser.h"

#include <gtest/gtest.h>

#include "platform/testing/answers.h"
#include "platform/testing/test_application.h"

namespace fv {
namespace {

TEST(ColorChooserTest, HuesAndPartsMeanTheSame) {
  const struct {
    Color color;
    HueColor hue;
  } cases[] = {{{255, 0, 0}, {0, 240, 120}},    {{0, 255, 0}, {80, 240, 120}},  {{0, 0, 255}, {160, 240, 120}},
               {{255, 255, 0}, {40, 240, 120}}, {{128, 128, 128}, {0, 0, 120}}, {{255, 255, 255}, {0, 0, 240}}};
  for (const auto& c : cases) {
    EXPECT_EQ(hueColor(c.color), c.hue);
    EXPECT_EQ(colorOf(c.hue), c.color);
  }
}

struct Listener : DialogListener {
  ColorChooser chooser;
  bool opening(Dialog dialog) override { return chooser.opening(dialog), true; }
  void command(Dialog dialog, int id, int notification) override {
    chooser.command(dialog, id, notification);
    DialogListener::command(dialog, id, notification);
  }
  void paint(Dialog dialog, int id, Surface& surface) override { chooser.paint(dialog, id, surface); }
  bool mouse(Dialog dialog, const MouseEvent& event) override { return chooser.mouse(dialog, event); }
};

TEST(ColorChooserTest, FieldsAndAreasFollowEachOther) {
  TestApplication app;
  DialogDescription description;
  std::string error;
  ASSERT_TRUE(
      readDialogDescription("dialog 5 Colors \"Colors\"\n"
                            "  label \"R\", edit 706, edit 707, edit 708\n"
                            "  label \"H\", edit 703, edit 704, edit 705\n"
                            "  area 720 lines=4\n  area 710 lines=8",
                            description, error))
      << error;
  Listener listener;
  listener.chooser.setColor({0, 0, 255});
  Answers answers;
  answers.dialog([&](Dialog dialog) {
    const auto fields = [&](int first) {
      return dialog.item(first).text() + " " + dialog.item(first + 1).text() + " " + dialog.item(first + 2).text();
    };
    EXPECT_EQ(fields(706), "0 0 255");
    EXPECT_EQ(fields(703), "160 240 120");
    dialog.item(703).setText("80");
    EXPECT_EQ(fields(706), "0 255 0");
    dialog.item(706).setText("300");  // no part is larger than 255
    EXPECT_EQ(listener.chooser.color(), (Color{255, 255, 0}));

    // The grid begins with black; light at the upper end of its strip is white.
    const Rect grid = dialog.item(720).rect(), colors = dialog.item(710).rect();
    app.player.click(activeWindow(), {grid.left + 3, grid.top + 3}).run();
    EXPECT_EQ(listener.chooser.color(), Black);
    app.player.click(activeWindow(), {colors.right - 4, colors.top + 1}).run();
    EXPECT_EQ(fields(706), "255 255 255");
    dialog.close(DialogOk);
  });
  runDialog(app.openWindow(), description, listener);
}

}  // namespace
}  // namespace fv
