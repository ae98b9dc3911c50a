// Marquees: pictures on the page that are applets on the Web.
#pragma once

#include <optional>

#include "model/applets.h"

namespace fv {

class Metafile;
struct PageObject;

// A selected marquee becomes this one; else the user places it. False when it cannot be stored; the user knows.
bool placeApplet(const Applet& applet, const Metafile& still);
std::optional<Applet> appletOf(const PageObject& picture);  // none: it is no marquee, or its files are damaged

}  // namespace fv
