#include "drawing/printing/object_printing.h"

#include <algorithm>

#include "drawing/pages/page_objects.h"
#include "drawing/picture_hooks.h"
#include "drawing/print_state.h"
#include "drawing/printing/bitmap_printing.h"
#include "drawing/printing/eps_placement.h"
#include "drawing/printing/missing_pictures.h"
#include "drawing/printing/plate_colors.h"
#include "drawing/printing/postscript_setup.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_queries.h"
#include "model/picture_entries.h"
#include "platform/files/folders.h"
#include "platform/graphics/paper/postscript_surface.h"

namespace fv {

ObjectPrinting::ObjectPrinting(Surface& surface, const Plate& plate) : surface_(surface), plate_(plate) {
  if (plate_.code < 0) return;
  needProcedures();
  if (printState().has(PrintFlags::Process)) PsSelectInk(surface_, plate_.isInk() ? plate_.code : ColorItem::Black);
}

void ObjectPrinting::needProcedures() {
  if (!std::exchange(hasProcedures_, true)) SendPostScriptHeader(surface_);
}

void ObjectPrinting::PrintObject(const DrawContext& context, PageObject& object,
                                 const std::function<void(const DrawContext&)>& draw) {
  const bool picture = object.as<PictureData>() || object.as<OleData>();
  if (picture && printState().has(PrintFlags::NoPictures)) {
    if (plate_.code < 0 || plate_.isBlack()) drawObjectOutline(context, object);
    return;
  }
  if (plate_.code < 0) return printAsItIs(context, object, draw);
  printOnPlate(context, object, draw);
}

bool ObjectPrinting::sendFile(const DrawContext& context, PageObject& object) {
  if (!surface_.facts().takesPostScript) return false;
  if (!isEps(object)) return printState().has(PrintFlags::OpiComments) && PrintBitmapPicture(context, object);
  needProcedures();
  return PlaceEpsObject(context, object, plate_);
}

void ObjectPrinting::printAsItIs(const DrawContext& context, PageObject& object,
                                 const std::function<void(const DrawContext&)>& draw) {
  const PictureEntry* entry = pictureEntryOf(&object);
  if (entry && !fileExists(entry->path) && drawingHooks().pictureFile(object, PictureUse::Paper).empty()) {
    return noteMissingPicture(object);
  }
  if (!sendFile(context, object)) return draw(context);
  notePaintedByText(surface_, GetObjectScreenRect(context, object));
}

// Whether something printed over it could leave a gap.
static bool coversPaper(const PageObject& object) {
  const ShapeData* shape = object.as<ShapeData>();
  if (!shape) return object.as<PictureData>() || object.as<OleData>();
  const PatternCode pattern = shape->style.fillPattern;
  return pattern != PatternCode::None && pattern != PatternCode::White && shape->style.fillColor != WhiteValue;
}

// Closes the gap that opens beside what lies below when sheets don't meet exactly.
static void beginTrap(const DrawContext& context, const PageObject& object, const Plate& plate) {
  const SeparationValues& values = printState().separations;
  // Black that is added to what lies below it leaves no gap.
  const bool solidToo = !plate.isBlack() || !printState().has(PrintFlags::OverprintBlack);
  if (object.isText()) {
    return PsSetTrapSpread(context.surface, {context.mapping.lengthX(values.textTrap),
                                             context.mapping.lengthX(values.smallestTrappedText), solidToo});
  }
  const Rect bounds = GetObjectBounds(&object);
  const int side = object.as<LineData>() ? lineWidthOf(&object) : std::min(bounds.width(), bounds.height());
  const double wanted = double(side) * double(values.trapPercent) / 100;
  const int trap = int(std::min(wanted, double(values.largestTrap)));
  PsSetTrapSpread(context.surface, {context.mapping.lengthX(trap), 0, solidToo});
}

void ObjectPrinting::printOnPlate(const DrawContext& context, PageObject& object,
                                  const std::function<void(const DrawContext&)>& draw) {
  const Rect place = GetObjectScreenRect(context, object);
  const auto below = [&](const std::vector<Rect>& others) {
    return std::ranges::any_of(others, [&](const Rect& other) { return other.intersects(place); });
  };
  const ObjectOnPlate colors(plate_, !below(inked_));
  DrawContext separated = context;
  separated.plate = &colors;
  const bool ownColors = ObjectFlag(&object, ObjectFlags::OwnPrintColors);
  const bool traps =
      printState().has(PrintFlags::Trapping) && surface_.facts().takesPostScript && !ownColors && below(covered_);
  if (traps) beginTrap(context, object, plate_);
  printAsItIs(separated, object, draw);
  if (traps) PsSelectInk(surface_, InkSwitch::NoTraps);
  if (colors.leftInk() || isEps(object)) inked_.push_back(place);
  if (coversPaper(object)) covered_.push_back(place);
}

}  // namespace fv
