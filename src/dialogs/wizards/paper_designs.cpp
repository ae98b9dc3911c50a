/*
 * Reads the paper designs that the settings list for a paper size, loads their pictures and keeps
 * the wanted ones behind the pages. refreshPaperDesign posts the work; showPaperDesign then
 * compares what the publication wants with what was read last, and wantedPaper goes from the
 * design's name to its pictures. An empty background and no result at all differ: the first is a
 * valid wish for plain pages, the second also brings a message.
 */
#include "dialogs/wizards/paper_designs.h"

#include <algorithm>
#include <cstddef>
#include <memory>
#include <optional>
#include <string_view>
#include <utility>

#include "drawing/view/view_area.h"
#include "frame/commands/command_records.h"
#include "model/doors.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/disc_files.h"
#include "shared/message_boxes.h"
#include "shared/page_sizes.h"
#include "shared/paths.h"
#include "shared/setting_items.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

// ---- The designs

bool PaperSides::isMade() const { return !front.empty() && front[0] != 'x' && front[0] != 'X'; }

bool hasWidePages(const PageTable& pages) {
  // A paper code without a known size counts as tall.
  const std::optional<PaperSize> size = GetPaperSize(pages, pages.paperCode);
  return size && size->wide;
}

std::string paperSizeName(const PageTable& pages) {
  const PaperRecord* paper = paperOfCode(pages.paperCode);
  // The code of the tall form is looked up, so a paper has one name, and one list of designs,
  // whichever way its pages lie. An unknown paper is treated like a custom one.
  const auto size = std::ranges::find(pageSizes(), paper ? paper->tall : CustomPage, &PageSizeEntry::code);
  const bool named = size != pageSizes().end() && size->code != CustomPage;
  return named ? size->name : std::string(LoadStringRes(StringId::CustomScheme));
}

static std::string nameInPublication(const std::string& name) {
  static constexpr std::size_t Room = 63;
  // Cut as Latin text, where a letter is one byte, so that the cut cannot split a letter as it
  // could in UTF-8.
  return utf8OfLatin(latinOfUtf8(name).substr(0, Room));
}

std::vector<PaperDesign> paperDesigns(const PageTable& pages) {
  const std::string section =
      std::string(LoadStringRes(StringId::KeyCommonPaperBackgrounds)) + "\\" + paperSizeName(pages);
  enum Part { TallFront, TallBack, WideFront, WideBack, Description, Parts };
  std::vector<PaperDesign> designs;
  for (const std::string& name : SettingNames(section)) {
    std::vector<std::string> parts = settingItems(ReadSetting(section, name));
    // An entry with fewer items gets empty ones for the rest, so each part can be read by its
    // index. Items beyond the fifth are dropped.
    parts.resize(Parts);
    PaperDesign design{.name = nameInPublication(name),
                       .tall = {parts[TallFront], parts[TallBack]},
                       .wide = {parts[WideFront], parts[WideBack]},
                       .description = parts[Description]};
    // An entry whose front file is empty or begins with an x for both ways has nothing to show and
    // is left out.
    if (design.tall.isMade() || design.wide.isMade()) designs.push_back(std::move(design));
  }
  return designs;
}

const PaperDesign* findPaperDesign(const std::vector<PaperDesign>& designs, std::string_view name) {
  const auto found = std::ranges::find_if(designs, [&](const PaperDesign& each) { return sameText(each.name, name); });
  // The pointer leads into the caller's list and holds only as long as that list lives unchanged.
  return found == designs.end() ? nullptr : &*found;
}

PaperBackground paperPictures(const PaperSides& sides) {
  const auto read = [](const std::string& file) -> std::shared_ptr<const PictureSource> {
    std::string path = joinPath(ReadSetting(LoadStringRes(StringId::KeyCommonPaperBackgrounds),
                                            LoadStringRes(StringId::KeyPaperBackgroundsDir)),
                                file);
    // A file that cannot be reached leaves its side null; callers must check for that.
    return EnsureFileOnCd(path) == DiscAnswer::Reachable ? readPictureSource(path) : nullptr;
  };
  PaperBackground pictures{.front = read(sides.front), .back = {}};
  // Without a file for the back, both sides share one picture and it is read once.
  pictures.back = sides.back.empty() ? pictures.front : read(sides.back);
  return pictures;
}

// ---- Behind the pages

namespace {
// What the pictures behind the pages were read for.
struct PaperInForce {
  std::string design;
  PaperSideMode sides = PaperSideMode::None;
  // Part of the comparison because the paper code decides both the list of designs and the way the
  // pages lie.
  int paperCode = 0;
  friend bool operator==(const PaperInForce&, const PaperInForce&) = default;
};
}  // namespace

static std::optional<PaperBackground> wantedPaper(const Publication& publication) {
  if (publication.paperDesignName.empty() || publication.paperSideMode == PaperSideMode::None) return PaperBackground();
  const std::vector<PaperDesign> designs = paperDesigns(publication.pages);
  const PaperDesign* design = findPaperDesign(designs, publication.paperDesignName);
  if (!design) return std::nullopt;
  const PaperSides& sides = design->of(hasWidePages(publication.pages));
  if (!sides.isMade()) return PaperBackground();  // it shows again when the pages are turned back
  PaperBackground pictures = paperPictures(sides);
  // With one side chosen, its picture stands for both.
  if (publication.paperSideMode == PaperSideMode::Front) pictures.back = pictures.front;
  if (publication.paperSideMode == PaperSideMode::Back) pictures.front = pictures.back;
  // Tested after the copying above, so only a side that is wanted can fail. If the back alone
  // cannot be read, Front still works, while Back and both sides give no result.
  return pictures.front && pictures.back ? std::optional(pictures) : std::nullopt;
}

static void showPaperDesign(Publication& publication) {
  PaperInForce& now = publication.parts.part<PaperInForce>();
  PaperInForce wanted{publication.paperDesignName, publication.paperSideMode, publication.pages.paperCode};
  if (now == wanted) return;
  // Noted before the reading, whatever comes of it. A missing design is therefore reported once
  // and not at each refresh.
  now = std::move(wanted);
  const std::optional<PaperBackground> paper = wantedPaper(publication);
  // The former pictures go even if the new ones could not be read.
  paperBackground(publication) = paper.value_or(PaperBackground());
  RefreshPageView(ViewRefresh::Later);
  // The publication keeps its design, for machines that have it.
  if (!paper) ShowMessageId(StringId::SelectedPaperBackgroundNo, BoxOk | BoxWarning);
}

void refreshPaperDesign() {
  post([] {
    // The publication is looked up when the posted work runs, since it may have been closed by
    // then.
    if (Publication* publication = openPublication()) showPaperDesign(*publication);
  });
}

}  // namespace fv
