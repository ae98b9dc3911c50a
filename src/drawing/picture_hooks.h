// What drawing needs of the folders below it: pictures from files, embedded objects, the running print job. Filled once
// when the program starts; an empty slot does nothing and gives 0.
#pragma once

#include <optional>
#include <string>

#include "drawing/object_drawers.h"
#include "platform/graphics/image.h"
#include "shared/hook.h"

namespace fv {

struct DrawingHooks {
  // Zoom, place or size of the page view have changed.
  Hook<void()> viewChanged;

  // Turns the picture of an object into a file that this folder reads; the file's path, empty when it cannot be done.
  // The mode says what is wanted: 17 the picture itself, 522 its display copy, 8714 an enhanced metafile, 32801 its
  // metafile form.
  Hook<std::string(PageObject& picture, int mode)> pictureFile;
  Hook<bool(const std::string& path, int pictureType)> validatePicture;
  Hook<Image(const std::string& path)> readBitmap;
  // The display copy, already loaded; none when the picture has no bitmap.
  Hook<Image(PageObject& picture)> loadBitmap;
  Hook<std::optional<Rect>(const std::string& path)> epsBounds;  // points

  Hook<bool(const DrawContext& context, PageObject& object)> drawEmbedded;
  Hook<std::string(PageObject& object, int mode)> embeddedPicture;

  // False: the user stops the job.
  Hook<bool(int item, const std::string& text)> printProgress;
  Hook<bool(int number)> mergeRecord;
};

void SetDrawingHooks(DrawingHooks hooks);
DrawingHooks& drawingHooks();

}  // namespace fv
