// The stored form of page objects: one block for each, as it stands in their streams and on the clipboard.
#pragma once

#include "model/objects/objects.h"
#include "platform/files/bytes.h"
#include "shared/file_header.h"

namespace fv {

// Of a new object; 0 for kinds that are never stored.
std::size_t objectBlockSize(ObjectKindCode kind);

// Header, geometry and attributes. What follows the block of a text or an outline is read and written by
// object_streams. None when the kind is unknown or bytes are missing.
OwnedObject readObjectBlock(ByteReader& from, int version = CurrentFileVersion);
void writeObjectBlock(ByteWriter& to, const PageObject& object);

// The parts that follow the block.
struct TextTail {  // as the block of a text announces them
  bool lineAbove = false;
  bool lineBelow = false;
  bool retries = false;
  int retryCount = 0;
  int wordCount = 0;
};
TextTail readTextTail(const PageObject& text);
bool readParagraphLine(ByteReader& from, ParagraphLine& line);
void writeParagraphLine(ByteWriter& to, const ParagraphLineBlock& line);
bool hasOutlinePoints(const PageObject& outline);
bool readOutlinePoints(ByteReader& from, PageObject& outline);
void writeOutlinePoints(ByteWriter& to, const PageObject& outline);

}  // namespace fv
