// Files of older versions: how long their records were, and what is changed in records after they were read.
#pragma once

#include <cstdint>
#include <memory>

#include "model/types.h"
#include "shared/file_header.h"

namespace fv {

struct ColorTable;
struct FontTable;
struct ObjectList;
struct PageObject;
struct PictureEntry;
struct Publication;

// What the readers need to know of the file that they read.
struct SourceFile {
  int version = CurrentFileVersion;
  // That it is read into. Its paper tells how the fields of old files wrote their dates.
  const Publication* into = nullptr;
  // When its objects join a publication that has fonts of its own: those by which the file's stories name them.
  const FontTable* fonts = nullptr;
  bool* fontsReplaced = nullptr;        // set when one of them had to be
  bool joins = false;                   // embedded objects are copied from the merged file
  bool startsPaperPublication = false;  // defaults for a new one: the color of Web texts becomes black
};

// Records only ever grew at their end, by these bytes in this version.
struct RecordGrowth {
  int version;
  std::size_t bytes;
};

template <class Layout, class Growths>
constexpr std::size_t RecordSize(const Layout& layout, const Growths& growths, int version) {
  std::size_t size = layout.size;
  for (const RecordGrowth& growth : growths) size -= version < growth.version ? growth.bytes : 0;
  return size;
}

// A record and the bytes that are kept of it. False, and nothing changed, when bytes are missing.
template <class Layout, class Growths>
bool readKept(ByteReader& from, const Layout& layout, const Growths& growths, int version,
              typename Layout::Record& record, KeptImage& image) {
  const std::size_t size = RecordSize(layout, growths, version);
  const Bytes bytes = from.take(size);
  if (bytes.size() < size) return false;
  auto whole = std::make_shared<RecordImage>(size == layout.size ? RecordImage(bytes.begin(), bytes.end())
                                                                 : layout.completed(bytes));
  layout.read(*whole, record);
  image = std::move(whole);
  return true;
}

template <class Layout>
void writeKept(ByteWriter& to, const Layout& layout, const typename Layout::Record& record, const KeptImage& image) {
  const std::size_t start = to.bytes.size();
  if (image) to.append(Bytes(*image).first(std::min(image->size(), layout.size)));
  to.bytes.resize(start + layout.size);
  layout.patch(std::span(to.bytes).subspan(start), record);
}

void upgradeColors(ColorTable& table, int version, bool web);
void upgradePictureEntry(PictureEntry& entry, int version);
void upgradeObject(PageObject& object, int version);
// What a page may hold that is no longer allowed: groups without members, outlines that are there twice, and pictures
// without a box for their line and fill.
void upgradePage(ObjectList& page, int version);
// The page that objects linked to before there were hyperlink records.
void ConvertPageLink(PageObject* object);
// A color that the publication does not have becomes black.
ColorValue ValidateColorRef(const PageObject& object, ColorValue color);

}  // namespace fv
