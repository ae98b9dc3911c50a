#include "frame/dialog_kit/attribute_lists.h"

#include <gtest/gtest.h>

#include "model/publication.h"
#include "platform/testing/answers.h"
#include "platform/testing/dialog_user.h"
#include "platform/testing/test_application.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_texts.h"
#include "shared/number_of.h"

namespace fv {
namespace {

class AttributeListsTest : public testing::Test, protected TestApplication {
 protected:
  AttributeListsTest() { CreatePublication("Lists"); }
  void onDialog(DialogId id, const std::function<void(Dialog)>& user) {
    answers.dialog(user);
    DialogListener listener;
    runDialog({}, describeDialog(numberOf(id)), listener);
  }
  Session session;
  Answers answers;
};

TEST_F(AttributeListsTest, AreFilledByTheirNumbers) {
  struct Case {
    int list, item, count;
    std::string first, last;
  };
  const Case character[] = {
      {205, 1145, 20, "4 pt", "250 pt"},   {206, 1141, 8, "80%", "150%"},        {202, 202, 10, "10%", "100%"},
      {208, 211, 13, "-30 deg", "30 deg"}, {235, 235, 15, "[Register]", "Gray"},
  };
  onDialog(DialogId::Character, [&](Dialog dialog) {
    for (const Case& c : character) {
      EXPECT_TRUE(FillAttributeControl(dialog, c.list, false));
      const Control control = dialog.item(c.item);
      EXPECT_EQ(control.count(), c.count) << c.list;
      EXPECT_EQ(control.entry(0), c.first) << c.list;
      EXPECT_EQ(control.entry(control.count() - 1), c.last) << c.list;
    }
    EXPECT_FALSE(FillAttributeControl(dialog, 1, false));
  });
}

TEST_F(AttributeListsTest, PatternColorAndShadeGoTogether) {
  onDialog(DialogId::Fill, [&](Dialog dialog) {
    for (const int list : {200, 201, 202}) FillAttributeControl(dialog, list, false);
    const auto change = [&](int id, int entry) {
      ColorAndTint group;
      dialog.item(id).select(entry);
      HandleColorTintNotify(dialog, id, Chosen, group);
      return group;
    };
    dialog.item(201).select(1);  // clear
    dialog.item(202).select(4);
    const ColorAndTint pattern = change(200, 2);
    EXPECT_TRUE(pattern.styleChanged && pattern.tintChanged && pattern.colorChanged);
    EXPECT_EQ(dialog.item(202).selected(), 9) << "the full shade";
    EXPECT_EQ(dialog.item(201).selected(), 3) << "a color to see it in";
    EXPECT_TRUE(change(202, 5).styleChanged);
    EXPECT_EQ(dialog.item(200).selected(), 0) << "solid";
  });
}

}  // namespace
}  // namespace fv
