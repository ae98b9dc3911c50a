#include "platform/graphics/paper/cairo_owner.h"

#include <cairo.h>

namespace fv {

void CairoEnd::operator()(cairo_t* cairo) const { cairo_destroy(cairo); }
void CairoEnd::operator()(cairo_font_face_t* face) const { cairo_font_face_destroy(face); }
void CairoEnd::operator()(cairo_pattern_t* pattern) const { cairo_pattern_destroy(pattern); }
void CairoEnd::operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }

}  // namespace fv
