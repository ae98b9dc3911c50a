// The pictures of the current category, as cards, with details or one as large as the window.
#pragma once

#include "companions/gallery.h"
#include "companions/view_layout.h"
#include "platform/desktop/windows/canvas.h"

namespace fv::companions {

Canvas createThumbnailView(const Canvas& parent);
const Canvas& thumbnailView();
const ViewLayout& viewLayout();

void layOutPictures();  // after the gallery or the view's size has changed
void scrollToRow(int row);
void selectPicture(int place);  // -1: none
void scrollSelectionIntoView();
void invalidateCard(int place);
void setViewMode(ViewMode mode);
void turnFitToWindow();  // on, or back to the mode before

}  // namespace fv::companions
