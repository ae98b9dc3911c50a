// PostScript of the program's own beside what it draws: the procedures of resources/separation.ps, the screens and ink
// of a plate, traps.
#pragma once

#include "drawing/printing/plates.h"
#include "platform/graphics/surface.h"

namespace fv {

// Once on each sheet, before all others.
void SendPostScriptHeader(Surface& surface);

// A plate of the four inks, or a switch for placed files.
enum class InkSwitch { CorrectInks = 100, PlainInks = 200, NoTraps = 202 };
void PsSelectInk(Surface& surface, int plateOrSwitch);
inline void PsSelectInk(Surface& surface, InkSwitch change) { PsSelectInk(surface, int(change)); }

// What is drawn from now on spreads by so many pixels.
struct TrapSpread {
  int pixels = 0;
  int smallestLetters = 0;  // smaller ones keep their shape
  bool ofSolidInk = true;
};
void PsSetTrapSpread(Surface& surface, const TrapSpread& spread);

}  // namespace fv
