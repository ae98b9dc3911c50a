// Buttons, fields and swatches of bars in every state. Rectangles are in the coordinates of the surface; lines, icons
// and letters keep their size for the eye, whatever its resolution.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "platform/desktop/look/theme.h"
#include "platform/graphics/surface.h"

namespace fv {

struct FaceState {
  bool hover = false;
  bool pressed = false;  // held down
  bool on = false;
  bool enabled = true;
  bool focus = false;  // keyboard
};

// The name of the icon as in icons.h. A button of the height of frame buttons takes the small drawing.
void paintIconButton(Surface& surface, const Rect& button, std::string_view icon, const FaceState& state);
// Turned by a quarter for bars at the sides: -1 reads upwards, 1 downwards.
void paintTextButton(Surface& surface, const Rect& button, std::string_view text, const FaceState& state,
                     int turned = 0);

enum class FieldEnd { None, List, Arrows };

// A field that no control stands in, as in the picture of a bar that is dragged. A value field begins with its icon.
void paintField(Surface& surface, const Rect& field, std::string_view text, FieldEnd end, const FaceState& state,
                std::string_view icon = {});

enum class SwatchKind { Color, None, Mixed };

// On: the current color, with a ring that reaches 3 beyond the swatch.
void paintSwatch(Surface& surface, const Rect& swatch, SwatchKind kind, Color color, const FaceState& state);

// Between groups of buttons: a line across the room that the measures call separator.
void paintSeparator(Surface& surface, const Rect& room);

// The pages of a bar: a track with their names, the current one raised.
void paintTabTrack(Surface& surface, const Rect& track, std::span<const std::string> names, int current,
                   int hover = -1);
Rect trackTabRect(const Rect& track, std::span<const std::string> names, int index);

void paintProgress(Surface& surface, const Rect& bar, double done);  // 0 to 1

// A floating bar with its caption; its shadow reaches as far as that of a panel. The buttons stand at the end of the
// caption.
enum class CaptionButton { None, Roll, Close };
void paintFloatingBar(Surface& surface, const Rect& bar, std::string_view name, bool rolledUp,
                      CaptionButton hover = CaptionButton::None);
Rect captionButtonRect(const Rect& bar, CaptionButton button);

// A small panel over the page, as for frame buttons, and what it or a floating bar covers with the shadow.
void paintPanel(Surface& surface, const Rect& panel);
Rect withShadow(const Rect& panel);
// Where a dragged bar would land.
void paintDockStrip(Surface& surface, const Rect& strip);

}  // namespace fv
