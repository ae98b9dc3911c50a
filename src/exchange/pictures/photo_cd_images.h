// The images of Photo CDs. Each file holds one image in several sizes; the program that converts them reads them all.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/files/bytes.h"
#include "platform/graphics/image.h"

namespace fv {

enum class PhotoColors { Usual = 0, Colors256 = 2, Colors16 = 3, GrayScale = 4, TrueColor = 11 };

// What the user wants of an image, by the numbers that publications keep beside it.
struct PhotoCdOptions {
  int resolution = 0;  // from 1, each twice as wide as the one before; 0: the usual one
  PhotoColors colors = PhotoColors::Usual;
  friend auto operator<=>(const PhotoCdOptions&, const PhotoCdOptions&) = default;
};
PhotoCdOptions& lastPhotoCdOptions();

inline constexpr int UsualPhotoSize = 3;
Size photoSize(int resolution);
int photoSizesIn(const std::string& image);  // 0: no such file

std::optional<Image> photoThumbnail(const std::string& image);
// As a file that this program reads; empty when it is damaged or the converting program is missing.
std::vector<std::uint8_t> ConvertPhotoCdImage(Bytes image, const PhotoCdOptions& options);

}  // namespace fv
