// Files of older versions: how long their records were, and what is changed in records after they were read.
#pragma once

#include <cstdint>

#include "shared/file_header.h"

namespace fv {

struct ColorTable;
struct FontTable;
struct ObjectList;
struct PageObject;
struct PictureEntry;

// The oldest version that is stored in a compound file.
inline constexpr int FirstCompoundVersion = 70;

// What the readers need to know of the file that they read. The publication that is read into is the open one.
struct SourceFile {
  int version = CurrentFileVersion;
  // When its objects join a publication that has fonts of its own: those by which the file's stories name them.
  const FontTable* fonts = nullptr;
  bool* fontsReplaced = nullptr;        // set when one of them had to be
  bool joins = false;                   // embedded objects are copied from the merged file
  bool startsPaperPublication = false;  // defaults for a new one: the colour of Web texts becomes black
};

void upgradeColours(ColorTable& table, int version, bool web);
void upgradePictureEntry(PictureEntry& entry, int version);
void upgradeObject(PageObject& object, int version);
// Groups without members, outlines that are there twice, and pictures without a box for their line and fill.
void upgradePage(ObjectList& page, int version);
// The page that objects linked to before there were hyperlink records.
void ConvertPageLink(PageObject* object);
// A colour that the publication does not have becomes black.
std::uint32_t ValidateColorRef(std::uint32_t colour);

}  // namespace fv
