// The user chooses a picture file: any that can be imported, one of the art and borders, one to lie behind Web pages,
// or one that was lost.
#pragma once

#include <string>

namespace fv {

struct GraphicType;
struct PictureEntry;

struct ChosenPicture {
  std::string path;  // empty: the user gave up
  const GraphicType* type = nullptr;
};
ChosenPicture choosePictureFile();
// With which it begins; none: there are no types at all.
const GraphicType* lastPictureType();
void rememberPictureType(const GraphicType& type);
std::string chooseBackgroundPicture();  // for a Web site
ChosenPicture chooseArtOrBorder();
std::string chooseLostPicture(PictureEntry& entry);
bool knowsFormat(const PictureEntry& entry);

}  // namespace fv
