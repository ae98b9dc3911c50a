#include "dialogs/options/picture_options.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "dialogs/options/option_boxes.h"
#include "docfile/preferences.h"
#include "drawing/view/view_area.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "model/objects/object_queries.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/string_ids.h"

namespace fv {

namespace {

enum Item : int {
  AlwaysLink = 110,
  EmbedSmall = 111,
  AlwaysEmbed = 112,
  EmbedLimit = 121,
  FullResolution = 151,
  FastBitmap = 152,
  FastLimit = 161,
  StoreFastBitmap = 150,
  TurnedAsBox = 105,
  UnturnedAsBox = 106,
};
constexpr int GreatestLimit = 32767, LeastFastLimit = 8;  // K

constexpr OptionBox StoresCopies{StoreFastBitmap, &ViewWords::preferences, Preferences::DisplayCopiesStored};
constexpr OptionBox ScreenResolution{200, &ViewWords::interfaceWord, InterfaceOptions::FullPictureResolution, true};

// Below 0 a limit is only remembered: it does not count at present.
struct Limits {
  int embed = 0;
  int fast = 0;
};

}  // namespace

static void chooseStorage(const Dialog& page, int storage) {
  page.checkRadio(AlwaysLink, AlwaysEmbed, storage);
  page.item(EmbedLimit).enable(storage == EmbedSmall);
}

static void chooseDisplay(const Dialog& page, int display) {
  page.checkRadio(FullResolution, FastBitmap, display);
  page.item(FastLimit).enable(display == FastBitmap);
  page.item(StoreFastBitmap).enable(display == FastBitmap);
}

static bool open(const Dialog& page) {
  const ProgramOptions& options = programOptions();
  DlgSetItemInt(page, EmbedLimit, std::abs(options.embedPicturesBelow));
  DlgSetItemInt(page, FastLimit, std::abs(options.fastBitmapLimit));
  const bool embeds = viewWords().preferences & Preferences::PicturesEmbedded;
  chooseStorage(page, !embeds ? AlwaysLink : options.embedPicturesBelow <= 0 ? AlwaysEmbed : EmbedSmall);
  chooseDisplay(page, options.fastBitmapLimit < 0 ? FullResolution : FastBitmap);
  showOptions(page, {&StoresCopies, 1});
  showOptions(page, {&ScreenResolution, 1});
  const auto& [unturned, turned] = toolState().pictureFeedback;
  page.item(UnturnedAsBox).check(unturned == FeedbackDetail::Outline);
  page.item(TurnedAsBox).check(turned == FeedbackDetail::Outline);
  return true;
}

// None when a field holds no number; the user knows.
static std::optional<Limits> readLimits(const Dialog& page) {
  Limits limits{programOptions().embedPicturesBelow, programOptions().fastBitmapLimit};
  const auto read = [&](int field, int least, int& limit) {
    const std::optional<int> typed = DlgGetItemInt(page, field);
    if (!typed) return refuseField(page, field, StringId::InvalidInput);
    limit = std::clamp(*typed, least, GreatestLimit);
    return true;
  };
  if (page.item(EmbedSmall).checked() == 1 && !read(EmbedLimit, 0, limits.embed)) return {};
  if (page.item(AlwaysEmbed).checked() == 1) limits.embed = -std::abs(limits.embed);
  if (page.item(FastBitmap).checked() == 1 && !read(FastLimit, LeastFastLimit, limits.fast)) return {};
  if (page.item(FullResolution).checked() == 1) limits.fast = -std::abs(limits.fast);
  return limits;
}

static bool keepDisplay(const Dialog& page, int fastLimit) {
  const std::array<FeedbackDetail, 2> before = toolState().pictureFeedback;
  const auto detail = [&](int box) {
    return page.item(box).checked() == 1 ? FeedbackDetail::Outline : FeedbackDetail::Full;
  };
  SetKindParam(ObjectKindCode::Picture, 0, detail(UnturnedAsBox));
  SetKindParam(ObjectKindCode::Picture, 1, detail(TurnedAsBox));
  const bool sameLimit = std::exchange(programOptions().fastBitmapLimit, fastLimit) == fastLimit;
  return !sameLimit || toolState().pictureFeedback != before;
}

static int checkAndApply(const Dialog& page, int notification) {
  if (notification != PageLeft && notification != PageApply) return 0;
  const std::optional<Limits> limits = readLimits(page);
  if (!limits) return 1;
  if (notification == PageLeft) return 0;

  std::uint32_t& preferences = viewWords().preferences;
  preferences |= Preferences::PicturesEmbedded;
  if (page.item(AlwaysLink).checked() == 1) preferences &= ~Preferences::PicturesEmbedded;
  programOptions().embedPicturesBelow = limits->embed;
  keepOption(page, StoresCopies);
  keepOption(page, ScreenResolution);
  if (keepDisplay(page, limits->fast)) {
    ReleaseSpreadCaches(nullptr, KeptDrawings::OfPictures);
    RefreshPageView(ViewRefresh::Later);
  }
  return 0;
}

static void handle(const Dialog& page, int id, int notification) {
  if (notification != Clicked) return;
  if (id >= AlwaysLink && id <= AlwaysEmbed) chooseStorage(page, id);
  if (id == FullResolution || id == FastBitmap) chooseDisplay(page, id);
}

void registerPictureOptions() {
  registerDialogs({DialogId::PicturePage}, {.opening = open, .command = handle, .page = checkAndApply});
}

}  // namespace fv
