// Objects out of a saved publication, and what older versions could hold of them.
#pragma once

#include <map>
#include <vector>

#include "model/objects/objects.h"
#include "old_records.h"
#include "shared/record_layout.h"

namespace fv {

using Record = std::vector<std::uint8_t>;

// Where old records have addresses they are full of something.
inline constexpr std::uint32_t Address = 0x0041A730;

template <class T>
T number(const Record& record, std::size_t at) {
  return ByteReader(record, at).get<T>();
}
template <class T>
void put(Record& record, std::size_t at, std::type_identity_t<T> value) {
  if (at + sizeof(T) <= record.size()) stored::storeNumber(&record[at], value);
}
Record part(const Record& record, std::size_t from, std::size_t size);

struct StoredObject {
  ObjectKindCode kind{};
  Record header, geometry, style;
  Record points;                 // of an outline
  std::vector<StoryWord> words;  // of a text

  bool isStyle() const { return header[17] & 0x80; }
};
StoredObject takeApart(const Record& stream);

struct ObjectRecords {
  ObjectKindCode kind;
  OldRecord geometry;
  std::size_t geometrySize;
  OldRecord style;
  std::size_t styleSize;
  int rotation;                    // its place, in the geometry of outlines and in the style of the others
  std::vector<int> patterns = {};  // their places in the style
  int box = -1;                    // where the style names the object that holds line and fill
};
const ObjectRecords& recordsOf(ObjectKindCode kind);

// Objects are numbered as they come, so that the same content always gives the same bytes.
struct ObjectNumbers {
  std::map<std::int32_t, std::int32_t> byId;
  void translate(Record& record, std::size_t at);
};

// What that version knew, with the values that it would have had. The slot is that of their page.
std::vector<StoredObject> oldObjects(std::vector<StoredObject> objects, int version, ObjectNumbers& numbers,
                                     int slot = 0);

}  // namespace fv
