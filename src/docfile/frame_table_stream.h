// Frame pages with their chains, and the list of standard objects.
#pragma once

#include "docfile/object_streams.h"
#include "docfile/record_upgrades.h"
#include "model/publication.h"

namespace fv {

// Frames of designs stand in the portfolio's file, all others in the publication's.
enum class FrameOwner { Publication, Portfolio };

FileError WriteFrameTable(Storage& document, const Publication& publication,
                          FrameOwner owner = FrameOwner::Publication);
FileError ReadFrameTableStream(const Storage& document, const SourceFile& source, Publication& publication);

// Into and from a storage that holds one list: the styles, or the objects that new ones are made from.
FileError WriteStandardObjects(Storage& storage, Publication& publication, ObjectChoice choice,
                               FontUse* fonts = nullptr);
FileError ReadStandardObjects(const Storage& storage, const SourceFile& source, Publication& publication);
// The text that new ones are made from: empty, with the default attributes and tab stops.
void ResetStandardTextObject();
void FixStandardObjects(Publication& publication, int version);

}  // namespace fv
