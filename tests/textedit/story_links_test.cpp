#include "textedit/looks/story_links.h"
#include "text/doors.h"

#include "shared/string_ids.h"
#include "test_story_selection.h"
#include "textedit/edit_step.h"
#include "textedit/looks/hyperlink_uses.h"

namespace fv {
namespace {

// Four columns, the last two on the second page; the text in them: "aaaa bbbb|cccc dddd|eeee ffff|gggg".
struct TestLinks : TestStorySelection {
  TestLinks() : TestStorySelection(2, 1, 3) {
    write(frame, {"aaaa bbbb cccc dddd eeee ffff gggg"});
    UndoControl(UndoOperation::Clear);
  }

  // Braces around what leads to the same target, which stands behind them.
  std::string linked() {
    RunPendingReflow(ViewUpdate::Now);
    std::string text, now;
    const auto change = [&](const std::string& target) {
      if (target == now) return;
      if (!now.empty()) text += "}" + now;
      if (!target.empty()) text += "{";
      now = target;
    };
    for (PageObject* each : StoryFlow(frame).texts()) {
      const TextReading reading(each);
      while (ApplyCursorWord(*reading) != WordKind::End) {
        if (reading->cursor.word & 0x8000) continue;
        const std::uint16_t id = reading->cursor.attributes.hyperlink;
        const HyperlinkRecord* link = FindHyperlink(id);
        change(link ? link->target : id == TextAttributes::NoHyperlink ? "" : "lost");
        text += char(textCharacter(reading->cursor.word));
      }
    }
    change("");
    return text;
  }

  bool link(int start, int end, const std::string& target) {
    select(start, end);
    EditStep step(StringId::UndoInternetLinkEdit);
    return LinkSelectedText(step, {.linkKind = HyperlinkKind::InternetPage, .target = target});
  }
  void unlink(int place) {
    select(place, place);
    EditStep step(StringId::UndoInternetLinkEdit);
    UnlinkText(step, FindTextHyperlink());
  }
};

TEST(StoryLinks, AreOneThroughAllColumns) {
  TestLinks test;
  EXPECT_TRUE(test.link(5, 29, "x"));
  EXPECT_EQ(test.linked(), "aaaa {bbbb cccc dddd eeee ffff}x gggg");
  EXPECT_EQ(CheckStoryFlow(test.key(test.frame)), FlowFault::None);
  for (const int place : {5, 12, 24, 29}) {
    test.select(place, place);
    EXPECT_GT(FindTextHyperlink().size(), 1u);
    EXPECT_EQ(test.marked(), "aaaa [bbbb cccc dddd eeee ffff] gggg") << place;
  }
  const std::vector<LinkUse> uses = linkUses();
  ASSERT_EQ(uses.size(), 1u);
  EXPECT_EQ(uses[0].excerpt, "bbbb cccc dddd eeee ffff");
  test.select(2, 2);
  EXPECT_TRUE(FindTextHyperlink().empty());
  test.unlink(12);
  EXPECT_EQ(test.linked(), "aaaa bbbb cccc dddd eeee ffff gggg");
  EXPECT_TRUE(openPublication()->hyperlinks.empty());

  UndoLastStep();
  EXPECT_EQ(test.linked(), "aaaa {bbbb cccc dddd eeee ffff}x gggg");
  UndoLastStep();
  EXPECT_EQ(test.linked(), "aaaa bbbb cccc dddd eeee ffff gggg");
  EXPECT_TRUE(openPublication()->hyperlinks.empty());
  EXPECT_FALSE(UndoControl(UndoOperation::HasStep));
}

TEST(StoryLinks, LeaveTheirNeighboursAlone) {
  const struct {
    std::vector<std::pair<int, int>> links;  // x, y, z
    int removed;                             // the link at that place
    std::string before, after;
  } cases[] = {
      {{{0, 4}, {5, 9}}, 2, "{aaaa}x {bbbb}y cccc dddd eeee ffff gggg", "aaaa {bbbb}y cccc dddd eeee ffff gggg"},
      {{{0, 5}, {5, 9}}, 7, "{aaaa }x{bbbb}y cccc dddd eeee ffff gggg", "{aaaa }xbbbb cccc dddd eeee ffff gggg"},
      {{{0, 5}, {5, 9}}, 2, "{aaaa }x{bbbb}y cccc dddd eeee ffff gggg", "aaaa {bbbb}y cccc dddd eeee ffff gggg"},
      {{{0, 34}}, 12, "{aaaa bbbb cccc dddd eeee ffff gggg}x", "aaaa bbbb cccc dddd eeee ffff gggg"},
      {{{0, 34}, {10, 14}},
       12,
       "{aaaa bbbb }x{cccc}y{ dddd eeee ffff gggg}x",
       "{aaaa bbbb }xcccc{ dddd eeee ffff gggg}x"},
      {{{0, 34}, {10, 14}},
       2,
       "{aaaa bbbb }x{cccc}y{ dddd eeee ffff gggg}x",
       "aaaa bbbb {cccc}y{ dddd eeee ffff gggg}x"},
  };
  for (const auto& [links, removed, before, after] : cases) {
    SCOPED_TRACE(before + " without " + std::to_string(removed));
    TestLinks test;
    char target = 'x';
    for (const auto& [start, end] : links) EXPECT_TRUE(test.link(start, end, std::string(1, target++)));
    EXPECT_EQ(test.linked(), before);
    test.unlink(removed);
    EXPECT_EQ(test.linked(), after);
    UndoLastStep();
    EXPECT_EQ(test.linked(), before);
    EXPECT_EQ(CheckStoryFlow(test.key(test.frame)), FlowFault::None);
    EXPECT_TRUE(test.errors.empty());
  }
}

TEST(StoryLinks, AWholeTextTakesAndLosesOne) {
  TestTyping test;
  PageObject* text = test.free("aaaa bbbb");
  EditTextObject(text);
  {
    EditStep step(StringId::UndoInternetLinkEdit);
    EXPECT_TRUE(LinkSelectedText(step, {.linkKind = HyperlinkKind::Mail, .target = "a@b"}));
  }
  EXPECT_EQ(linkUses().size(), 1u);
  {
    EditStep step(StringId::UndoInternetLinkEdit);
    UnlinkText(step, FindTextHyperlink());
  }
  EXPECT_TRUE(linkUses().empty());
  EXPECT_TRUE(openPublication()->hyperlinks.empty());
}

}  // namespace
}  // namespace fv
