#include "exchange/texts/table_columns.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <utility>

#include "text/fonts/font_measures.h"
#include "text/stories/story_codes.h"

namespace fv {

void measureCells(const TextAttributes& look, std::span<const StoryWord> text, std::vector<int>& widths) {
  const LetterWidths& letters = letterWidths(look);
  for (std::size_t i = 0; i < text.size(); i += std::size_t(itemLength(text[i]))) {
    if (isTabWord(text[i])) {
      widths.push_back(0);
    } else if (isLetterWord(text[i]) || isSpaceWord(text[i])) {
      widths.back() += letters[textCharacter(text[i])];
    }
  }
}

// Negative: the column begins where the line does.
static int stopOf(const ImportedParagraph& line, int column) { return column - 1 + int(line.row->firstOnStop); }

static int beginOf(const ImportedParagraph& line, int column) {
  const int stop = stopOf(line, column);
  if (stop < 0) return line.look.leftIndent + line.look.firstIndent;
  const auto [position, kind, leader] = line.tabs.stops[std::size_t(stop)];
  const int width = line.row->widths[std::size_t(column)];
  return position - (kind == TabKind::Right ? width : kind == TabKind::Center ? width / 2 : 0);
}

// How far the text in front reaches into the column.
static int overlap(const ImportedParagraph& line, int column) {
  static constexpr int Gap = 100;  // twips
  const int stop = stopOf(line, column);
  if (stop < 0 || stop >= line.tabs.count || column >= int(line.row->widths.size())) return 0;
  const int before = column == 0 ? 0 : beginOf(line, column - 1) + line.row->widths[std::size_t(column - 1)] + Gap;
  return before - beginOf(line, column);
}

// What would need more than a line has stood on several lines in its cell, and moves nothing.
static void fitColumns(std::deque<ImportedParagraph>& lines) {
  static constexpr int Widest = 9000;  // twips, on usual paper
  int last = 0;
  for (const ImportedParagraph& line : lines) {
    if (line.tabs.count > 0) last = std::max<int>(last, line.tabs.stops[std::size_t(line.tabs.count - 1)].position);
  }
  for (int column = 0; column <= TabTable::MaxStops; ++column) {
    int move = 0;
    for (const ImportedParagraph& line : lines) {
      if (const int needed = overlap(line, column); last + needed <= Widest) move = std::max(move, needed);
    }
    last += move;
    for (ImportedParagraph& line : lines) {
      for (int stop = std::max(stopOf(line, column), 0); stop < line.tabs.count; ++stop)
        line.tabs.stops[std::size_t(stop)].position += std::int16_t(move);
    }
  }
}

ParagraphReader withFittingColumns(ParagraphReader reader) {
  if (!reader.next) return reader;
  const auto read = std::make_shared<std::deque<ImportedParagraph>>();
  const auto next = [read, more = reader.next]() -> std::optional<ImportedParagraph> {
    if (read->empty()) {
      std::optional<ImportedParagraph> line = more();
      if (!line || !line->row) return line;
      std::deque<ImportedParagraph> table;
      for (; line && line->row; line = more()) table.push_back(std::move(*line));
      fitColumns(table);
      *read = std::move(table);
      if (line) read->push_back(std::move(*line));
    }
    ImportedParagraph first = std::move(read->front());
    read->pop_front();
    return first;
  };
  return {next, reader.percent};
}

}  // namespace fv
