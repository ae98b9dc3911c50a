#include "frame/command_families.h"
#include "frame/command_records.h"
#include "frame/command_table.h"
#include "frame/page_layout.h"
#include "frame/text_frame_layout.h"
#include "model/page_visits.h"
#include "model/publication.h"
#include "shared/command_ids.h"
#include "shared/number_of.h"

namespace fv {

// ---- Size and orientation

namespace {

// None when the page is like that already.
std::optional<PageShape> wantedShape(CommandId command) {
  const int code = GetListDefaults(nullptr).paperCode;
  const PaperRecord* now = paperOfCode(code);
  const bool isWide = now && now->wide == code;
  const bool turns = command == CommandId::PageWide || command == CommandId::PageTall;
  if (turns && isWide == (command == CommandId::PageWide)) return std::nullopt;
  if (turns && (!now || now->command == CommandId::CustomPageSize)) {
    const PageTable& pages = openPublication()->pages;
    return PageShape{isWide ? PaperCodes::Custom : PaperCodes::CustomWide, pages.pageHeight, pages.pageWidth};
  }
  const auto chosen = std::ranges::find(paperRecords(), command, &PaperRecord::command);
  const PaperRecord& paper = turns ? *now : *chosen;
  const int wanted = isWide != turns ? paper.wide : paper.tall;
  const std::optional<PaperSize> size = GetPaperSize(wanted);
  return size ? std::optional(PageShape{wanted, size->width, size->height}) : std::nullopt;
}

}  // namespace

static void changePageSize(int command) {
  if (const std::optional<PageShape> shape = wantedShape(CommandId(command))) layOutPages({.shape = shape});
}

// ---- Columns

// Of the pages that are seen; new ones take after them.
static void setColumnGuides(int command) {
  if (!shownList()) return;
  ColumnSettings columns = pageColumnSettings();
  columns.count = std::uint32_t(std::max(1, command - numberOf(CommandId::ColumnGuides0)));
  layOutPages({.columns = columns, .inViewAlone = true});
}

static void setFrameColumns(int command) {
  const FramePageId id = BoxPageId(GetCurrentObject().get());
  const FramePage* frame = framePage(id);
  if (!frame) return;
  TextFrameLayout layout = layoutOfFrame(*frame);
  layout.columns = command - numberOf(CommandId::FrameColumns1) + 1;
  layOutFrame(id, layout);
}

void addPageSizeCommands() {
  using enum CommandId;
  addCommands({
      {PageSizeLetter, PageSizeA5, changePageSize},
      {PageWide, ScreenSizeWide, changePageSize},
      {ColumnGuides0, ColumnGuides9, setColumnGuides},
      {FrameColumns1, FrameColumns10, setFrameColumns},
  });
}

}  // namespace fv
