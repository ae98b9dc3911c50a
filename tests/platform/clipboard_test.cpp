#include "platform/desktop/windows/clipboard.h"

#include <gtest/gtest.h>

#include "platform/desktop/windows/event_loop.h"
#include "platform/testing/dropping.h"
#include "platform/testing/test_application.h"

namespace fv {

class ClipboardTest : public testing::Test, protected TestApplication {};

TEST_F(ClipboardTest, KeepsFormatsInOrderAndMakesThemWhenRead) {
  int made = 0, changes = 0;
  setClipboardWatch([&] { ++changes; });
  DataObject data;
  data.add("Folvanta Text Object", [&] {
    ++made;
    return DataObject::Bytes{1, 0, 255};
  });
  data.addText("grün\nblau");
  data.addFiles({"/tmp/a b.gif", "/tmp/50%.jpg"});
  setClipboard(std::move(data));
  handleWaitingEvents();
  EXPECT_EQ(changes, 1);
  setClipboardWatch({});

  const DataObject got = clipboardData();
  EXPECT_EQ(got.formats(), (std::vector<std::string>{"Folvanta Text Object", "Text", "Files"}));
  EXPECT_EQ(made, 0);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(got.read("Folvanta Text Object"), (DataObject::Bytes{1, 0, 255}));
  EXPECT_EQ(made, 1);
  EXPECT_EQ(got.text(), "grün\nblau");
  EXPECT_EQ(got.files(), (std::vector<std::string>{"/tmp/a b.gif", "/tmp/50%.jpg"}));
  EXPECT_TRUE(got.read("Rich Text Format").empty());
  clearClipboard();
  EXPECT_FALSE(clipboardHas(formats::Text));
  EXPECT_TRUE(got.read("Folvanta Text Object") == (DataObject::Bytes{1, 0, 255}));  // was read before
}

TEST_F(ClipboardTest, ADropWaitsWhileInputIsOnlyLookedAt) {
  const Canvas canvas = openWindow().content();
  std::string log;
  canvas.setHandlers({.key =
                          [&](const KeyEvent&) {
                            waitForEvent(
                                canvas, [](const Event&) { return false; }, 10);
                            log += "looked ";
                            return true;
                          },
                      .drop =
                          [&](const DropEvent& event) {
                            if (event.phase == DropPhase::Drop) log += event.data.text();
                            return DropEffect::Copy;
                          }});
  canvas.focus();
  DataObject data;
  data.addText("dropped");
  player.hold(Key::Home).then([&] { dropData(canvas, {5, 5}, data); }).run();
  EXPECT_EQ(log, "looked dropped");  // its giver is gone by then
}

}  // namespace fv
