// What a drawing is made of, found without drawing it: its colours, so that each can have a printing plate of its own,
// its fonts, its words.
#pragma once

#include <string>
#include <vector>

#include "model/types.h"
#include "platform/metafile_records.h"

namespace fv {

struct MetafileColourEntry {
  std::string name;
  ColorValue colour = BlackValue;
  PageNumber page;  // where it was found first
  ObjectId object;
  bool ownPlate = true;
  int colourEntry = -1;  // the publication's colour that it is, or none
  bool enabled = true;

  bool prints() const { return enabled && colour != WhiteValue; }
  bool hasOwnPlate() const { return ownPlate && prints(); }
};

// Those of all pictures looked through for the present job, each once.
std::vector<MetafileColourEntry>& metafileColours();

struct MetafileUse {
  std::string fileName;  // without its ending; names of the colours begin with it
  PageNumber page;
  ObjectId object;
  Bytes exchangedColours;  // as the picture's entry keeps them
};
void CollectMetafileColours(const Metafile& metafile, const MetafileUse& use);
const MetafileColourEntry* FindMetafileColour(ColorValue colour);
// Its position counted from 1, or -1.
int FindMetafileColourEntry(PageNumber page, ObjectId object, ColorValue colour);

// Places in the publication's font table; fonts that are not there are left out.
std::vector<int> CollectMetafileFonts(const Metafile& metafile);
// All texts, each followed by a blank.
std::string CollectMetafileText(const Metafile& metafile);

}  // namespace fv
