// The size of a picture against the one that it came with, and the empty border between it and its frame.
#pragma once

#include <optional>

#include "model/objects/objects.h"

namespace fv {

// Twips. None for anything but a picture, or where nobody knows.
std::optional<Size> naturalSize(const PageObject& picture);

// Percentages of the natural size, for the whole picture. What a crop shows grows with it, its top left corner stays.
std::optional<Size> scaleOfPicture(const PageObject& picture);
// False, and nothing changed, when it would not fit onto the pasteboard.
bool scalePicture(PageObject& picture, Size percentages);

inline constexpr int WidestBorder = 20;  // percent
bool hasPictureBorder(const PageObject& object);
int pictureBorder(const PageObject& picture);
void SetPictureBorder(PageObject& picture, int percent);

}  // namespace fv
