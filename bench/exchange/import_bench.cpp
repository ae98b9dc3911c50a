// A book as a word processor saves it, with headings, and a bold and a colored word in each paragraph: read alone, and
// brought into linked frames.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <random>
#include <string>

#include "exchange/texts/imported_styles.h"
#include "exchange/texts/rtf_reader.h"
#include "model/doors.h"
#include "model/frames/frame_chains.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "text/doors.h"
#include "text/flow/reflow_queue.h"
#include "text/fonts/font_table.h"
#include "text/stories/text_attributes.h"
#include "textedit/caret/caret_editing.h"

using namespace fv;

namespace {

constexpr int WordsOfAParagraph = 80, WordsOfAFrame = 1000;

std::vector<std::uint8_t> book(int words) {
  std::mt19937 random(1);
  const auto word = [&random] {
    std::string letters;
    for (int count = 1 + int(random() % 9); count > 0; --count) letters += "etaoinshrdlucmfwypvbgk"[random() % 22];
    return letters + ' ';
  };
  std::string text =
      "{\\rtf1\\ansi\\deff0{\\fonttbl{\\f0\\froman\\fcharset0 Times New Roman;}{\\f1\\fswiss\\fcharset0 Arial;}}\n"
      "{\\colortbl;\\red54\\green95\\blue145;}\n{\\stylesheet{\\s0\\ql\\sa120\\f0\\fs24 Normal;}\n"
      "{\\s1\\sbasedon0\\ql\\sb240\\sa120\\keepn\\f1\\fs32\\b Heading 1;}}\n";
  for (int written = 0; written < words; written += WordsOfAParagraph) {
    if (written % (WordsOfAParagraph * 20) == 0)
      text +=
          "\\pard\\plain \\s1\\ql\\widctlpar\\sb240\\sa120\\keepn\\ltrpar\\f1\\fs32\\b{\\loch\n" + word() + "}\n\\par ";
    text += "\\pard\\plain \\s0\\ql\\widctlpar\\sb0\\sa120\\ltrpar\\hyphpar0\\f0\\fs24\\lang1033{\\loch\n";
    for (int i = 0; i < WordsOfAParagraph / 2; ++i) text += word();
    text += "}{\\rtlch\\ab \\ltrch\\loch\\b\\loch\n" + word() + "}{\\loch\\cf1\\loch\n" + word() + "}{\\loch\n";
    for (int i = 2; i < WordsOfAParagraph / 2; ++i) text += word();
    text += "}\n\\par ";
  }
  text += "}";
  return {text.begin(), text.end()};
}

struct Publishing {
  Session session;

  explicit Publishing(int pages) {
    connectFlow();
    connectTextEditing();
    registerTextAttributes();
    BuildFontTable(false);
    CreatePublication("Book");
    InitDefaultTextAttributes(true);
    FrameIndex last;
    for (int i = 0; i < pages; ++i) {
      if (i > 0) InsertPageSlot(openPublication()->pages, NewObjectList(), PagePlace::Last);
      ObjectList* list = openPublication()->pages.slots[std::size_t(i)].list.get();
      const FrameIndex index = CreateFramePage(list, {0, 0, 16000, 24000});
      if (last) LinkFramePages(last, index);
      last = index;
    }
  }
  ~Publishing() { ClosePublication(); }
};

void read(benchmark::State& state) {
  const Publishing publishing(1);
  const std::vector<std::uint8_t> file = book(int(state.range(0)));
  for (auto _ : state) {
    const ParagraphReader reader = readRtf(file, {.styles = std::make_shared<ImportedStyles>()});
    while (const auto paragraph = reader.next()) benchmark::DoNotOptimize(paragraph->text.data());
  }
  state.SetBytesProcessed(std::int64_t(state.iterations()) * std::int64_t(file.size()));
}
BENCHMARK(read)->ArgName("words")->Arg(50'000)->Arg(500'000)->Unit(benchmark::kMillisecond);

void import(benchmark::State& state) {
  const int words = int(state.range(0));
  std::vector<std::uint8_t> file = book(words);
  double bytes = 0;
  for (auto _ : state) {
    state.PauseTiming();
    {
      const Publishing publishing(words / WordsOfAFrame + 10);
      const std::size_t before = mallinfo2().uordblks;
      state.ResumeTiming();
      const auto styles = std::make_shared<ImportedStyles>();
      TextSource source = blocksOf(readRtf(file, {.styles = styles}));
      source.end = [styles] { styles->adopt(); };
      if (!importText(source, {.frame = framePage(FirstFrameIndex)->id})) state.SkipWithError("nothing was read");
      state.PauseTiming();
      bytes = double(mallinfo2().uordblks - before) / words;
    }
    state.ResumeTiming();
  }
  state.counters["bytes/word"] = bytes;
}
BENCHMARK(import)->ArgName("words")->Arg(5'000)->Arg(50'000)->Arg(500'000)->Unit(benchmark::kMillisecond);

}  // namespace
