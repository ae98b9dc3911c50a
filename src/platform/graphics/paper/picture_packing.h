// Pictures as PostScript reads them.
#pragma once

#include <string>

#include "platform/graphics/paper/document_pictures.h"

namespace fv {

struct PackedPicture {
  enum class Colors { Stencil, Two, Gray, Rgb };  // a stencil takes the color that is set
  enum class Packing { Flate, Jpeg };
  Size size;
  Colors colors = Colors::Rgb;
  Packing packing = Packing::Flate;
  Color first, second;  // of Two; a stencil has the first
  std::string data;     // Stencil and Two: 1 bit a pixel
  std::string mask;     // 1 bit a pixel, set where nothing shows; empty: all opaque
};

// Half-transparent pixels show in full or not at all.
PackedPicture packed(const PaperPicture& picture);

// Bytes as letters that stand in any text, in lines that look like no comment.
void appendAscii85(std::string& text, std::string_view bytes);

}  // namespace fv
