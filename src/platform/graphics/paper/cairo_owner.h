// What the library that writes PDF files makes, given back to it at the end.
#pragma once

#include <memory>

struct _cairo;
struct _cairo_font_face;
struct _cairo_pattern;
struct _cairo_surface;

namespace fv {

struct CairoEnd {
  void operator()(_cairo* cairo) const;
  void operator()(_cairo_font_face* face) const;
  void operator()(_cairo_pattern* pattern) const;
  void operator()(_cairo_surface* surface) const;
};
template <class T>
using CairoOwner = std::unique_ptr<T, CairoEnd>;

}  // namespace fv
