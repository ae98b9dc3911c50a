// Picture entries, with their embedded files and their copies for quick display.
#pragma once

#include <string>

#include "docfile/file_hooks.h"
#include "docfile/records/record_upgrades.h"
#include "model/picture_entries.h"
#include "platform/files/compound_file.h"

namespace fv {

struct Publication;

enum class PictureOwner { Publication, Portfolio };

// Into the storage that holds the publication's embedded files already, or into the portfolio's, which gets copies of
// them. An entry whose displayFileSize or maskFileSize is set has that copy in the storage; of others it is asked for.
FileError WriteResourceStorage(Storage& resources, Publication& publication,
                               PictureOwner owner = PictureOwner::Publication);
// Copies stay in the file until a picture is drawn: extractPictureCopy.
FileError ReadResourceStorage(const Storage& resources, const SourceFile& source, Publication& publication);
bool extractPictureCopy(const Storage& resources, int entry, PictureCopy copy, const std::string& path);

// In the file behind the open publication. Empty when the picture has no data of its own there.
std::vector<std::uint8_t> readEmbeddedFile(Publication& publication, const PictureEntry& entry);
FileError addEmbeddedFile(Publication& publication, PictureEntry& entry, Bytes bytes);
// Leaves of pictures that stand in the file themselves only what is seen, and their names.
FileError dropPictureNotes(Storage& resources);
int freeEmbeddedFile(const PictureTable& pictures);  // a number that none has

}  // namespace fv
