#include "drawing/printing/postscript_setup.h"

#include <algorithm>

#include "drawing/print_state.h"
#include "platform/files/folders.h"
#include "shared/paths.h"
#include "shared/resource_tables.h"
#include "shared/settings.h"
#include "shared/strings.h"

namespace fv {

// A file of that name beside the program takes the place of our own procedures. None from anywhere else.
static std::string header() {
  const std::string name = ReadSetting("Printing", "PostScriptHeader");
  std::vector<std::uint8_t> bytes;
  const bool plain = !name.empty() && name.find_first_of("/\\") == name.npos && name != "..";
  if (!plain || readWholeFile(joinPath(ProgramFolder(), name), bytes) != FileError::None || bytes.empty()) {
    return std::string(separationHeader);
  }
  return std::string(bytes.begin(), std::ranges::find(bytes, 0)) + "\n";
}

void SendPostScriptHeader(Surface& surface) {
  std::string text = header();
  if (printState().has(PrintFlags::Process)) {
    const SeparationValues& values = printState().separations;
    const auto &angles = values.angles, &frequencies = values.frequencies;
    text += "varlodict begin\n";
    text += fillPattern("/fvsa[%f %f %f %f]def\n", {angles[0], angles[1], angles[2], angles[3]});
    text += fillPattern("/fvf[%f %f %f %f]def\n", {frequencies[0], frequencies[1], frequencies[2], frequencies[3]});
    text += fillPattern("fvbs fvsssp\n/fvminc %f def\n/fvyinm %f def\n/fvsepmode 1 def\nend\n",
                        {values.magentaInCyan, values.yellowInMagenta});
  }
  surface.postScript(text);
}

void PsSelectInk(Surface& surface, int code) {
  static constexpr std::string_view Inks[] = {"fvcs", "fvms", "fvys", "fvbs"};
  std::string text = "varlodict begin\n";
  if (code >= ColorItem::Cyan && code <= ColorItem::Black) {
    const std::string_view ink = Inks[code - ColorItem::Cyan];
    text += fillPattern("%s fvssrgbp\n%s fvsssp\n/fvink %s def\n", {ink, ink, ink});
  } else if (InkSwitch(code) == InkSwitch::NoTraps) {
    text += "/fvtrp false def\n";
  } else {
    text += InkSwitch(code) == InkSwitch::CorrectInks ? "/fvdc true def\n" : "/fvdc false def\n";
  }
  surface.postScript(text + "end\n");
}

void PsSetTrapSpread(Surface& surface, const TrapSpread& spread) {
  surface.postScript(
      fillPattern("varlodict begin\n/fvtrp true def\n/fvsprd %d def\n/fvsmall %d def\n/fvtop %d def\nend\n",
                  {spread.pixels, spread.smallestLetters, spread.ofSolidInk ? -1 : 0}));
}

}  // namespace fv
