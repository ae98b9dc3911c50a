// The Text tool: a press on a text sets the caret there, on an empty frame begins a text in it, and on the empty page a
// text of its own.
#pragma once

#include "model/frames/frame_pages.h"
#include "model/objects/objects.h"

namespace fv {

// A press of the Text tool at the current point, or a double click of another one, on an object or the empty page.
// False: the object is only to be selected.
bool pressOnText(PageObject* object);

// Free text with the caret in it, as one undo step.
PageObject* createFreeText(Point corner, int width);
// An empty text in a frame page, with the caret in it; the first one there, or behind those that it has.
PageObject* CreateTextOnPage(FramePageId frame);
// After a story began with this text: one that finds no line because of a picture is its caption. That stands where
// other text leaves room for the picture.
void placeAsCaption(ObjectId text);
// With the attributes that new text has, or those of a style, in no list. A width of less than 80 is none.
OwnedObject newText(int width, const PageObject* style = nullptr);

// One that an edit leaves empty. When nothing was done since it was made, there is nothing to take back either.
void deleteEmptyText(PageObject* text);
// Who then writes on has one in its place. None when the text went in another way.
PageObject* beginAgain(ObjectId deleted);

}  // namespace fv
