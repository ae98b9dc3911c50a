// An object or a story that was chosen from a list is shown where it stands.
#pragma once

#include "model/objects/objects.h"
#include "model/view_words.h"

namespace fv {

struct StoryOrObject {
  FramePageId frame;  // whose story it is; none for an object
  ObjectId object;
  PageNumber page;
  MasterView master = MasterView::Page;  // the side of an object on a master page
};
StoryOrObject placeOf(const PageObject& object);
// It becomes the selected object; on wish its text is edited. False when it is gone.
bool GoToStoryOrPage(const StoryOrObject& place, bool edit = false);

// What the user sees, for whoever shows him other places and leads him back.
struct UserView {
  PageNumber page;
  MasterView master = MasterView::Page;
  ObjectId selected;
  int zoom = 100, zoomCommand = 0;
  Point origin;
};
UserView userView();
void goBackTo(const UserView& view);

}  // namespace fv
