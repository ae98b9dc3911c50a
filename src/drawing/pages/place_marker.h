// The picture of an object that moves with the pointer.
#pragma once

#include <vector>

#include "drawing/view/view_mapping.h"
#include "model/objects/objects.h"
#include "platform/graphics/surface.h"

namespace fv {

// Drawn round an object that is dragged, and round the place that it left, in document units: its frame as it is
// turned; of a line the line itself.
std::vector<Point> placeEdge(const PageObject& object);
void drawPlaceEdge(Surface& surface, const ViewMapping& mapping, const std::vector<Point>& edge, const Pen& pen);

// Lays the object over the view at half strength, where it would stand now, in place of the one before. It is drawn
// anew when its size changes, or when it is told that it looks otherwise. What takes long to draw is shown by its edge
// from then on.
enum class PlaceMarkerPicture { Same, Changed };
void DrawObjectPlaceMarker(PageObject* object, PlaceMarkerPicture which = PlaceMarkerPicture::Same);
// The whole of an object that is cropped, at a third of its strength outside the part that stays.
void DrawCropMarker(PageObject* object);
void HideObjectPlaceMarker();

}  // namespace fv
