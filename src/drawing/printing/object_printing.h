// Objects on their way to a sheet: left out, in the grays of a plate, with traps, or as the PostScript that they are.
#pragma once

#include <functional>
#include <vector>

#include "drawing/object_drawers.h"
#include "drawing/printing/plates.h"

namespace fv {

// One sheet of one plate.
class ObjectPrinting {
 public:
  ObjectPrinting(Surface& surface, const Plate& plate);

  // The procedure draws the object where it stands.
  void PrintObject(const DrawContext& context, PageObject& object, const std::function<void(const DrawContext&)>& draw);

 private:
  void printOnPlate(const DrawContext& context, PageObject& object,
                    const std::function<void(const DrawContext&)>& draw);
  void printAsItIs(const DrawContext& context, PageObject& object, const std::function<void(const DrawContext&)>& draw);
  bool sendFile(const DrawContext& context, PageObject& object);  // in place of a drawing, where PostScript is taken
  void needProcedures();

  Surface& surface_;
  Plate plate_;
  bool hasProcedures_ = false;
  std::vector<Rect> inked_;    // where objects have left ink, in device pixels
  std::vector<Rect> covered_;  // where they cover the paper on any plate
};

}  // namespace fv
