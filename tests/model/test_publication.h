// A session of its own with a publication of one empty page, and short ways to put objects on it:
//
//   TestPublication test;
//   PageObject* box = test.box({0, 0, 100, 100});
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <ostream>
#include <vector>

#include "model/doors.h"
#include "model/frames/text_objects.h"
#include "model/hooks.h"
#include "model/identifiers.h"
#include "model/objects/groups.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_kinds.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "shared/error_reporter.h"

namespace fv {

struct TestPublication {
  Session session;
  std::vector<int> errors;  // internal errors, in their order
  std::vector<ModelEvent> events;
  ErrorCatcher catcher{[this](int code) { errors.push_back(code); }};

  explicit TestPublication(ModelHooks hooks = {}) {
    hooks.changed = [this](ModelEvent event) { events.push_back(event); };
    SetModelHooks(std::move(hooks));
    CreatePublication("Test");
  }
  ~TestPublication() { ClosePublication(); }

  Publication& publication() { return *openPublication(); }
  ObjectList& page() { return *shownList(); }

  PageNumber addPage() {
    InsertPageSlot(publication().pages, NewObjectList(), PagePlace::Last);
    return PageNumber(publication().pages.pageCount());
  }
  PageObject* add(ObjectKindCode kind, const Rect& rect = {0, 0, 1440, 1440}) {
    PageObject* object = AppendObject(&page(), CreateObject(kind));
    AssignObjectId(object);
    if (LineData* line = object->as<LineData>()) line->geometry = {{rect.left, rect.top}, {rect.right, rect.bottom}};
    setObjectRects(*object, {rect, rect});
    return object;
  }
  PageObject* box(const Rect& rect) { return add(ObjectKindCode::Box, rect); }
  PageObject* text(const Rect& rect, FramePageId frame = NoFramePage) {
    PageObject* object = add(ObjectKindCode::Text, rect);
    SetFramePage(object, frame);
    return object;
  }
  PageObject* group(std::initializer_list<PageObject*> members, bool grouped = true) {
    PageObject* group = add(ObjectKindCode::Group);
    for (PageObject* member : members) member->groupId = group->id;
    GroupObjects(group, grouped);
    RecalcGroupBounds(group);
    return group;
  }
  int countOf(ModelEvent event) const { return int(std::count(events.begin(), events.end(), event)); }
};

inline std::ostream& operator<<(std::ostream& out, const Point& p) { return out << '(' << p.x << ' ' << p.y << ')'; }
inline std::ostream& operator<<(std::ostream& out, const Rect& r) {
  return out << '(' << r.left << ' ' << r.top << ' ' << r.right << ' ' << r.bottom << ')';
}

}  // namespace fv
