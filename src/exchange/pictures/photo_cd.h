// Pictures from Photo CDs: the user chooses one from the disc's gallery, then its size and colors.
#pragma once

#include "exchange/pictures/picture_choice.h"

namespace fv {

ChosenPicture chooseFromPhotoCd();
// One from a file dialog: of an image the user chooses size and colors, of a disc's overview the image first.
ChosenPicture withPhotoCdChoices(const ChosenPicture& chosen);

void registerPhotoCd();

}  // namespace fv
