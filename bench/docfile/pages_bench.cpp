// Pages into their storages and back.
#include <benchmark/benchmark.h>

#include "docfile/streams/page_storages.h"
#include "model/doors.h"
#include "model/identifiers.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_kinds.h"

namespace fv {

// A page of boxes, pictures and texts, with as many objects as the case says.
static void fillPage(int count) {
  constexpr ObjectKindCode Kinds[] = {ObjectKindCode::Box, ObjectKindCode::Picture, ObjectKindCode::Text,
                                      ObjectKindCode::Line};
  for (int i = 0; i < count; ++i) {
    PageObject* object = AppendObject(shownList(), CreateObject(Kinds[i % 4]));
    AssignObjectId(object);
    if (TextData* text = object->as<TextData>()) {
      const std::vector<StoryWord> words(500, 'x');
      text->words.insert(2, words);
    }
  }
}

static void writePage(benchmark::State& state) {
  const Session session;
  CreatePublication("Bench");
  fillPage(int(state.range(0)));
  Storage pages = createCompoundInMemory();
  PageObject* changed = shownList()->objects.first();
  for (auto _ : state) {
    OffsetObject(changed, 1, 0);
    WritePageStorage(pages, *openPublication(), PageSlot(0));
  }
  ClosePublication();
}

static void readPage(benchmark::State& state) {
  const Session session;
  CreatePublication("Bench");
  fillPage(int(state.range(0)));
  PageTable& table = openPublication()->pages;
  Storage pages = createCompoundInMemory();
  WritePageStorage(pages, *openPublication(), PageSlot(0));
  for (auto _ : state) {
    FreeListHead(std::move(table.slots[0].list), UseCounts::Keep);
    ReadPageStorage(pages, {}, *openPublication(), PageSlot(0));
  }
  ClosePublication();
}

BENCHMARK(writePage)->Arg(20)->Arg(200)->Unit(benchmark::kMicrosecond);
BENCHMARK(readPage)->Arg(20)->Arg(200)->Unit(benchmark::kMicrosecond);

}  // namespace fv
