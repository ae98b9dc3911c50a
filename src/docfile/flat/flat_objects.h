// Page objects of old files, which lie in chains, and the lists that compound files have of them.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "docfile/flat/flat_bytes.h"
#include "docfile/flat/old_fonts.h"
#include "docfile/records/element_names.h"
#include "model/objects/objects.h"
#include "model/picture_entries.h"

namespace fv {

struct FlatObject {
  ObjectKindCode kind = ObjectKindCode::None;
  std::int32_t id = 0;
  bool isStyle = false;
  bool isStandard = false;  // a prototype or a style
  bool overflows = false;   // a text that has no room on its page
  std::uint16_t flags = 0;  // of ObjectFlags
  std::vector<std::uint8_t> records;
  std::vector<StoryWord> words;
};
using FlatObjects = std::vector<FlatObject>;

enum class FlatChain {
  OfPage,
  Shared,  // of all that belongs to no page
};
inline constexpr std::uint16_t OnPasteboard = 1;  // a flag in the shared chain alone

class FlatObjectReader {
 public:
  // The data of embedded objects goes into the storage. Files of the first versions bring fonts.
  FlatObjectReader(FlatBytes& file, Storage& ole, std::optional<OldFonts>& fonts)
      : file_(file), ole_(ole), fonts_(fonts) {}

  // The base is what the objects count the places of the next ones from.
  FlatObjects readChain(FlatChain chain, std::uint64_t first, std::uint64_t base);

  std::span<const int> pictureUses() const { return pictureUses_; }  // on pages, by the number of the entry
  const SlotTable& embedded() const { return embedded_; }

 private:
  struct Place;
  std::optional<FlatObject> readObject(FlatChain chain, std::uint64_t place, Bytes header);
  std::vector<StoryWord> wordsOf(const Place& place, Bytes geometry);
  void countPicture(Bytes geometry);
  int takeEmbedded(const Place& place);

  FlatBytes& file_;
  Storage& ole_;
  std::optional<OldFonts>& fonts_;
  SlotTable embedded_;
  std::vector<int> pictureUses_;
};

struct FlatList {
  ElementId id;
  FlatObjects objects;
};
// Lists whose objects name each other, the most named first: objects without a number, and second ones with the same,
// get new ones.
FileError writeFlatLists(Storage& parent, std::span<FlatList> lists);

}  // namespace fv
