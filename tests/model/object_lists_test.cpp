#include "model/objects/object_lists.h"

#include "model/test_publication.h"

namespace fv {

static std::string order(const ObjectList& list) {
  std::string names;
  for (const PageObject& object : list.objects) names += object.name;
  return names;
}

static PageObject* named(TestPublication& test, const char* name) {
  PageObject* object = test.box({0, 0, 100, 100});
  object->name = name;
  return object;
}

TEST(ObjectListTest, PutsObjectsWhereTheyBelong) {
  const struct {
    ListPlace where;
    bool withReference;
    const char* expected;
  } cases[] = {{ListPlace::Before, true, "ABXC"},  {ListPlace::After, true, "ABCX"},
               {ListPlace::Front, true, "XABC"},   {ListPlace::After, false, "ABCX"},
               {ListPlace::Before, false, "ABCX"}, {ListPlace::BeforeGroup, false, "XABC"}};
  for (const auto& [where, withReference, expected] : cases) {
    TestPublication test;
    named(test, "A");
    named(test, "B");
    PageObject* c = named(test, "C");
    PageObject* x = named(test, "X");
    AddObjectToList(&test.page(), x, where, withReference ? c : nullptr);
    EXPECT_EQ(order(test.page()), expected);
  }
}

TEST(ObjectListTest, KeepsGroupsTogether) {
  TestPublication test;
  named(test, "A");
  PageObject* b = named(test, "B");
  PageObject* c = named(test, "C");
  named(test, "D");
  PageObject* group = test.group({b, c});
  group->name = "G";
  EXPECT_EQ(order(test.page()), "ABGCD");  // the record stands right in front of its topmost member
  PageObject* x = named(test, "X");
  AddObjectToList(&test.page(), x, ListPlace::AfterGroup, b);
  EXPECT_EQ(order(test.page()), "ABGCXD");
  AddObjectToList(&test.page(), x, ListPlace::BeforeGroup, c);
  EXPECT_EQ(order(test.page()), "AXBGCD");
}

TEST(ObjectListTest, WalksObjectsUnderThePointer) {
  TestPublication test;
  PageObject* bottom = named(test, "A");
  PageObject* middle = named(test, "B");
  PageObject* top = named(test, "C");
  test.box({500, 500, 600, 600});
  toolState().currentPoint = {50, 50};
  PageObject* object = topmostAtPointer(test.page(), 0);
  EXPECT_EQ(object, top);
  EXPECT_EQ(object = NextObjectAtPointer(HitWalk::NextBelow, object, 0), middle);
  EXPECT_EQ(object = NextObjectAtPointer(HitWalk::NextBelow, object, 0), bottom);
  EXPECT_EQ(NextObjectAtPointer(HitWalk::NextBelow, object, 0), nullptr);
  EXPECT_EQ(NextObjectAtPointer(HitWalk::FirstAbove, bottom, 0), middle);
  toolState().handleMargin = {20, 20};
  toolState().currentPoint = {115, 50};
  EXPECT_EQ(topmostAtPointer(test.page(), 0), top);
  EXPECT_EQ(topmostAtPointer(test.page(), 1), nullptr);  // exact
  top->state = ObjectState::Deleted;
  EXPECT_EQ(topmostAtPointer(test.page(), 0), middle);
}

TEST(ObjectListTest, UnlinkingEndsTheSelection) {
  TestPublication test;
  PageObject* box = named(test, "A");
  editState().selected = box;
  ObjectList other;
  EXPECT_EQ(UnlinkObject(&other, box), nullptr);
  const OwnedObject owned = UnlinkObject(&test.page(), box);
  EXPECT_EQ(owned.get(), box);
  EXPECT_FALSE(editState().selected);
  EXPECT_TRUE(test.page().objects.empty());
}

}  // namespace fv
