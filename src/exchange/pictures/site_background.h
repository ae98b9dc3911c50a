// The background of a Web site: behind the pages, in small beside its colors, and the file that it comes from.
#pragma once

#include <string>

#include "platform/graphics/surface.h"

namespace fv {

struct DrawContext;
struct ObjectList;
struct SiteSettings;

// Empty: the site has no picture, its file is gone, or the user has not agreed to see it.
std::string backgroundFile(const SiteSettings& site);
// As many pixels as browsers give it, on that color. Null: it can't be read.
Image backgroundTile(const std::string& file, Color ground);
void measureBackground(SiteSettings& site);  // after another picture was chosen

void DrawPageBackground(const DrawContext& context, const ObjectList* list);

// A small page with a line of text and its links.
void DrawSchemePreview(Surface& surface, const Rect& area, const SiteSettings& site);
Image RenderSchemePreview(const SiteSettings& site, Size size);

}  // namespace fv
