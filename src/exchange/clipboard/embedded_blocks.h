// An embedded object as it lies on the clipboard, with all that it consists of.
#pragma once

#include "docfile/records/object_records.h"
#include "textedit/objects/paste_buffer.h"

namespace fv {

void writeEmbeddedBlock(ByteWriter& to, const PageObject& object, const PageObject* attributeBox,
                        const PageObject* outline);
// Behind what the buffer has. The open publication keeps a storage for it from then on. False: the block is damaged.
bool readEmbeddedBlock(ByteReader& from, PasteBuffer& to);

}  // namespace fv
