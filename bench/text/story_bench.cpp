#include <benchmark/benchmark.h>

#include "model/objects/object_kinds.h"
#include "text/stories/story_cursor.h"
#include "text/stories/story_writing.h"

using namespace fv;

static constexpr int Words = 500000, WordsOfAStory = 4000;

// A long book: text objects of words of five letters, every tenth of them in another size.
static std::vector<OwnedObject> book() {
  std::vector<OwnedObject> texts;
  for (int i = 0; i < Words / WordsOfAStory; ++i) {
    texts.push_back(CreateObject(ObjectKindCode::Text));
    const TextReading writing(texts.back().get());
    CursorToStoryEnd(*writing);
    for (int word = 0; word < WordsOfAStory; ++word) {
      if (word % 10 == 0) {
        PutStoryCodeArgs(*writing, StoryCode::Size, {word % 20 ? 240 : 200});
        AdvanceCursorWord(*writing);
      }
      PutStoryString(*writing, "words ");
    }
  }
  return texts;
}

static void writingABook(benchmark::State& state) {
  const Session session;
  for (auto _ : state) benchmark::DoNotOptimize(book());
}
BENCHMARK(writingABook)->Unit(benchmark::kMillisecond);

static void steppingThroughABook(benchmark::State& state) {
  const Session session;
  const std::vector<OwnedObject> texts = book();
  std::size_t letters = 0;
  for (auto _ : state) {
    for (const OwnedObject& text : texts) {
      const TextReading reading(text.get());
      while (StepCursorForward(*reading) != WordKind::End) ++letters;
    }
  }
  state.counters["letters"] = benchmark::Counter(double(letters), benchmark::Counter::kIsRate);
}
BENCHMARK(steppingThroughABook)->Unit(benchmark::kMillisecond);

// As composition does at every place where a line may end.
static void steppingWithACopyAtEachWord(benchmark::State& state) {
  const Session session;
  const std::vector<OwnedObject> texts = book();
  for (auto _ : state) {
    for (const OwnedObject& text : texts) {
      const TextReading reading(text.get());
      TextCursor copy;
      for (WordKind kind = CursorToTextStart(*reading); kind != WordKind::End; kind = StepCursorForward(*reading)) {
        if (kind == WordKind::Space) copy = reading->cursor;
        benchmark::DoNotOptimize(copy);
      }
    }
  }
}
BENCHMARK(steppingWithACopyAtEachWord)->Unit(benchmark::kMillisecond);
