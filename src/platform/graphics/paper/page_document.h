// A document of pages in the making: a PostScript file, a PDF file or a printer's job. One surface serves all its
// pages.
#pragma once

#include "platform/graphics/surface.h"

namespace fv {

struct PageFormat {
  double width = 595.276;  // points, as the sheet is read; A4 upright
  double height = 841.89;
  RectF margins = {0, 0, 0, 0};  // points at each side that the device cannot print on
  double dotsPerInch = 600;
  bool color = true;
  bool upsideDown = false;  // what is drawn, on the sheet
};

// The same sheet, drawn on from its other end.
PageFormat turnedOver(PageFormat format);

DeviceFacts factsOf(const PageFormat& format);

// What went wrong first. The numbers are those that the messages to the user are chosen by.
enum class PageFailure : int { None = 1, General = -1, Cancelled = -3, DiskFull = -4, OutOfMemory = -5 };

class PageDocument {
 public:
  // One that was not finished is aborted.
  virtual ~PageDocument() = default;

  // Draws only between startPage and endPage. Each page begins with the whole clip, no mapping and PenRule::Copy.
  virtual Surface& surface() = 0;

  // All answer false after a failure, and do nothing from then on.
  virtual bool startPage() = 0;
  virtual bool endPage() = 0;
  virtual bool finish() = 0;

  // Who reads the document on a screen gets from here, in device pixels of the present page, to another one, counted
  // from 1, which may come later. Paper leads nowhere.
  virtual void linkToPage(const Rect&, int) {}
  // For a print shop: where the present page is to be cut, and how far what is printed reaches beyond.
  virtual void cutAt(const RectF&, const RectF&) {}

  virtual void abort() = 0;  // leaves no file and no job behind
  virtual PageFailure failure() const = 0;
};

}  // namespace fv
