// Commands that bring pictures in: from files, from the art and borders, from a Photo CD.
#pragma once

namespace fv {

enum class PictureSourceKind { File = 0, ArtAndBorders = 1, PhotoCd = 2 };

// The user chooses the picture and then its place. False when nothing waits for a place.
bool ImportPictureCommand(PictureSourceKind kind);

// Shows this entry in the place of the old picture, as one undo step.
void replaceSelectedPicture(int entry);

void addPictureCommands();

}  // namespace fv
