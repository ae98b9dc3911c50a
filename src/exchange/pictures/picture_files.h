// The files from which pictures are drawn. One that this program reads is drawn as it is, whatever its format; others
// get a copy that it reads, in the folder of this run. The publication keeps the bytes that the user brought.
#pragma once

#include <string>

#include "drawing/picture_hooks.h"
#include "exchange/pictures/photo_cd_images.h"
#include "platform/files/bytes.h"

namespace fv {

struct FileHooks;
struct ModelHooks;
struct PictureEntry;

// Of the original exactly what the user brought, also when this program does not read it. Empty: nothing usable.
std::string GetPictureWorkingFile(const PageObject& picture, PictureUse use);
std::string workingFileOf(PictureEntry& entry, PictureUse use);

// The file itself, or its copy. Files are told apart by what they hold.
std::string readableFile(const std::string& path, PictureUse use = PictureUse::Screen,
                         const PhotoCdOptions& photo = {});
// The entry's data, which the publication has, also stands there for a while.
void keepStoredFile(PictureEntry& entry, const std::string& path);
// For copies of pictures. On a full disk they fail, but not for ever.
bool hasRoomForCopies();
// A new file of this run.
std::string runFileWith(Bytes bytes);

void connectPictureFiles(ModelHooks& model, FileHooks& files);

}  // namespace fv
