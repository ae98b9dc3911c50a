// Commands that bring pictures in: from files, from the art and borders, from a Photo CD.
#pragma once

namespace fv {

struct PageObject;

enum class PictureSourceKind { File = 0, ArtAndBorders = 1, PhotoCd = 2 };

// The user chooses the picture and then its place. False when nothing waits for a place.
bool ImportPictureCommand(PictureSourceKind kind);

// Where Import Picture goes on, once its wizard has asked: the result of the wizard.
enum class PictureOrigin : int { ClipartBrowser = 21, PhotoCd = 22, Files = 24 };
struct PictureAnswers {  // as given last; they stay in force when the wizard asks no more
  PictureOrigin origin = PictureOrigin::Files;
  bool wraps = false;  // text around pictures, though not around art and borders
};
PictureAnswers pictureAnswers();
void keepPictureAnswers(const PictureAnswers& answers);

// Shows this entry in the place of the old picture; that of the selection as one undo step.
void replacePicture(PageObject& picture, int entry);
void replaceSelectedPicture(int entry);

void addPictureCommands();

}  // namespace fv
