// The pixels of a picture as they come to lie on a device: scaled, mirrored, turned or plain.
#pragma once

#include "platform/graphics/surface.h"

namespace fv {

class PictureSampler {
 public:
  // The matrix leads from the picture's pixels to those of the device; only the source is read, for the visible part.
  PictureSampler(const Image& picture, const Rect& source, const Matrix& matrix, const BlitStyle& style,
                 const Rect& visible);

  PictureSampler(const PictureSampler&) = delete;
  PictureSampler& operator=(const PictureSampler&) = delete;

  // The pixels that lie under the centres of device pixels (x, y), (x + 1, y) ...
  void row(int x, int y, int count, std::uint32_t* pixels) const;

 private:
  std::uint32_t at(int x, int y) const;
  void shrink(const Rect& source, int across, int down);

  const Image* picture_;
  Image smaller_;
  Rect source_;      // in picture_
  Matrix toSource_;  // from device pixels
  std::uint32_t black_, white_;
  bool nearest_;
};

}  // namespace fv
