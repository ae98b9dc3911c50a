// Pieces of PostScript with places for numbers and texts.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "platform/graphics/surface.h"

namespace fv {

using TemplateArgument = std::variant<float, std::string_view>;

// "%0" is the first argument as a number with at most three decimals, "%s0" as a text; "%n" ends a line, "%e" a file.
// "%IF %0=2(text)" stands for the text when the number's whole part is 2. None for an escape that is none of these.
std::optional<std::string> PsExpandTemplate(std::string_view pattern, std::span<const TemplateArgument> arguments);

// Sends one of the program's own, which are all well formed.
void sendTemplate(Surface& surface, std::string_view pattern, std::initializer_list<double> numbers = {});

// Clips what follows to a polygon in device pixels.
void PsClipPolygon(Surface& surface, std::span<const Point> points);

}  // namespace fv
