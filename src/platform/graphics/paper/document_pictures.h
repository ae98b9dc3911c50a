// The pictures of one document, each known by a number: however often pages show one, its file holds it once.
#pragma once

#include <array>
#include <map>
#include <vector>

#include "platform/graphics/surface.h"

namespace fv {

// What a picture leaves on white paper.
struct PaperPicture {
  Image image;         // 32 bits, or 1 bit in the two colors
  Color black, white;  // of a picture of 1 bit; with alpha 0 these pixels show nothing
};

class DocumentPictures {
 public:
  explicit DocumentPictures(bool color) : color_(color) {}

  // -1 when nothing of it shows.
  int number(const Image& picture, const Image* mask, const Rect& part, const BlitStyle& style);
  Size size(int number) const { return pictures_[std::size_t(number)].size; }
  // Null when it was forgotten: then the document has it.
  const PaperPicture* shown(int number) const;
  // Keeps the numbers, so that memory holds the pictures of one page at most.
  void forgetPixels();

 private:
  // Picture, mask, part and all that the style says.
  using Asked = std::array<std::uint64_t, 10>;
  struct Known {
    Size size;
    PaperPicture shown;
  };
  static Asked askedFor(const Image& picture, const Image* mask, const Rect& part, const BlitStyle& style);
  PaperPicture onPaper(const Image& picture, const Image* mask, const Rect& part, const BlitStyle& style) const;
  int add(PaperPicture shown);

  bool color_;
  std::map<Asked, int> asked_;
  std::map<std::array<std::uint64_t, 3>, int> contents_;  // by sums over the pixels
  std::vector<Known> pictures_;
  std::size_t firstOfPage_ = 0;
};

}  // namespace fv
