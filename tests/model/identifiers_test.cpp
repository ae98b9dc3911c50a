#include "model/id_remapping.h"
#include "model/test_publication.h"

namespace fv {

TEST(IdentifierTest, TranslatesByContext) {
  TestPublication test;
  EXPECT_EQ(remapped(ObjectId(17)), ObjectId(17));  // without a table numbers stay
  beginRemapping(*openPublication());
  RemapId(IdOperation::SetContext, 2);
  const ObjectId a = remapped(ObjectId(17));
  EXPECT_EQ(remapped(ObjectId(17)), a);
  EXPECT_EQ(RemapId(IdOperation::SetContext, 3), 2);
  EXPECT_NE(remapped(ObjectId(17)), a);
  EXPECT_EQ(RemapId(IdOperation::OldObject, a.value), 17);
  EXPECT_EQ(remapped(FramePageId(5)), FramePageId(1));
  EXPECT_EQ(remapped(FramePageId(9)), FramePageId(2));
  EXPECT_EQ(remapped(NoFramePage), NoFramePage);
  RemapId(IdOperation::Close);
  EXPECT_TRUE(test.errors.empty());
  RemapId(IdOperation::Close);
  EXPECT_EQ(test.errors, std::vector{4290});
}

TEST(IdentifierTest, TranslatesWhatObjectsReferTo) {
  TestPublication test;
  beginRemapping(*openPublication());
  RemapId(IdOperation::SetContext, 1);
  const OwnedObject picture = CreateObject(ObjectKindCode::Picture), box = CreateObject(ObjectKindCode::Box);
  picture->id = ObjectId(100);
  picture->groupId = ObjectId(102);
  picture->as<PictureData>()->style.attributeObjectId = box->id = ObjectId(101);
  box->as<ShapeData>()->geometry.linkedObjectId = picture->id;
  InitObjectHeader(picture.get());
  InitObjectHeader(box.get());
  EXPECT_NE(picture->id, ObjectId(100));
  EXPECT_EQ(picture->as<PictureData>()->style.attributeObjectId, box->id);
  EXPECT_EQ(box->as<ShapeData>()->geometry.linkedObjectId, picture->id);
  EXPECT_EQ(picture->groupId, remapped(ObjectId(102)));

  const OwnedObject ole = CreateObject(ObjectKindCode::Ole);
  ole->id = ObjectId(103);
  InitObjectHeader(ole.get());
  EXPECT_EQ(ole->as<OleData>()->geometry.resourceNumber, 103);  // names its storage in the file
  RemapId(IdOperation::Close);
}

TEST(IdentifierTest, PutsNewObjectsOnTheSideWorkedOn) {
  TestPublication test;
  PageObject* copied = test.box({0, 0, 10, 10});
  copied->objectFlags = ObjectFlags::RightMaster | ObjectFlags::Locked;
  AssignObjectId(copied);
  EXPECT_EQ(copied->objectFlags, ObjectFlags::Locked);
  viewWords().newObjectView = MasterView::Left;
  EXPECT_EQ(test.box({0, 0, 10, 10})->objectFlags, ObjectFlags::LeftMaster);
}

}  // namespace fv
