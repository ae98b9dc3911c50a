// What the pages of a PDF file show.
#pragma once

#include <memory>

#include "platform/graphics/paper/paper_surface.h"

struct _cairo;

namespace fv {

class PdfDrawing : public PaperSurface {
 public:
  using PaperSurface::PaperSurface;
  virtual void beginPage(_cairo* target) = 0;  // in device pixels
  virtual void endPage() = 0;
  // Once the page is in the file. Until then it waits for them; released earlier, they would be copied.
  virtual void releasePictures() = 0;
};
std::unique_ptr<PdfDrawing> makePdfDrawing(const DeviceFacts& facts, DocumentPictures& pictures);

}  // namespace fv
