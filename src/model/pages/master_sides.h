// Left and right pages, the master page that an object belongs to, and objects beside the page.
#pragma once

#include "model/objects/objects.h"
#include "model/view_words.h"

namespace fv {

struct Publication;

bool IsLeftHandPage(const Publication& publication, PageNumber page);
bool showsTwoPages(const Publication& publication, PageNumber page);       // its partner is shown beside it
MasterView masterOfPage(const Publication& publication, PageNumber page);  // whose objects it shows
MasterView GetMasterPageSide(const PageObject* object);
bool repeatsOnPages(const PageObject* object);  // belongs to a master page, by itself or with its frame or group
bool IsObjectInMasterView(const Publication& publication, const PageObject* object);
// Shows on that page, or on the master page that is viewed in its place.
bool IsObjectInView(const Publication& publication, PageNumber page, const PageObject* object);
// Whether the object stands where the text does: beside text of that page its own objects and those of the master page
// that it shows, beside text of a master page those of master pages alone, and designs of the Portfolio beside none.
// The same in every view.
bool standsBesideText(const Publication& publication, PageNumber page, const PageObject* object,
                      const PageObject* text);

// Which object decides where one belongs: the frame box for its text, the outermost group for a member, the owner for
// an outline and for a box that holds the line and fill of another object.
const PageObject* decidingObject(const PageObject* object);

enum class OffPage { Pasteboard = 5, OtherPage = 6, Library = 7 };  // the first: beside the pages
bool IsObjectOffPage(const PageObject* object, OffPage mode);

bool isOfMaster(const PageObject& object);
bool isOfPasteboard(const PageObject& object);  // lies beside the pages, and no page keeps it
bool isOfLibrary(const PageObject& object);
// One of these: it goes along when the user turns to another page.
bool belongsToNoPage(const PageObject& object);

}  // namespace fv
