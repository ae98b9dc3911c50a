// A page of text, painted at some zooms: 60 lines of 90 letters in two columns.
#include <benchmark/benchmark.h>

#include "drawing/object_drawers.h"
#include "model/objects/object_kinds.h"
#include "platform/graphics/image_surface.h"
#include "text/fonts/font_table.h"
#include "text/lines/line_records.h"
#include "text/stories/story_cursor.h"
#include "text/stories/story_writing.h"

using namespace fv;

namespace {

struct TextPage {
  Session session;
  std::vector<OwnedObject> columns;
  int letters = 0;

  explicit TextPage(int style) {
    constexpr int Lines = 60, Margin = 1000, ColumnWidth = 4700, Gap = 300;
    BuildFontTable(false);
    for (int column = 0; column < 2; ++column) {
      columns.push_back(CreateObject(ObjectKindCode::Text));
      PageObject* text = columns.back().get();
      text->as<TextData>()->origin = {Margin + column * (ColumnWidth + Gap), Margin};
      const TextReading writing(text);
      for (const auto& [code, value] :
           {std::pair{StoryCode::ColumnWidth, ColumnWidth}, {StoryCode::Alignment, 1}, {StoryCode::Style, style}}) {
        PutStoryCodeArgs(*writing, code, {value});
      }
      CursorToStoryEnd(*writing);
      while (BreakLines(text, Lines) == LineBreaking::Complete) {
        PutStoryString(*writing, "The quick brown fox jumps over the lazy dog and its five friends, who sleep. ");
      }
      letters += text->as<TextData>()->words.size();
      ComposeText(text);
    }
  }
};

}  // namespace

static void textPage(benchmark::State& state, int style) {
  TextPage page(style);
  ViewMapping mapping;
  mapping.setDotsPerInch(96, 96);
  mapping.zoom = int(state.range(0));
  Image image(1600, 1200, 32);
  const auto surface = makeImageSurface(image);
  for (auto _ : state) {
    image.fill(White);
    for (const OwnedObject& text : page.columns) drawObject({*surface, mapping}, *text);
  }
  state.counters["letters"] = page.letters;
}
BENCHMARK_CAPTURE(textPage, plain, 0)->Arg(50)->Arg(100)->Arg(200)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(textPage, outlined, TextStyleFlags::Outline)->Arg(100)->Unit(benchmark::kMillisecond);
