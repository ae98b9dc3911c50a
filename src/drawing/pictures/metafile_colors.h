// What a drawing is made of, found without drawing it: its colors, so that each can have a printing plate of its own,
// its fonts, its words.
#pragma once

#include <string>
#include <vector>

#include "model/types.h"
#include "platform/graphics/metafiles/metafile_records.h"

namespace fv {

struct MetafileColorEntry {
  std::string name;
  ColorValue color = BlackValue;
  PageNumber page;  // where it was found first
  ObjectId object;
  bool ownPlate = true;
  int colorEntry = -1;  // the publication's color that it is, or none
  bool enabled = true;

  bool prints() const { return enabled && color != WhiteValue; }
  bool hasOwnPlate() const { return ownPlate && prints(); }
};

// Those of all pictures looked through for the present job, each once.
std::vector<MetafileColorEntry>& metafileColors();

struct MetafileUse {
  std::string fileName;  // without its ending; names of the colors begin with it
  PageNumber page;
  ObjectId object;
  Bytes exchangedColors;  // as the picture's entry keeps them
};
void CollectMetafileColors(const Metafile& metafile, const MetafileUse& use);
const MetafileColorEntry* FindMetafileColor(ColorValue color);

// Places in the publication's font table; fonts that are not there are left out.
std::vector<int> CollectMetafileFonts(const Metafile& metafile);

}  // namespace fv
