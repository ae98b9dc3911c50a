// Where an object stands. The full rectangle is the whole shape or content, the visible one what a crop leaves; both
// are unturned. The bounds hold the turned visible part, without the line width.
#pragma once

#include "model/objects/geometry.h"
#include "model/objects/objects.h"

namespace fv {

struct ObjectRects {
  Rect full;
  Rect visible;
  bool cropped() const { return !(full == visible); }
};
ObjectRects objectRects(const PageObject& object);
// Bounds, attribute box and cache follow.
void setObjectRects(PageObject& object, const ObjectRects& rects);

void UpdateObjectBounds(PageObject* object);
Rect GetObjectBounds(const PageObject* object);
Rect CopyObjectRect(const PageObject* object);
Rect GetObjectOuterRect(const PageObject* object, bool withLine = false);
Point GetObjectVisibleTopLeft(const PageObject* object);

Point GetObjectOrigin(const PageObject* object);
int GetObjectRotation(const PageObject* object);
bool IsObjectRotated(const PageObject* object);

enum class ChangeMode { Add = 1, Set = 2, FirstPoint = 8 };
void SetObjectRotation(ChangeMode mode, PageObject* object, int value);

bool IsBoxCropped(const PageObject* box);
bool IsObjectCropped(const PageObject* object);
int lineWidthOf(const PageObject* object);  // its own or that of its attribute box
Rect InflateRectByLine(const PageObject* object, const Rect& rect, bool onScreen = false);

PasteboardFit CheckObjectInLimits(const PageObject* object);
bool IsObjectOriginInLimits(const PageObject* object);
void UpdateLinkedBounds(PageObject* object);

// A frame box takes the layout of its frame page along.
void OffsetObject(PageObject* object, std::int64_t dx, std::int64_t dy);
void OffsetTextObjectRects(PageObject* text, std::int64_t dx, std::int64_t dy);
void MoveObjectByRectDelta(PageObject* object, const Rect& oldRect, const Rect& newRect);
void ResizeObjectRect(PageObject* object, const Rect& oldRect, const Rect& newRect);

void updateAfterChange(PageObject& object);  // bounds, attribute box, cache

// Turns points with the object about its origin, or back.
void PositionObjectOnPage(const PageObject* object, std::span<Point> points, bool forward, bool inView = false);
Point SnapPoint(Point point);

}  // namespace fv
