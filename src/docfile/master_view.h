// The views of the master pages, and turning pages.
#pragma once

#include "model/edit_state.h"

namespace fv {

// Leaves the page for a master page or comes back.
enum class ViewChange { Painted, Quiet };
void SetMasterPageView(MasterView view, ViewChange change = ViewChange::Painted);

void GoToMasterView(MasterView view, PageNumber page);

enum class PageTurn { Previous, Next };
void TurnPage(PageTurn turn, bool toEnd = false);

}  // namespace fv
