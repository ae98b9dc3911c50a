// Documents that office programs put on the clipboard or drag onto the page, so that they stay documents there.
#pragma once

#include "platform/desktop/windows/clipboard.h"

namespace fv {

struct PageObject;

// What an embedded object consists of, when office programs can go on with it.
void addDocument(const PageObject& object, DataObject& data);

Size sizeOfDocument(const DataObject& data);  // twips; 0, 0 when that is not told
// It waits for its place, unless there is a corner.
bool placeDocument(const DataObject& data, std::optional<Point> corner = {});

// Any file in the same way, with what it holds or as a link to it.
enum class FileUse { Embedded, Linked };
bool placeFileObject(const std::string& path, FileUse use, std::optional<Point> corner = {});
// The file that the data stands in, or is a copy of; empty without one.
std::string linkSourceOf(const DataObject& data);

}  // namespace fv
