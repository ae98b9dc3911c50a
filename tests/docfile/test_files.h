// Storages in memory with their content as a map, and a page with an object of every kind.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "docfile/records/element_names.h"
#include "docfile/streams/page_storages.h"
#include "model/objects/outlines.h"
#include "model/pages/page_visits.h"
#include "model/test_publication.h"

namespace fv {

// All streams below a storage by their path.
using Streams = std::map<std::string, std::vector<std::uint8_t>>;

inline void collectStreams(const Storage& storage, const std::string& path, Streams& streams) {
  for (const ElementInfo& element : storage.elements()) {
    if (element.storage) {
      Storage inner;
      EXPECT_EQ(storage.openStorage(element.name, {.write = false}, inner), FileError::None);
      collectStreams(inner, path + element.name + "/", streams);
    } else {
      Stream stream;
      EXPECT_EQ(storage.openStream(element.name, {.write = false}, stream), FileError::None);
      std::vector<std::uint8_t>& bytes = streams[path + element.name];
      bytes.resize(stream.size());
      std::size_t count = 0;
      stream.read(bytes, count);
    }
  }
}

inline Streams streamsOf(const Storage& storage) {
  Streams streams;
  collectStreams(storage, "", streams);
  return streams;
}

// Writes a stream by its path; the storages on the way are there.
inline void putStream(Storage storage, const std::string& path, const std::vector<std::uint8_t>& bytes) {
  std::size_t from = 0;
  for (std::size_t end; (end = path.find('/', from)) != std::string::npos; from = end + 1) {
    Storage inner;
    ASSERT_EQ(storage.openStorage(path.substr(from, end - from), {}, inner), FileError::None) << path;
    storage = inner;
  }
  Stream stream;
  ASSERT_EQ(storage.createStream(path.substr(from), stream), FileError::None);
  ASSERT_EQ(stream.write(bytes), FileError::None);
}

// The page shown, in a storage of its own, and what comes back from there in its place.
struct TestPages {
  Storage storage = createCompoundInMemory();

  FileError write(TestPublication& test) { return WritePageStorage(storage, test.publication(), PageSlot(0)); }
  ObjectList& read(TestPublication& test, const SourceFile& source = {}) {
    PageTable& pages = test.publication().pages;
    FreeListHead(std::move(pages.slots[0].list), UseCounts::Keep);
    EXPECT_EQ(ReadPageStorage(storage, source, test.publication(), PageSlot(0)), FileError::None);
    showList(pages.slots[0].list.get(), PageNumber(1));
    return test.page();
  }
};

// One object of every kind, with everything that may follow its block.
inline void addEveryKind(TestPublication& test) {
  for (ObjectKindCode kind : {ObjectKindCode::Line, ObjectKindCode::Box, ObjectKindCode::RoundedBox,
                              ObjectKindCode::Oval, ObjectKindCode::Ole, ObjectKindCode::Picture}) {
    const int x = 100 + int(test.page().objects.size()) * 500;
    test.add(kind, {x, 200, x + 400, 700});
  }
  test.group({test.box({-500, -500, 0, 0}), test.box({100, 100, 200, 200})});
  PageObject* object = test.text({-2000, 1000, 2000, 3000});
  TextData& text = *object->as<TextData>();
  text.words = {0x8001, 0x8172, 240, 0x8002, 'A', 0x4400, 'b', 0x8003};
  text.lineAbove =
      std::make_shared<ParagraphLineBlock>(ParagraphLineBlock{.extent = ParagraphLineExtent::Left, .length = 9});
  text.lineBelow = std::make_shared<ParagraphLineBlock>(ParagraphLineBlock{.gap = 7});
  text.retries = {{1, 2}, {3, 4}};
  ChangeObjectWrap(test.page().objects.first()->next(), WrapCommand::Outside, true);
}

}  // namespace fv
