// Every control and every bar button in both themes. With a folder in FV_PICTURES the pictures are written there, to be
// laid beside the design.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>

#include "platform/desktop/look/bar_painter.h"
#include "platform/desktop/look/icons.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/scaled_surface.h"
#include "platform/testing/answers.h"
#include "platform/testing/dialog_user.h"
#include "platform/testing/test_application.h"

namespace fv {
namespace {

double luminance(Color color) {
  const auto linear = [](int part) {
    const double v = part / 255.;
    return v <= 0.04045 ? v / 12.92 : std::pow((v + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * linear(color.red) + 0.7152 * linear(color.green) + 0.0722 * linear(color.blue);
}

double contrast(Color a, Color b) {
  const double x = luminance(a) + 0.05, y = luminance(b) + 0.05;
  return std::max(x, y) / std::min(x, y);
}

struct HeldTheme {
  explicit HeldTheme(const Theme& theme) { holdTheme(theme); }
  ~HeldTheme() { releaseTheme(); }
};

void keep(const Image& picture, const std::string& name) {
  const char* folder = std::getenv("FV_PICTURES");
  if (folder) savePicture(picture, std::string(folder) + "/" + name + (theme().dark ? "-dark.png" : "-light.png"));
}

TEST(ThemeTest, EverythingCanBeRead) {
  const struct {
    Role text, ground;
    double least;
  } pairs[] = {
      {Role::Text, Role::Surface, 12},
      {Role::Text, Role::Field, 12},
      {Role::Text, Role::Panel, 11.5},
      {Role::TextSoft, Role::Surface, 5},
      {Role::OnTint, Role::Tint, 5},
      {Role::OnTint, Role::TintStrong, 4.5},
      {Role::OnAccent, Role::Accent, 4.5},
      {Role::Error, Role::Field, 4.5},
      {Role::OnSelectedText, Role::SelectedText, 7},
      {Role::OnTip, Role::Tip, 7},
      {Role::Edge, Role::Surface, 3},
      {Role::Accent, Role::Surface, 3},
  };
  for (const Theme& theme : {lightTheme(), darkTheme()})
    for (const auto& pair : pairs)
      EXPECT_GE(contrast(theme[pair.text], theme[pair.ground]), pair.least)
          << (theme.dark ? "dark " : "light ") << int(pair.text) << " on " << int(pair.ground);
}

TEST(ThemeTest, WatchesHearOfAnotherTheme) {
  TestApplication app;
  int changes = 0;
  {
    const ThemeWatch watch([&] { ++changes; });
    const HeldTheme dark(darkTheme());
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(theme()[Role::Surface], darkTheme()[Role::Surface]);
  }
  EXPECT_EQ(changes, 2);
  EXPECT_FALSE(theme().dark);
}

TEST(IconTest, TakeTheColorOfTheirState) {
  TestApplication app;
  const Color red{200, 0, 0};
  const Image& bold = iconImage(iconOfItem(250), 24, red);
  bool inked = false;
  for (int y = 0; y < 24; ++y)
    for (int x = 0; x < 24; ++x) inked = inked || bold.color(x, y) == red;
  EXPECT_TRUE(inked);
  EXPECT_EQ(iconImage("text", 24, red, 2).width(), 48);
  EXPECT_TRUE(iconImage("no such icon", 24, red).isNull());
  EXPECT_EQ(iconOfItem(1), "");
}

constexpr std::string_view everything = R"(
dialog 9 Everything "Everything"
  column
    group "Fields"
      label "Name", edit 1 max=20
      label "Width", edit 2 spin number, label "mm" soft
      label "Height", edit 3 spin number disabled, label "mm" soft
      label "Style", choice 4
      label "Size", combo 5
      label "Wrong", edit 6
    group "Choices"
      radio 10 "Wide", radio 11 "Tall" checked
      check 12 "Mirrored margins" checked
      check 13 "Some of them"
      check 14 "Not now" disabled checked
  column
    group "Lists"
      list 20 lines=5
      tabs 21
      slider 22
      progress 23
      edit 24 lines=3
    group "Bars"
      area 30 lines=9 width=48
  buttons
    button 40 "Numbers..." at-start
    button 41 "OK" default
    button 42 "Cancel"
)";

struct Gallery : DialogListener {
  bool opening(Dialog dialog) override {
    dialog.item(1).setText("Harbour Lane");
    dialog.item(2).setText("176");
    dialog.item(3).setText("250");
    for (const int id : {4, 5, 20, 21})
      for (const char* name : {"Body Text", "Headline", "Intro", "Quote", "Subhead", "Table", "Caption"})
        if (id != 21 || dialog.item(id).count() < 3) dialog.item(id).add(name);
    dialog.item(4).select(0);
    dialog.item(20).select(1);
    dialog.item(6).setText("12 cats");
    dialog.item(6).markWrong();
    dialog.item(13).check(2);
    dialog.item(22).setPosition(60);
    dialog.item(23).setPosition(40);
    dialog.item(24).setText("Six wooden ketches, one cold spring tide, and a whole street out on the quay.");
    return true;
  }

  void paint(Dialog, int, Surface& surface) override { paintBars(surface); }

  static void paintBars(Surface& surface) {
    surface.fillRect(Rect{0, 0, 400, 200}, Brush::solid(theme()[Role::Surface]));
    const FaceState states[] = {{},
                                {.hover = true},
                                {.pressed = true},
                                {.on = true},
                                {.hover = true, .on = true},
                                {.enabled = false},
                                {.on = true, .enabled = false},
                                {.focus = true}};
    int x = 4;
    for (const FaceState& state : states) {
      paintIconButton(surface, {x, 4, x + 32, 36}, "format-text-bold", state);
      paintIconButton(surface, {x + 6, 42, x + 26, 62}, "frame-link", state);
      x += 36;
    }
    const Color blue{47, 100, 120};
    paintSwatch(surface, {8, 72, 32, 86}, SwatchKind::Color, blue, {});
    paintSwatch(surface, {48, 72, 72, 86}, SwatchKind::Color, blue, {.on = true});
    paintSwatch(surface, {88, 72, 112, 86}, SwatchKind::None, blue, {});
    paintSwatch(surface, {128, 72, 152, 86}, SwatchKind::Mixed, blue, {});
    paintField(surface, {4, 98, 144, 128}, "12.5 mm", FieldEnd::Arrows, {}, "position-x");
    paintTextButton(surface, {152, 97, 212, 129}, "Accept", {.on = true});
  }
};

TEST(LookTest, EveryControlHasTheColorsOfItsPart) {
  TestApplication app;
  const Window window = app.openWindow();
  DialogDescription description;
  std::string error;
  ASSERT_TRUE(readDialogDescription(everything, description, error)) << error;
  // Places inside of controls, from their top left; those below 0 from the other side.
  const struct {
    int id;
    Point at;
    Role role;
  } looks[] = {
      {1, {0, 15}, Role::Accent},  // has the focus
      {2, {0, 15}, Role::Edge},    {2, {40, 5}, Role::Field}, {3, {0, 15}, Role::Line},   {3, {40, 5}, Role::Surface},
      {6, {1, 15}, Role::Error},   {4, {0, 15}, Role::Edge},  {20, {6, 44}, Role::Tint},  {20, {0, 40}, Role::Edge},
      {41, {6, 15}, Role::Accent}, {42, {0, 15}, Role::Edge}, {23, {8, 4}, Role::Accent}, {23, {-8, 4}, Role::Press},
  };
  for (const Theme& wanted : {lightTheme(), darkTheme()}) {
    const HeldTheme held(wanted);
    Gallery gallery;
    Answers answers;
    answers.dialog([&](Dialog dialog) {
      EXPECT_EQ(layoutFaults(dialog), std::vector<std::string>{});
      const Image picture = pictureOf(activeWindow());
      keep(picture, "everything");
      for (const auto& look : looks) {
        const Rect rect = dialog.item(look.id).rect();
        const int x = look.at.x < 0 ? rect.right + look.at.x : rect.left + look.at.x;
        EXPECT_EQ(picture.color(x, rect.top + look.at.y), theme()[look.role])
            << (theme().dark ? "dark" : "light") << " control " << look.id << " at " << look.at.x << ", " << look.at.y;
      }
    });
    runDialog(window, description, gallery);
  }
}

TEST(BarPainterTest, FacesTellTheState) {
  TestApplication app;
  for (const Theme& wanted : {lightTheme(), darkTheme()}) {
    const HeldTheme held(wanted);
    Image picture(400, 140, 32);
    Gallery::paintBars(*makeImageSurface(picture));
    const struct {
      Point at;
      Role role;
    } looks[] = {{{8, 20}, Role::Surface},  {{44, 20}, Role::Hover},       {{80, 20}, Role::Press},
                 {{116, 20}, Role::Tint},   {{152, 20}, Role::TintStrong}, {{224, 20}, Role::Tint},
                 {{256, 20}, Role::Accent}, {{4, 110}, Role::EdgeSoft}};
    for (const auto& look : looks)
      EXPECT_EQ(picture.color(look.at.x, look.at.y), theme()[look.role]) << look.at.x << ", " << look.at.y;
    EXPECT_EQ(picture.color(60, 79), (Color{47, 100, 120}));
    EXPECT_EQ(picture.color(45, 79), theme()[Role::Accent]) << "a ring round the current color";
  }

  // On a finer screen the same lines have more pixels.
  Image fine(64, 64, 32);
  const auto surface = makeImageSurface(fine, {192, {}});
  surface->setMapping(Matrix::scaling(2, 2));
  paintField(*surface, {0, 0, 32, 32}, "", FieldEnd::None, {});
  EXPECT_EQ(fine.color(1, 32), theme()[Role::EdgeSoft]);
  EXPECT_EQ(fine.color(2, 32), theme()[Role::Field]);
}

// On a fine screen an icon is drawn anew, not made larger.
TEST(LookTest, IconsAreSharpOnFineScreens) {
  const TestApplication app;
  const Rect button{0, 0, 32, 32};
  const auto draw = [&](Surface& surface) {
    surface.fillRect(button, Brush::solid(White));
    paintIconButton(surface, button, "format-text-bold", {});
  };
  Image fine(64, 64, 32), expected(64, 64, 32);
  ScaledSurface screen;
  screen.reset(makeImageSurface(fine, {.dotsPerInch = 192}), 2);
  draw(screen);
  const auto paper = makeImageSurface(expected, {.dotsPerInch = 192});
  paper->setMapping(Matrix::scaling(2, 2));
  draw(*paper);
  EXPECT_EQ(fine, expected);
}

}  // namespace
}  // namespace fv
