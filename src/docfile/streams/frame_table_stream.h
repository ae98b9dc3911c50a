// Frame pages with their chains, and the list of standard objects.
#pragma once

#include <functional>

#include "docfile/records/record_upgrades.h"
#include "docfile/streams/object_streams.h"
#include "model/publication.h"

namespace fv {

// Frames of designs stand in the portfolio's file, all others in the publication's.
enum class FrameOwner { Publication, Portfolio };

// With the page level in force. Frame pages whose text waits to be placed are noted, so that it is placed when the file
// is opened.
FileError WriteFrameTable(Storage& document, const Publication& publication, FrameOwner owner = FrameOwner::Publication,
                          const std::function<bool(FramePageId)>& textWaits = {});
FileError ReadFrameTableStream(const Storage& document, const SourceFile& source, Publication& publication);

// Styles or prototypes, each in a storage of its own. What is read is added at the end: the styles come first.
FileError WriteStandardObjects(Storage& document, Publication& publication, ObjectChoice choice,
                               FontUse* fonts = nullptr);
FileError ReadStandardObjects(const Storage& document, const SourceFile& source, Publication& publication,
                              ElementId list);
// The text that new ones are made from: empty, with the default attributes and tab stops.
void ResetStandardTextObject(Publication& publication);
// After all of them were read.
void FixStandardObjects(Publication& publication, int version);

}  // namespace fv
