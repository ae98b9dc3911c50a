#include "drawing/printing/print_sheets.h"

#include <algorithm>

#include "shared/inches.h"

namespace fv {

namespace {

constexpr int NoLimit = 1 << 24;

Rect around(Size page) { return {-page.width / 2, -page.height / 2, page.width / 2, page.height / 2}; }

// What is left for the pages.
Size usable(const PrintState& state, Size paper) {
  return state.has(PrintFlags::CropMarks) ? Size{paper.width - 2 * TwipsPerInch, paper.height - 2 * TwipsPerInch}
                                          : paper;
}

struct Grid {
  int scale = 100;
  int columns = 1;
  int count = 1;  // pages to a sheet
  Size gap;       // between them
};

// Cards that fill a sheet of their own keep their size and stand as close as they must.
std::optional<Grid> fitClosely(Size page, Size room, int count) {
  if (page.width < 1 || page.height < 1) return std::nullopt;
  const int columns = room.width / page.width, rows = room.height / page.height;
  if (columns < 1 || columns * rows < count) return std::nullopt;
  const int most = page.width / 10;
  return Grid{100,
              columns,
              count,
              {std::min(most, room.width / columns - page.width), std::min(most, room.height / rows - page.height)}};
}

// The largest scale at which as many pages as wanted find room, a tenth of a page between them.
Grid fit(Size page, Size room, int count) {
  Grid grid;
  if (count > 1) grid.gap = {page.width / 10, page.width / 10};
  for (grid.scale = 100; grid.scale > 0; --grid.scale) {
    const int width = page.width * grid.scale / 100, height = page.height * grid.scale / 100;
    const int gap = count > 1 ? width / 10 : 0;
    if (width < 1 || height < 1) break;
    grid.columns = room.width / (width + gap);
    grid.count = grid.columns * (room.height / (height + gap));
    if (grid.count >= count) break;
    const std::optional<Grid> close = grid.scale == 100 ? fitClosely(page, room, count) : std::nullopt;
    if (close) return *close;
  }
  grid.scale = std::max(grid.scale, 1);
  grid.columns = std::max(grid.columns, 1);
  grid.count = std::clamp(grid.count, 1, count);
  return grid;
}

// Several pages to a sheet, row by row from the top.
std::vector<PrintSheet> thumbnails(const PrintState& state, const SheetSizes& sizes) {
  const Grid grid = fit(sizes.page, usable(state, sizes.paper), std::max(state.thumbnails, 1));
  const int across = sizes.page.width + (grid.count > 1 ? grid.gap.width : 0);
  const int down = sizes.page.height + (grid.count > 1 ? grid.gap.height : 0);
  const int columns = std::min(grid.columns, grid.count), rows = (grid.count + columns - 1) / columns;
  std::vector<PrintSheet> sheets;
  for (std::size_t i = 0; i < state.pages.size(); ++i) {
    const int place = int(i) % grid.count;
    if (place == 0) sheets.push_back({{}, grid.scale});
    const Point middle{(2 * (place % columns) - columns + 1) * across / 2,
                       (2 * (place / columns) - rows + 1) * down / 2};
    std::optional<Rect> cut;
    if (grid.count > 1) cut = around(sizes.page);
    sheets.back().pages.push_back({state.pages[i], middle, cut});
  }
  return sheets;
}

// Two pages side by side, so that the folded sheets are read in order. Odd pages stand right of the fold, and no page
// reaches across it.
std::vector<PrintSheet> booklet(const PrintState& state, const SheetSizes& sizes) {
  const Size pair{sizes.page.width * 2, sizes.page.height};
  const int scale = state.has(PrintFlags::Thumbnails) ? fit(pair, usable(state, sizes.paper), 1).scale : state.scale;
  const int last = (sizes.pageCount + 3) / 4 * 4;
  const int half = sizes.page.width / 2;
  const auto placed = [&](PageNumber page) {
    const bool right = page.value % 2 == 1;
    const Rect cut = right ? Rect{-half, -NoLimit, NoLimit, NoLimit} : Rect{-NoLimit, -NoLimit, half, NoLimit};
    return PlacedPage{page, {right ? half : -half, 0}, cut};
  };
  std::vector<PrintSheet> sheets;
  for (std::size_t i = 0; i < state.pages.size(); ++i) {
    const PageNumber page = state.pages[i], partner(last - page.value + 1);
    const auto before = state.pages.begin() + std::ptrdiff_t(i);
    if (std::find(state.pages.begin(), before, partner) != before) continue;
    sheets.push_back({{placed(page)}, scale});
    if (partner.value <= sizes.pageCount) sheets.back().pages.push_back(placed(partner));
  }
  return sheets;
}

// A large page over several sheets, which overlap to be glued.
std::vector<PrintSheet> tiles(const PrintState& state, const SheetSizes& sizes) {
  const auto side = [&](int page, int paper) {
    const int whole = paper * 100 / state.scale;
    const int left = std::max(paper - state.tileOverlap, paper / 10);
    return std::max(1, page > whole ? left * 100 / state.scale : whole);
  };
  const int width = side(sizes.page.width, sizes.paper.width), height = side(sizes.page.height, sizes.paper.height);
  const int columns = (sizes.page.width + width - 1) / width, rows = (sizes.page.height + height - 1) / height;
  std::vector<PrintSheet> sheets;
  for (const PageNumber page : state.pages) {
    for (int row = 0; row < rows; ++row) {
      for (int column = 0; column < columns; ++column) {
        const Point middle{(columns - 1 - 2 * column) * width / 2, (rows - 1 - 2 * row) * height / 2};
        sheets.push_back({{{page, middle, around(sizes.page)}}, state.scale});
      }
    }
  }
  return sheets;
}

}  // namespace

std::vector<PrintSheet> SheetsToPrint(const PrintState& state, const SheetSizes& sizes) {
  if (state.has(PrintFlags::Booklet)) return booklet(state, sizes);
  if (state.has(PrintFlags::Thumbnails)) return thumbnails(state, sizes);
  if (state.has(PrintFlags::Tiles)) return tiles(state, sizes);
  std::vector<PrintSheet> sheets;
  for (const PageNumber page : state.pages) sheets.push_back({{{page, {}, std::nullopt}}, state.scale});
  return sheets;
}

}  // namespace fv
