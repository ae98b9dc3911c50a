// The background of a Web site behind the pages.
#pragma once

#include "platform/graphics/image.h"

namespace fv {

struct DrawContext;
struct ObjectList;
struct PublicationDefaults;

void DrawPageBackground(const DrawContext& context, const ObjectList* list);
Image RenderSchemePreview(const PublicationDefaults& site, Size size);

}  // namespace fv
