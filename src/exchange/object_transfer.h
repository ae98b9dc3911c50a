// Documents that office programs put on the clipboard or drag onto the page, so that they stay documents there.
#pragma once

#include "platform/desktop/clipboard.h"

namespace fv {

struct PageObject;

// What an embedded object consists of, when office programs can go on with it.
void addDocument(const PageObject& object, DataObject& data);

Size sizeOfDocument(const DataObject& data);  // twips; 0, 0 when that is not told
// It waits for its place, unless there is a corner.
bool placeDocument(const DataObject& data, std::optional<Point> corner = {});

}  // namespace fv
