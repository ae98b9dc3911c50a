#include "frame/window/splash_screen.h"

#include <algorithm>
#include <random>
#include <string>

#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/moving_picture.h"
#include "platform/desktop/look/pictures.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/files/clock.h"
#include "shared/dialog_ids.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/program_state.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv {

// ---- Pictures

PictureOrder::PictureOrder(int count, std::function<unsigned()> random) : count_(count), random_(std::move(random)) {
  if (!random_) random_ = [] { return std::random_device()(); };
}

int PictureOrder::next() {
  const bool again = left_.empty();
  for (int i = 0; again && i < count_; ++i) left_.push_back(i);
  auto chosen = left_.begin() + random_() % left_.size();
  if (again && *chosen == last_) chosen = chosen + 1 == left_.end() ? left_.begin() : chosen + 1;
  last_ = *chosen;
  left_.erase(chosen);
  return last_;
}

static constexpr std::string_view Animation[] = {
    "wizard-frame",   "wizard-headers", "wizard-contents", "wizard-index",  "wizard-calendar", "wizard-photo",
    "wizard-marquee", "wizard-paper",   "wizard-spelling", "wizard-layout", "wizard-tempora",  "wizard-startup",
};

// ---- What both windows show

namespace {

enum Item : int {
  PictureBox = 65514,
  ProductLine = 65526,
  OwnerCaption = 65525,
  OwnerName = 65524,
  OwnerCompany = 65523
};
constexpr int AnimationTimer = 1;

struct AboutBox {
  enum class Armed { No, Yes, WithKey };
  Armed armed = Armed::No;
  PictureOrder order{int(std::size(Animation))};
  Canvas canvas;
  MovingPicture film;
};
AboutBox& aboutBox() { return session().part<AboutBox>(); }

struct SplashScreen {
  Dialog dialog;
  std::int64_t started = clock().milliseconds();
};

}  // namespace

static bool showOwner(Dialog dialog) {
  aboutBox() = {};
  const std::string product = std::string(LoadStringRes(StringId::ProgramTitle)) + "5.0";
  dialog.setCaption(product);
  dialog.item(ProductLine).setText(product);
  const std::string name = ReadSetting("Registration", "Name"), company = ReadSetting("Registration", "Company");
  dialog.item(OwnerCaption).show(false);
  for (const auto& [item, text] : {std::pair(OwnerName, name), std::pair(OwnerCompany, company)}) {
    dialog.item(item).setText(text);
    dialog.item(item).show(!text.empty());
  }
  return true;
}

// ---- Who looks closely finds more

static void showCredits(const Dialog& dialog) {
  static constexpr std::pair<Item, StringId> Lines[] = {{OwnerCaption, StringId::HiddenCredits1},
                                                        {OwnerName, StringId::HiddenCredits2},
                                                        {OwnerCompany, StringId::HiddenCredits3}};
  for (const auto& [item, text] : Lines) {
    dialog.item(item).setText(LoadStringRes(text));
    dialog.item(item).show(true);
  }
}

static Image nextPicture() {
  static constexpr double ForFineScreens = 2;
  return pictureImage(Animation[aboutBox().order.next()], ForFineScreens);
}

static void showNextFrame(const Canvas& canvas) {
  const int milliseconds = aboutBox().film.advance();
  canvas.invalidate();
  canvas.startTimer(AnimationTimer, milliseconds);
}

static void startAnimation(const Dialog& dialog) {
  AboutBox& about = aboutBox();
  if (about.canvas) return;
  const Size size = pictureSize(Animation[0]);
  dialog.item(PictureBox).setImage(Image(size.width, size.height, 32));
  about.canvas = createCanvasIn(dialog, PictureBox, {});
  const Canvas canvas = about.canvas;
  canvas.setHandlers({.paint =
                          [canvas](const PaintRequest&) {
                            canvas.surface().fillRect(canvas.area(), Brush::solid(theme()[Role::Surface]));
                            aboutBox().film.paint(canvas.surface(), canvas.area());
                          },
                      .timer = [canvas](const TimerEvent&) { showNextFrame(canvas); }});
  about.film.bring(nextPicture(), PictureMove::GrowingBox,
                   {.step = 4, .interval = 40, .firstInterval = 700, .next = nextPicture});
  showNextFrame(canvas);
}

static bool handleClick(Dialog dialog, const MouseEvent& event) {
  if (event.action != MouseAction::Release || event.button != MouseButton::Right) return false;
  AboutBox& about = aboutBox();
  if (dialog.item(ProductLine).rect().contains(event.position)) {
    const bool withKey = SafeGetKeyState(keyOf('G'));
    about.armed = about.armed != AboutBox::Armed::No ? AboutBox::Armed::No
                  : withKey                          ? AboutBox::Armed::WithKey
                                                     : AboutBox::Armed::Yes;
  } else if (about.armed == AboutBox::Armed::No || !dialog.item(PictureBox).rect().contains(event.position)) {
    about.armed = AboutBox::Armed::No;
  } else if (about.armed == AboutBox::Armed::WithKey && SafeGetKeyState(keyOf('S'))) {
    showCredits(dialog);
  } else {
    startAnimation(dialog);
  }
  return true;
}

void registerAboutBox() {
  registerDialogs({DialogId::About}, {.opening = showOwner, .mouse = handleClick});
  registerDialogs({DialogId::SplashScreen}, {.opening = showOwner});
  session().part<SplashScreen>();  // the start begins here
}

// ---- The start

void ShowSplashScreen() {
  static constexpr int LongStart = 500;  // milliseconds
  SplashScreen& splash = session().part<SplashScreen>();
  if (splash.dialog || clock().milliseconds() - splash.started < LongStart) return;
  splash.dialog = CreateModelessDialog({}, numberOf(DialogId::SplashScreen));
  handleWaitingEvents();
}

void CloseSplashScreen() {
  SplashScreen& splash = session().part<SplashScreen>();
  if (splash.dialog) splash.dialog.close(DialogOk);
  splash.dialog = {};
}

}  // namespace fv
