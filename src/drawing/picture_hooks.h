// What drawing needs of later folders: pictures from files, embedded objects. Filled once when the program starts; an
// empty slot does nothing and gives 0.
#pragma once

#include <memory>
#include <string>

#include "drawing/object_drawers.h"
#include "shared/hook.h"

namespace fv {

struct PictureSource;

enum class PictureUse { Screen, Paper, Original };

struct DrawingHooks {
  // Zoom, place or size of the page view have changed.
  Hook<void()> viewChanged;

  // A file with the picture of an object that this folder reads; empty when there is none.
  Hook<std::string(PageObject& picture, PictureUse use)> pictureFile;
  Hook<int()> displayLimit;  // K that a bitmap for the screen takes at most; 0 and below: as many as it has

  Hook<bool(const DrawContext& context, PageObject& object)> drawEmbedded;
  Hook<std::shared_ptr<const PictureSource>(PageObject& object)> embeddedPicture;  // for the plates of its colors
};

void SetDrawingHooks(DrawingHooks hooks);
DrawingHooks& drawingHooks();

}  // namespace fv
