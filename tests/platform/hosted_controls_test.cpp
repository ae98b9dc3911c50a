#include "platform/desktop/dialogs/hosted_controls.h"

#include <gtest/gtest.h>

#include "platform/desktop/windows/event_loop.h"
#include "platform/testing/test_application.h"

namespace fv {
namespace {

ControlDescription describe(ControlKind kind, int id) {
  ControlDescription description;
  description.kind = kind;
  description.id = id;
  return description;
}

struct Bar : HostedListener {
  std::vector<std::pair<int, int>> heard;
  std::vector<Key> keys;
  bool destroys = false;

  void command(Control control, int notification) override {
    heard.push_back({control.id(), notification});
    if (destroys) destroyHosted(control);
  }
  bool key(Control, const KeyEvent& event) override {
    if (event.down) keys.push_back(event.key);
    return event.key == keyOf('x');
  }
};

TEST(HostedControls, ReportToTheirBar) {
  TestApplication application;
  const Canvas canvas = application.openWindow().content();
  Bar bar;
  const Control edit = createHosted(canvas, describe(ControlKind::Edit, 801), bar);
  placeHosted(edit, {10, 5, 110, 35});
  EXPECT_FALSE(edit.isVisible());
  edit.show(true);
  EXPECT_EQ(edit.rect(), (Rect{10, 5, 110, 35}));
  edit.setText("14 pt");  // what is typed after the first click replaces it
  bar.heard.clear();
  application.player.click(canvas, {20, 20}).type("axb").run();
  EXPECT_EQ(edit.text(), "ab");  // the bar kept one key for itself
  EXPECT_EQ(bar.keys, (std::vector{keyOf('a'), keyOf('x'), keyOf('b')}));
  EXPECT_EQ(bar.heard, (std::vector<std::pair<int, int>>{{801, Focused}, {801, Changed}, {801, Changed}}));

  edit.setId(802);
  EXPECT_EQ(hostedControl(canvas, 802), edit);
  EXPECT_FALSE(hostedControl(canvas, 801));
}

TEST(HostedControls, ADoubleAndATripleClickSelectAll) {
  TestApplication application;
  const Canvas canvas = application.openWindow().content();
  Bar bar;
  ControlDescription size = describe(ControlKind::Combo, 801);
  size.editable = true;
  const Control edit = createHosted(canvas, size, bar);
  placeHosted(edit, {10, 5, 110, 35});
  edit.show(true);
  edit.setText("34.2 pt");
  application.player.doubleClick(canvas, {20, 20}).type("28").run();
  EXPECT_EQ(edit.text(), "28");
  edit.setText("34.2 pt");
  application.player.doubleClick(canvas, {20, 20}).click(canvas, {20, 20}).type("14").run();
  EXPECT_EQ(edit.text(), "14");
}

TEST(HostedControls, MayGoInTheMiddleOfTheirCommand) {
  TestApplication application;
  const Canvas canvas = application.openWindow().content();
  Bar bar;
  bar.destroys = true;
  const Control button = createHosted(canvas, describe(ControlKind::Button, 5), bar);
  placeHosted(button, {0, 0, 80, 30});
  button.show(true);
  application.player.click(canvas, {10, 10}).run();
  handleWaitingEvents();
  EXPECT_FALSE(button);
  EXPECT_TRUE(hostedControls(canvas).empty());
  EXPECT_EQ(bar.heard.size(), 1u);
}

}  // namespace
}  // namespace fv
