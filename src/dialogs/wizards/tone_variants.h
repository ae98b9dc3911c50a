// Brightness and contrast to choose from, in two steps of 24: first far apart, then close to the one that was chosen.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "drawing/pictures/picture_cache.h"
#include "model/objects/objects.h"

namespace fv {

struct Tone {
  int brightness = 0, contrast = 0;  // percent
  friend bool operator==(const Tone&, const Tone&) = default;
};

// What users call a tone: "12C" is the third of the fine steps from the coarse one with number 12.
struct ToneName {
  static constexpr int Steps = 24;
  int coarse = 0, fine = 0;
  friend bool operator==(const ToneName&, const ToneName&) = default;
};
Tone toneOf(const ToneName& name);
std::string textOf(const ToneName& name);
std::optional<ToneName> toneNamed(std::string_view text);
std::optional<ToneName> nameOfTone(const Tone& tone);  // none: it is between the steps

// What a picture object shows of its bitmap, or a part of that, as it is before any tone; in gray, if the printer is.
class PhotoPart {
 public:
  explicit PhotoPart(PageObject& picture);

  // Of what shows now, from 0 to 1.
  PhotoPart part(const RectF& area) const;
  double proportion() const { return proportion_; }  // of width to height
  // The largest that the size has room for; none when the picture cannot be read. Of a large photograph only as many
  // pixels are read as this needs.
  Image image(Size size) const;
  // The same from pixels that were read for a smaller one, which may look coarse.
  Image quickImage(Size size) const;

 private:
  Image drawn(Size size, std::int64_t pixelsOfWhole) const;

  PictureFile file_;
  RectF area_{0, 0, 1, 1};  // of the whole picture, as it stands on the page
  double proportion_ = 1;
  bool mirrored_ = false, upsideDown_ = false, inGray_ = false;
};

}  // namespace fv
