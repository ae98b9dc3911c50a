// A book of paragraphs of 100 words, justified, in frames of two columns on a page each.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <random>

#include "model/doors.h"
#include "model/frames/frame_chains.h"
#include "model/frames/text_objects.h"
#include "model/identifiers.h"
#include "model/objects/object_kinds.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "text/doors.h"
#include "text/flow/frame_links.h"
#include "text/flow/reflow_queue.h"
#include "text/flow/story_flow.h"
#include "text/flow/typing_reflow.h"
#include "text/fonts/font_table.h"
#include "text/stories/story_cursor.h"
#include "text/stories/story_writing.h"

using namespace fv;

namespace {

constexpr int WordsOfABlock = 100, WordsOfAFrame = 580;

struct Book {
  Session session;
  FramePageId first;
  int words = 0;
  std::size_t memoryBefore = 0;  // without text

  explicit Book(int count, int wordsOfAText = WordsOfABlock) : words(count) {
    connectFlow();
    BuildFontTable(false);
    CreatePublication("Book");
    frameDefaults().columns = 2;
    frameDefaults().gap = 240;
    FrameIndex last;
    for (int i = 0; i < count / WordsOfAFrame + 1; ++i) {
      if (i > 0) InsertPageSlot(openPublication()->pages, NewObjectList(), PagePlace::Last);
      ObjectList* list = openPublication()->pages.slots[std::size_t(i)].list.get();
      const FrameIndex index = CreateFramePage(list, {0, 0, 8200, 12000});
      if (last) LinkFramePages(last, index);
      last = index;
    }
    first = framePage(FirstFrameIndex)->id;

    memoryBefore = mallinfo2().uordblks;
    std::mt19937 random(1);
    std::vector<std::string> vocabulary(20000);
    for (std::string& word : vocabulary) {
      for (int letters = 1 + int(random() % 9); letters > 0; --letters) word += "etaoinshrdlucmfwypvbgk"[random() % 22];
      word += ' ';
    }
    for (int written = 0; written < count; written += wordsOfAText) {
      OwnedObject text = CreateObject(ObjectKindCode::Text);
      text->id = NextObjectId();
      {
        const TextReading writing(text.get());
        PutStoryCodeArgs(*writing, StoryCode::Alignment, {1});
        std::string letters;
        for (int i = 0; i < std::min(wordsOfAText, count - written); ++i) {
          if (i > 0 && i % WordsOfABlock == 0) letters += '\n';
          letters += vocabulary[std::min(random() % vocabulary.size(), random() % vocabulary.size())];
        }
        CursorToStoryEnd(*writing);
        PutStoryCodeArgs(*writing, StoryCode::Break, {1});
        AdvanceCursorWord(*writing);
        PutStoryString(*writing, letters);
        PutStoryCodeArgs(*writing, StoryCode::Break, {2});
      }
      text->as<TextData>()->wrapWord = 0x0101;
      text->as<TextData>()->framePageId = framePage(last)->id;
      InitTextFrameRecord(std::move(text));
    }
  }
  ~Book() { ClosePublication(); }

  void place() {
    StoryFlow flow(first);
    flow.place(0, flow.columnCount() - 1);
  }
  void setWidth(int width) {
    frameTable()->forEachUsed([&](FrameIndex, FramePage& page) {
      Rect box = page.box();
      box.right = width;
      resizeFrameLayout(page, box);
    });
  }
};

}  // namespace

static void flow(benchmark::State& state) {
  double bytes = 0;
  for (auto _ : state) {
    state.PauseTiming();
    auto book = std::make_unique<Book>(int(state.range(0)), int(state.range(1)));
    state.ResumeTiming();
    book->place();
    state.PauseTiming();
    bytes = double(mallinfo2().uordblks - book->memoryBefore) / book->words;
    const bool overflow = StoryFlow(book->first).hasOverflow();
    book.reset();
    state.ResumeTiming();
    if (overflow) return state.SkipWithError("the frames are too small");
  }
  state.counters["us a word"] = benchmark::Counter(
      double(state.range(0)) / 1e6, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
  state.counters["bytes a word"] = bytes;
}
BENCHMARK(flow)
    ->Args({1000, 100})
    ->Args({10000, 100})
    ->Args({100000, 100})
    ->Args({500000, 100})
    ->Args({500000, 4000})
    ->Unit(benchmark::kMillisecond);

// Every column a little narrower.
static void narrowerColumns(benchmark::State& state) {
  Book book(500000);
  book.place();
  int width = 8200;
  for (auto _ : state) book.setWidth(width -= 20), book.place();
}
BENCHMARK(narrowerColumns)->Unit(benchmark::kMillisecond)->Iterations(3);

// A letter on the first page comes and goes: its lines at once, the columns when the user pauses.
static void typedLetter(benchmark::State& state) {
  Book book(int(state.range(0)));
  book.place();
  PageObject* text = FirstFrameOnPage(book.first, FirstFrameFlags::First);
  int letters = 0;
  for (auto _ : state) {
    {
      const TextReading writing(text);
      CursorToWord(*writing, 60);
      if (letters++ % 2) {
        RemoveStoryWords(*writing, 60, 1);
      } else {
        PutStoryChar(*writing, 'i');
      }
      writing->reflowStart = writing->cursor;
      writing->reflowPending = true;
      while (ReflowTextObject(*writing) != WordKind::End) {
      }
    }
    QueueFrameReflow(text, 60);
    RunPendingReflow(ViewUpdate::Later);
  }
}
BENCHMARK(typedLetter)->Arg(1000)->Arg(500000)->Unit(benchmark::kMicrosecond);

// A line more at the start, so that every column gives one to the next.
static void furtherLine(benchmark::State& state) {
  Book book(500000, int(state.range(0)));
  book.place();
  PageObject* text = FirstFrameOnPage(book.first, FirstFrameFlags::First);
  for (auto _ : state) {
    {
      const TextReading writing(text);
      CursorToWord(*writing, 60);
      PutStoryString(*writing, "a further line of text that is as long as the column is wide ");
    }
    QueueFrameReflow(text, 60);
    RunPendingReflow(ViewUpdate::Later);
  }
}
BENCHMARK(furtherLine)->Arg(WordsOfABlock)->Arg(4000)->Unit(benchmark::kMillisecond)->Iterations(5);
