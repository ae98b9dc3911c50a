// Left and right pages, the master page that an object belongs to, and objects beside the page.
#pragma once

#include "model/edit_state.h"

namespace fv {

bool IsLeftHandPage(PageNumber page);
bool showsTwoPages();                 // the page shown has its partner beside it
bool showsTwoPages(PageNumber page);  // so has this one whenever it is shown
MasterView GetMasterPageSide(const PageObject* object);
bool repeatsOnPages(const PageObject* object);  // belongs to a master page, by itself or with its frame or group
bool IsObjectInMasterView(const PageObject* object);
bool IsObjectInCurrentView(const PageObject* object);  // shows on the page or master page now viewed

enum class OffPage { Pasteboard = 5, OtherPage = 6, Library = 7 };
bool IsObjectOffPage(const PageObject* object, OffPage mode);

}  // namespace fv
