// A picture as it lies on the clipboard: its object, what the publication knows of its file, and the data that only the
// publication has.
#pragma once

#include "docfile/records/object_records.h"
#include "model/objects/objects.h"
#include "textedit/objects/paste_buffer.h"

namespace fv {

// With the box that holds its line and fill, and its wrap outline when it has one.
void writePictureBlock(ByteWriter& to, const PageObject& picture, const PageObject* attributeBox,
                       const PageObject* outline);

// The picture and what belongs to it, behind what the buffer has. The open publication has an entry for the picture
// from then on. False when the block is damaged.
bool readPictureBlock(ByteReader& from, PasteBuffer& to);

// Outlines have room for all points, whatever they use.
void writeOutlineBlock(ByteWriter& to, const PageObject& outline);
bool readOutlineBlock(ByteReader& from, const PageObject& owner, PasteBuffer& to);

}  // namespace fv
