// What drawing needs of the folders below it: pictures from files, embedded objects, the running print job. Filled once
// when the program starts; an empty slot does nothing and gives 0.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "drawing/object_drawers.h"
#include "platform/graphics/image.h"
#include "shared/hook.h"

namespace fv {

struct PictureSource;

enum class PictureUse { Screen, Paper, Original };

struct DrawingHooks {
  // Zoom, place or size of the page view have changed.
  Hook<void()> viewChanged;

  // A file with the picture of an object that this folder reads; empty when there is none.
  Hook<std::string(PageObject& picture, PictureUse use)> pictureFile;
  Hook<bool(const std::string& path, int pictureType)> validatePicture;
  Hook<Image(const std::string& path)> readBitmap;
  // The display copy, already loaded; none when the picture has no bitmap.
  Hook<Image(PageObject& picture)> loadBitmap;
  Hook<std::optional<Rect>(const std::string& path)> epsBounds;  // points

  Hook<bool(const DrawContext& context, PageObject& object)> drawEmbedded;
  Hook<std::shared_ptr<const PictureSource>(PageObject& object)> embeddedPicture;  // for the plates of its colors

  // False: the user stops the job.
  Hook<bool(int item, const std::string& text)> printProgress;
  Hook<bool(int number)> mergeRecord;
};

void SetDrawingHooks(DrawingHooks hooks);
DrawingHooks& drawingHooks();

}  // namespace fv
