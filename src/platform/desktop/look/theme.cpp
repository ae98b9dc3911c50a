/*
 * Makes the interface's theme, keeps the one that holds and turns it into the toolkit's palette.
 * themeOfDesktop() starts from fixed light or dark colors, replaces them where the desktop wants
 * strong contrast, and fits type and measures to the interface font. setDesktopTheme() stores the
 * result and reports a change; refreshing and telling are left to its caller. theme() prefers a
 * held theme over the desktop's. Holding and releasing refresh the controls first, then tell the
 * watches.
 */
#include "platform/desktop/look/theme.h"

#include <QFontInfo>
#include <QGuiApplication>
#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/desktop/look/qt_desktop_look.h"
#include "platform/desktop/look/qt_theme.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {
namespace {

constexpr double BaseFontSize = 13;     // what the measures are made for
constexpr double LargeIconsFrom = 1.3;  // factor of the interface font

// The casts keep the lowest eight bits: 0x3558D4 >> 8 is 0x3558, of which 0x58 stays as green.
constexpr Color rgb(std::uint32_t value) {
  return {std::uint8_t(value >> 16), std::uint8_t(value >> 8), std::uint8_t(value)};
}

struct RoleRow {
  Role role;
  std::uint32_t light;
  std::uint32_t dark;
};

constexpr RoleRow roles[] = {
    {Role::Surface, 0xF7F7F8, 0x26282C},      {Role::Panel, 0xFFFFFF, 0x2C2E33},
    {Role::Field, 0xFFFFFF, 0x1D1F22},        {Role::Ruler, 0xFBFBFC, 0x222428},
    {Role::Pasteboard, 0xE3E4E8, 0x36383D},   {Role::Line, 0xDEDFE3, 0x3A3D43},
    {Role::Edge, 0x868B96, 0x7F8590},         {Role::EdgeSoft, 0xC9CCD3, 0x4A4E56},
    {Role::Text, 0x1E2126, 0xECEDEF},         {Role::TextSoft, 0x5A606B, 0xAEB3BC},
    {Role::TextOff, 0xA3A8B1, 0x6B707A},      {Role::Accent, 0x3558D4, 0x476AE6},
    {Role::OnAccent, 0xFFFFFF, 0xFFFFFF},     {Role::Tint, 0xE3E9FB, 0x323C5E},
    {Role::TintStrong, 0xCBD6F8, 0x3D4A78},   {Role::OnTint, 0x2A49B8, 0xA9BDFF},
    {Role::Hover, 0xE9EAED, 0x35383E},        {Role::Press, 0xD9DBE0, 0x41444B},
    {Role::SelectedText, 0xC9D6FA, 0xB9CAFA}, {Role::OnSelectedText, 0x1E2126, 0x1E2126},
    {Role::Good, 0x1F7A44, 0x6CCB8E},         {Role::Warning, 0x9A5B00, 0xE9B45C},
    {Role::Error, 0xB3261E, 0xFF8A80},        {Role::Tip, 0x2B2F36, 0xECEDEF},
    {Role::OnTip, 0xF7F7F8, 0x1E2126},
};
// Compares just the count. A new role needs a row of its own, anywhere in the table, since
// plainTheme() goes by the role in the row.
static_assert(std::size(roles) == std::size_t(Role::Count));

Theme plainTheme(bool dark) {
  Theme theme;
  theme.dark = dark;
  for (const RoleRow& row : roles) theme[row.role] = rgb(dark ? row.dark : row.light);
  return theme;
}

// The watches aren't owned; each puts itself in when made and takes itself out when destroyed.
struct ThemeState {
  Theme desktop = plainTheme(false);
  std::optional<Theme> held;
  std::vector<ThemeWatch*> watches;
};

ThemeState& state() {
  static ThemeState state;
  return state;
}

// As the eye takes it, 0 to 1.
double luminance(const QColor& color) {
  // The weights hold for linear light, so the sRGB curve is undone first: gray 128 is stored as
  // 0.502 but counts as about 0.216.
  const auto linear = [](double v) { return v <= 0.04045 ? v / 12.92 : std::pow((v + 0.055) / 1.055, 2.4); };
  return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

// From 1 for equal colors to 21 for black on white (1.05 / 0.05), in either order. The 0.05 also
// keeps black from dividing by zero.
double contrast(const QColor& a, const QColor& b) {
  const double x = luminance(a) + 0.05, y = luminance(b) + 0.05;
  return std::max(x, y) / std::min(x, y);
}

// Ordinary palettes stay below this; those for people who need contrast are black and white.
constexpr double StrongContrast = 19.5;

// For desktops that ask for contrast and hand on no palette.
QPalette strongPalette(bool dark) {
  const QColor back = dark ? Qt::black : Qt::white, letters = dark ? Qt::white : Qt::black;
  // By position: window text, button, light, dark, mid, text, bright text, base, window.
  QPalette palette(letters, back, back, letters, letters, letters, letters, back, back);
  palette.setColor(QPalette::Highlight, dark ? QColor(Qt::yellow) : QColor(0, 0, 160));
  palette.setColor(QPalette::HighlightedText, back);
  palette.setColor(QPalette::ToolTipBase, letters);
  palette.setColor(QPalette::ToolTipText, back);
  palette.setColor(QPalette::Disabled, QPalette::WindowText, Qt::gray);
  return palette;
}

// Overwrites every color of the plain theme. A role added later has to be taken here too, or it
// keeps its table color among those of the desktop. Good, Warning and Error all become the text
// color, so color alone no longer tells them apart.
void takeColors(Theme& theme, const QPalette& palette) {
  theme.highContrast = true;
  const auto take = [&](QPalette::ColorRole from, std::initializer_list<Role> roles) {
    for (Role role : roles) theme[role] = fromQt(palette.color(QPalette::Active, from));
  };
  take(QPalette::Window, {Role::Surface, Role::Panel, Role::Ruler, Role::Pasteboard});
  take(QPalette::Base, {Role::Field});
  take(QPalette::WindowText,
       {Role::Line, Role::Edge, Role::EdgeSoft, Role::Text, Role::TextSoft, Role::Good, Role::Warning, Role::Error});
  take(QPalette::Highlight, {Role::Accent, Role::Tint, Role::TintStrong, Role::SelectedText});
  take(QPalette::HighlightedText, {Role::OnAccent, Role::OnTint, Role::OnSelectedText});
  take(QPalette::ToolTipBase, {Role::Tip});
  take(QPalette::ToolTipText, {Role::OnTip});
  theme[Role::TextOff] = fromQt(palette.color(QPalette::Disabled, QPalette::WindowText));
  // Under the pointer: a step from the window towards its text.
  const auto step = [&](int percent) {
    // Reads what was taken above, so the steps have to come last. From a white window to black
    // text, 20 percent gives 255 - 51 = 204 and 35 percent gives 166.
    const Color a = theme[Role::Surface], b = theme[Role::Text];
    const auto mix = [&](int x, int y) { return std::uint8_t(x + (y - x) * percent / 100); };
    return Color{mix(a.red, b.red), mix(a.green, b.green), mix(a.blue, b.blue)};
  };
  theme[Role::Hover] = step(20);
  theme[Role::Press] = step(35);
}

struct TypeStep {
  double step;
  int weight;
};

TypeStep typeStep(TypeUse use) {
  switch (use) {
    case TypeUse::Base:
      break;
    case TypeUse::PushButton:
      return {0, 500};
    case TypeUse::DefaultButton:
    case TypeUse::Heading:
      return {0, 600};
    case TypeUse::Question:
      return {1, 600};
    case TypeUse::PageHeading:
      return {5, 600};
    case TypeUse::Small:
      return {-1, 400};
    case TypeUse::RulerNumber:
      return {-4, 400};
  }
  return {0, 400};
}

}  // namespace

Measures Measures::scaled(double factor) const {
  Measures m = *this;
  // Lengths that aren't listed keep their size. At a factor of 1.25 a button of 32 becomes 40, and
  // a ruler of 18 becomes 22: 11.25 rounds to 11, then doubles. The factor applies to the present
  // values, so scaling a scaled copy multiplies both factors.
  for (int Measures::*length : {&Measures::button,
                                &Measures::largeButton,
                                &Measures::buttonFace,
                                &Measures::separatorLine,
                                &Measures::barField,
                                &Measures::caption,
                                &Measures::frameButton,
                                &Measures::wideFrameButton,
                                &Measures::groupLabel,
                                &Measures::menuBar,
                                &Measures::bar,
                                &Measures::ruler,
                                &Measures::statusLine,
                                &Measures::row,
                                &Measures::pushButton,
                                &Measures::numberField,
                                &Measures::listField,
                                &Measures::textField,
                                &Measures::dialogWidthLeast,
                                &Measures::dialogWidthMost,
                                &Measures::dialogHeightMost})
    m.*length = 2 * int(std::lround(m.*length * factor / 2));  // even, so that what stands in the middle is sharp
  // One jump instead of steady growth: 24 becomes 34 from a font of 17 pixels (17 / 13 = 1.31),
  // while at 16 pixels it stays 24.
  if (factor >= LargeIconsFrom) m.icon = 2 * int(std::lround(m.icon * 32 / 22. / 2));
  return m;
}

Font Theme::font(TypeUse use) const {
  const TypeStep step = typeStep(use);
  Font font;
  font.family = fontFamily;
  // Steps are in pixels at a font of 13 and grow with it: a page heading is 18 there and 36 at a
  // font of 26.
  font.size = fontSize * (BaseFontSize + step.step) / BaseFontSize;
  font.weight = step.weight;
  return font;
}

Theme lightTheme() { return plainTheme(false); }
Theme darkTheme() { return plainTheme(true); }

// Refers into the shared state. Whoever needs a held theme beyond releaseTheme() must copy it, as
// releasing destroys it.
const Theme& theme() { return state().held ? *state().held : state().desktop; }

void holdTheme(const Theme& theme) {
  state().held = theme;
  refreshControls();
  tellThemeWatches();
}

void releaseTheme() {
  state().held.reset();
  refreshControls();
  tellThemeWatches();
}

ThemeWatch::ThemeWatch(std::function<void()> changed) : changed_(std::move(changed)) {
  state().watches.push_back(this);
}

ThemeWatch::~ThemeWatch() { std::erase(state().watches, this); }

void tellThemeWatches() {
  // A callback may create or destroy watches, so the loop runs over a copy and looks each one up
  // again before calling it. Those added meanwhile wait for the next change.
  const std::vector<ThemeWatch*> told = state().watches;
  for (ThemeWatch* watch : told)
    if (std::ranges::find(state().watches, watch) != state().watches.end()) watch->changed_();
}

bool setDesktopTheme(const Theme& theme) {
  // Compares flags, colors, measures and font alike. Under a held theme the new one is still
  // stored, and shows after releaseTheme().
  if (theme == state().desktop) return false;
  state().desktop = theme;
  return true;
}

Theme themeOfDesktop(const QPalette& palette, const QFont& interfaceFont) {
  const QColor window = palette.color(QPalette::Active, QPalette::Window);
  const QColor text = palette.color(QPalette::Active, QPalette::WindowText);
  const DesktopLook& look = desktopLook();
  // Either sign is enough for dark; a look that isn't dark doesn't overrule a dark window.
  Theme theme = plainTheme(look.dark || luminance(window) < luminance(QColor(128, 128, 128)));
  theme.reducedMotion = look.reducedMotion;
  // The desktop's own strong palette comes first, so that its colors are kept even when the look
  // asks for contrast as well.
  if (contrast(window, text) >= StrongContrast)
    takeColors(theme, palette);
  else if (look.highContrast)
    takeColors(theme, strongPalette(theme.dark));

  const QFontInfo font(interfaceFont);
  // Without a desktop the toolkit only has a word for any font; then the one that the interface is drawn for.
  const QString family = interfaceFont.family();
  if (!family.isEmpty() && !family.startsWith("Sans") && QGuiApplication::platformName() != "offscreen") {
    theme.fontFamily = family.toStdString();
    // From the font info, because a QFont set in points reports -1 as its pixel size.
    theme.fontSize = std::max(9, font.pixelSize());
    // Never below 1: a font of 10 makes the text smaller but leaves bars and rows as they are.
    theme.measures = theme.measures.scaled(std::max(1., theme.fontSize / BaseFontSize));
  }
  return theme;
}

QPalette paletteOf(const Theme& theme) {
  const auto color = [&](Role role) { return toQt(theme[role]); };
  QPalette palette(color(Role::Text), color(Role::Surface), color(Role::Hover), color(Role::Edge),
                   color(Role::EdgeSoft), color(Role::Text), color(Role::OnAccent), color(Role::Field),
                   color(Role::Surface));
  palette.setColor(QPalette::AlternateBase, color(Role::Surface));
  palette.setColor(QPalette::Button, color(Role::Surface));
  palette.setColor(QPalette::Highlight, color(Role::SelectedText));
  palette.setColor(QPalette::HighlightedText, color(Role::OnSelectedText));
  palette.setColor(QPalette::Link, color(Role::Accent));
  palette.setColor(QPalette::LinkVisited, color(Role::Accent));
  palette.setColor(QPalette::PlaceholderText, color(Role::TextSoft));
  palette.setColor(QPalette::ToolTipBase, color(Role::Tip));
  palette.setColor(QPalette::ToolTipText, color(Role::OnTip));
  // Setting a color without a group writes it for all groups, so the disabled ones have to follow.
  for (QPalette::ColorRole role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText})
    palette.setColor(QPalette::Disabled, role, color(Role::TextOff));
  palette.setColor(QPalette::Disabled, QPalette::Base, color(Role::Surface));
  palette.setColor(QPalette::Disabled, QPalette::HighlightedText, color(Role::TextOff));
  return palette;
}

}  // namespace fv
