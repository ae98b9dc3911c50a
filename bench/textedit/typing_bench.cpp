// A key in a text object that is nearly as long as one can be, at its start, in its middle and at its end: what the
// user waits for until the letter and the caret can be painted.
#include <benchmark/benchmark.h>

#include "model/frames/text_objects.h"
#include "model/identifiers.h"
#include "model/objects/object_kinds.h"
#include "model/publication.h"
#include "text/flow/reflow_queue.h"
#include "text/fonts/font_table.h"
#include "text/stories/story_writing.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/caret/caret_moves.h"
#include "textedit/caret/text_creation.h"
#include "textedit/caret/typing.h"

using namespace fv;

namespace {

struct LongText {
  Session session;
  PageObject* text = nullptr;

  explicit LongText(int words, int wordsOfAParagraph) {
    connectFlow();
    connectTextEditing();
    BuildFontTable(false);
    CreatePublication("Long");
    text = createFreeText({0, 0}, 6000);
    std::string written;
    for (int i = 1; i <= words; ++i) written += i % wordsOfAParagraph ? "words " : "words\n";
    insertText(written);
    while (currentTextState().reflowPending) EndCaretEditing();
  }
};

void key(benchmark::State& state) {
  const LongText story(int(state.range(0)), 100);
  const int size = story.text->as<TextData>()->words.size();
  EnterTextAtWord(story.text, int(std::int64_t(size) * state.range(1) / 100));
  int typed = 0;
  for (auto _ : state) {
    ++typed % 8 ? TextEditInsertChar('a') : TextEditInsertChar(' ');
    if (typed % 64) continue;
    state.PauseTiming();
    for (int i = 0; i < 64; ++i) DeleteCharKey(DeleteKey::Backspace);
    state.ResumeTiming();
  }
}
BENCHMARK(key)
    ->ArgNames({"words", "percent"})
    ->ArgsProduct({{50, 500, 5000}, {0, 50, 100}})
    ->Unit(benchmark::kMicrosecond);

void move(benchmark::State& state) {
  const LongText story(int(state.range(0)), 100);
  EnterTextAtWord(story.text, story.text->as<TextData>()->words.size() / 2);
  bool down = true;
  for (auto _ : state) NavigateKey((down = !down) ? CaretMove::Down : CaretMove::Up);
}
BENCHMARK(move)->ArgNames({"words"})->Arg(50)->Arg(5000)->Unit(benchmark::kMicrosecond);

}  // namespace
