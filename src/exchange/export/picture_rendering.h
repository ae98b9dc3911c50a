// The page or the selection, drawn at any size for a file.
#pragma once

#include <set>
#include <vector>

#include "drawing/pages/page_objects.h"
#include "platform/graphics/image.h"
#include "platform/graphics/metafiles/metafile_records.h"
#include "platform/graphics/paper/page_document.h"

namespace fv {

enum class ExportScope { Page, Selection };

class ExportedObjects {
 public:
  explicit ExportedObjects(ExportScope scope);

  bool empty() const { return area_.empty(); }
  const Rect& area() const { return area_; }   // document units; with lines
  Size size(int dotsPerInch) const;            // device pixels
  ViewMapping mapping(int dotsPerInch) const;  // its top left corner lies at 0
  PageFormat pageFormat() const;               // of a page as large, for printers

  Image bitmap(int dotsPerInch) const;  // on white; without pixels when it would be too large
  Metafile metafile(MetafileKind kind) const;
  void draw(Surface& surface, int dotsPerInch) const;
  // Through a procedure, as pages are printed.
  bool draw(const DrawContext& context, const ObjectPrinter& print) const;

 private:
  bool holds(PageObject& object, int shift) const;

  ExportScope scope_;
  std::set<int> selected_;
  Rect area_;
};

// The first page with some pasteboard around it, for file dialogs. Templates are chosen from larger ones, without it.
enum class PreviewSize { Usual = 1, Double = 2 };
Image firstPagePreview(PreviewSize size = PreviewSize::Usual);

}  // namespace fv
