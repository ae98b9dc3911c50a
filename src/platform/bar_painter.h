// Buttons, fields and swatches of bars in every state. All measures of a call are device pixels of the surface; lines
// and icons grow with its resolution.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "platform/surface.h"
#include "platform/theme.h"

namespace fv {

struct FaceState {
  bool hover = false;
  bool pressed = false;  // held down
  bool on = false;
  bool enabled = true;
  bool focus = false;  // keyboard
};

// Behind the icon or text of a button: nothing while it is neither on nor touched.
void paintButtonFace(Surface& surface, const Rect& button, const FaceState& face);
// Icon in the middle; the name as in icons.h.
void paintIconButton(Surface& surface, const Rect& button, std::string_view icon, const FaceState& face);
void paintTextButton(Surface& surface, const Rect& button, std::string_view text, const FaceState& face);
Color buttonTextColor(const FaceState& face);

enum class FieldEnd { None, List, Arrows };

// The frame of a field with its arrows, and its text when no control stands in it. A value field starts with its icon.
void paintField(Surface& surface, const Rect& field, std::string_view text, FieldEnd end, const FaceState& face,
                std::string_view icon = {});

enum class SwatchKind { Plain, None, Mixed };

// On: the current colour, with a ring that reaches 3 beyond the swatch.
void paintSwatch(Surface& surface, const Rect& swatch, Color color, SwatchKind kind, const FaceState& face);

void paintSeparator(Surface& surface, const Rect& place);  // along its longer side, in the middle of the other

// A track with the names of a bar's pages, the current one raised.
void paintTabTrack(Surface& surface, const Rect& track, std::span<const std::string> names, int current,
                   int hover = -1);

// 0 to 1.
void paintProgress(Surface& surface, const Rect& bar, double done);
void paintSlider(Surface& surface, const Rect& slider, double value, const FaceState& face);

// Panel, edge and caption of a floating bar, without its shadow, which the desktop or the canvas draws.
enum class CaptionButton { None, Roll, Close };
void paintFloatingBar(Surface& surface, const Rect& bar, std::string_view name, bool rolledUp,
                      CaptionButton hover = CaptionButton::None);
Rect captionButtonRect(const Rect& bar, CaptionButton button, double scale = 1);

// Small panel over the page, for frame buttons.
void paintPanel(Surface& surface, const Rect& panel);
// Where a dragged bar would land.
void paintDockStrip(Surface& surface, const Rect& strip);

}  // namespace fv
