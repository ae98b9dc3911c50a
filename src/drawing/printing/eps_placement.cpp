#include "drawing/printing/eps_placement.h"

#include "drawing/drawing_state.h"
#include "drawing/picture_hooks.h"
#include "drawing/print_state.h"
#include "drawing/printing/postscript_setup.h"
#include "drawing/printing/postscript_templates.h"
#include "drawing/printing/turned_place.h"
#include "drawing/shapes/clip_paths.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_kinds.h"
#include "model/picture_entries.h"
#include "platform/files/eps_files.h"
#include "platform/files/files.h"
#include "shared/paths.h"
#include "shared/strings.h"

namespace fv {

bool isEps(PictureTypeCode type) {
  return type == PictureTypeCode::PlainEps || type == PictureTypeCode::EpsWithHeader ||
         type == PictureTypeCode::EpsWithMetafile;
}
bool isEps(const PageObject& object) {
  const PictureEntry* entry = pictureEntryOf(&object);
  return entry && isEps(entry->pictureType);
}

// ---- Its colors

static void PsSetWhite(Surface& surface) {
  surface.postScript("/fvca true def\n/fvtr 1 def\n/fvtg 1 def\n/fvtb 1 def\n/fvtint 100 def\n");
}

static void PsSetTintColor(Surface& surface, Color color) {
  surface.postScript(fillPattern("/fvcr true def\n/fvtr %d 255 div def\n/fvtg %d 255 div def\n/fvtb %d 255 div def\n",
                                 {color.red, color.green, color.blue}));
}

static bool correctsInks() {
  const SeparationValues& values = printState().separations;
  return values.magentaInCyan > 0 || values.yellowInMagenta > 0;
}

// Those with a plate of their own keep it.
static void sendNamedColors(Surface& surface, const Plate& plate) {
  std::string text = "/fvnames<<";
  for (const Plate& other : plateList()) {
    if (!other.isInk()) text += std::to_string(other.color) + " 0\n";
  }
  surface.postScript(text + fillPattern(">>def\n/fvown %d def\n", {plate.isInk() ? -1 : int(plate.color)}));
}

// Its other own colors are separated while it runs; without inks they belong to the black plate. False when the plate
// leaves it out.
static bool setColors(const DrawContext& context, const PageObject& picture, const Plate& plate) {
  Surface& surface = context.surface;
  const ColorValue color = pictureColor(&picture);
  std::optional<Color> shades;
  if (color != OwnColors) {
    shades = drawnColor(context, color);
    if (!shades) return false;
  } else if (plate.code >= 0 && !plate.isInk()) {
    shades = plate.color == BlackValue ? Black : White;
  } else if (plate.isInk() && correctsInks()) {
    PsSelectInk(surface, InkSwitch::CorrectInks);
  }
  surface.postScript("varlodict begin\n");
  if (shades == White && context.plate) {
    PsSetWhite(surface);
  } else if (shades) {
    PsSetTintColor(surface, *shades);
  }
  surface.postScript(fillPattern("/fvtint %d def\n", {pictureTint(&picture)}));
  if (color == OwnColors && context.plate) sendNamedColors(surface, plate);
  return true;
}

static void resetColors(Surface& surface) {
  surface.postScript(
      "/fvca false def\n/fvcr false def\n/fvdc false def\n/fvtint 100 def\n/fvnames 0 dict def\n/fvown -1 def\n");
}

// ---- Its place

static void PsBeginEpsSave(Surface& surface) {
  sendTemplate(surface, "%n/VARLOSAVE save def%n/showpage {} def /copypage {} def%n");
}
static void PsEndEpsSave(Surface& surface) { sendTemplate(surface, "%nVARLOSAVE restore%n"); }

// Three decimals would be too few to make a large file small.
static void sendScale(Surface& surface, double x, double y) {
  constexpr double Fine = 1000;
  sendTemplate(surface, "%0 %1 scale%n", {x * Fine, y * Fine});
  sendTemplate(surface, "%0 %1 scale%n", {1 / Fine, 1 / Fine});
}

static void WriteEpsTransform(const DrawContext& context, const PageObject& picture, const EpsFile& file) {
  Surface& surface = context.surface;
  const DeviceFacts facts = surface.facts();
  const double x = 72 / facts.dotsPerInchX, y = 72 / facts.dotsPerInchY;  // points of a dot
  // From dots that count downwards to points from the paper's lower left corner.
  surface.postScript(fillPattern("0 %d translate\n%d 72 div %d 72 div scale\n",
                                 {facts.size.height, facts.dotsPerInchX, -facts.dotsPerInchY}));
  surface.postScript(
      fillPattern("%f %f translate\n", {facts.paper.left * x, (facts.size.height - facts.paper.bottom) * y}));

  const TurnedPlace place = turnedPlaceOf(context, picture);
  const PointF at{(place.at.x - facts.paper.left) * x, (facts.paper.bottom - place.at.y) * y};
  const double width = place.width * x, height = place.height * y;
  if (IsObjectRotated(&picture)) {
    sendTemplate(surface, "%0 %1 translate%n%2 rotate%n", {at.x, at.y, -place.angle});
  } else {
    sendTemplate(surface, "%0 %1 translate%n", {at.x, at.y});
  }
  const bool across = isFlippedAcross(&picture), down = isFlippedDown(&picture);
  if (across || down) {
    sendTemplate(surface, "%0 %1 translate%n%2 %3 scale%n",
                 {across ? width : 0, down ? height : 0, across ? -1. : 1., down ? -1. : 1.});
  }
  sendScale(surface, width / file.width(), height / file.height());
  sendTemplate(surface, "%0 %1 translate%n", {double(-file.box.left), double(-file.box.bottom)});
}

// ---- Its text

// Print services count pages by the comments of the whole job and skip those of a placed file. A file that says too
// early where it ends loses that comment.
static void keepInside(std::string& text) {
  constexpr std::string_view Begin = "%%BeginDocument", End = "%%EndDocument";
  int depth = 0;
  for (std::size_t at = text.find("%%"); at != text.npos; at = text.find("%%", at + 2)) {
    if (at > 0 && text[at - 1] != '\n' && text[at - 1] != '\r') continue;
    const std::string_view comment = std::string_view(text).substr(at, Begin.size());
    if (comment == Begin) ++depth;
    if (comment.starts_with(End) && --depth < 0) text[at + 1] = ' ', depth = 0;
  }
}

static std::string commentText(std::string text) {
  for (char& letter : text) {
    if (std::uint8_t(letter) < 32 || letter == 127) letter = ' ';
  }
  return text;
}

static void CopyEpsData(Surface& surface, const std::string& name, std::string text) {
  keepInside(text);
  std::string mark;
  for (int number = 1; mark.empty() || text.find(mark) != text.npos; ++number) {
    mark = "%FvEnd" + std::to_string(number);
  }
  surface.postScript("%%BeginDocument: " + commentText(name) + "\n(" + mark + ")fvrun\n");
  surface.postScript(text);
  surface.postScript("\n" + mark + "\n%%EndDocument\n");
}

static std::optional<std::string> postScriptOf(const std::string& path, const EpsFile& file) {
  File open;
  if (openFile(path, FileAccess::Read, open) != FileError::None) return std::nullopt;
  std::string text(std::size_t(file.length), '\0');
  std::size_t count = 0;
  const std::span<std::uint8_t> bytes(reinterpret_cast<std::uint8_t*>(text.data()), text.size());
  if (readFileAt(open, file.start, bytes, count) != FileError::None || count != text.size()) return std::nullopt;
  return text;
}

bool PlaceEpsObject(const DrawContext& context, PageObject& picture, const Plate& plate) {
  const std::string path = drawingHooks().pictureFile(picture, PictureUse::Original);
  const std::optional<EpsFile> file = path.empty() ? std::nullopt : readEpsFile(path);
  std::optional<std::string> text = file ? postScriptOf(path, *file) : std::nullopt;
  if (!text) return false;
  Surface& surface = context.surface;
  const ObjectClip clip(context, picture);
  const int level = surface.save();
  if (!IsObjectRotated(&picture)) clipToCrop(context, objectRects(picture).visible);
  if (!setColors(context, picture, plate)) {
    surface.restore(level);
    return true;
  }
  PsBeginEpsSave(surface);
  WriteEpsTransform(context, picture, *file);
  CopyEpsData(surface, GetPathFileName(pictureEntryOf(&picture)->path), std::move(*text));
  PsEndEpsSave(surface);
  resetColors(surface);
  surface.postScript("end\n");
  surface.restore(level);
  return true;
}

}  // namespace fv
