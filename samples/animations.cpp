#include "animations.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <string>
#include <utility>
#include <vector>

#include "drawing.h"
#include "platform/files/folders.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/pixels/image_operations.h"
#include "shared/paths.h"

// Each fills its square, so that no edge is ragged on any ground. Time runs from 0 to 1, where it begins again.

namespace fv::samples {

namespace {

using std::numbers::pi;

constexpr int Side = 96;  // pixels

double wave(double time) { return std::sin(2 * pi * time); }
double part(double time) { return time - std::floor(time); }
// From 0 to 1 while the time goes from one moment to another.
double glide(double time, double from, double to) {
  const double at = std::clamp((time - from) / (to - from), 0., 1.);
  return at * at * (3 - 2 * at);
}

void fillSquare(Surface& surface, Color color) { fill(surface, box({0, 0, Side, Side}), color); }

// ---- Animals

void drawWeed(Surface& surface, double x, double height, double time, Color color) {
  Polygon points;
  for (double up = 0; up <= 1.01; up += 0.25) points.push_back({x + 4 * up * wave(time + up * 0.6), 88 - height * up});
  stroke(surface, smoothLine(points), color, 4);
}

void drawGoldfish(Surface& surface, double time) {
  const Color water = rgb(0xBFE6EE), orange = rgb(0xF28A3C), red = rgb(0xD95B33), stripe = rgb(0xFFE9CF);
  fillSquare(surface, water);
  fill(surface, outline("M0 0L34 0L8 96L0 96ZM50 0L70 0L52 96L28 96Z"), rgb(0xCBECF3));
  drawWeed(surface, 14, 30, time, rgb(0x4FA58A));
  drawWeed(surface, 21, 20, time + 0.3, rgb(0x2F8572));
  drawWeed(surface, 82, 36, time + 0.5, rgb(0x4FA58A));
  fill(surface, outline("M0 86C20 80 34 90 54 86C70 82 84 84 96 88L96 96L0 96Z"), rgb(0xF3D9A4));

  for (int i = 0; i < 3; ++i) {
    const double rise = part(time + i / 3.), radius = 3.4 * std::sqrt(std::sin(pi * rise));
    const PointF at{13 + 2.5 * wave(rise * 1.5), 42 - 36 * rise};
    fill(surface, disc(at, radius, radius), rgb(0xE9F8FB));
  }

  const Placed swimming(surface, {0, 2 * wave(time)});
  const double reach = 12 + 4 * wave(2 * time), lean = 2 * wave(2 * time + 0.25);
  Path tail;
  tail.moveTo({64, 48});
  tail.quadTo({70 + reach / 2, 42}, {70 + reach, 33 + lean});
  tail.quadTo({66 + reach, 48}, {70 + reach, 63 + lean});
  tail.quadTo({70 + reach / 2, 54}, {64, 48});
  fill(surface, tail, red);
  fill(surface, outline("M38 36C42 26 54 25 58 29C56 34 56 38 58 42ZM40 60C43 68 51 69 55 66C53 62 53 60 55 56Z"), red);
  const Path body = outline("M17 48C26 31 50 30 70 48C50 66 26 65 17 48Z");
  fill(surface, body, orange);
  const int level = surface.save();
  surface.clipPath(body, FillRule::Winding);
  for (const double x : {41., 51., 60.}) {
    Path band;
    band.moveTo({x, 28});
    band.quadTo({x + 5, 48}, {x, 68});
    stroke(surface, band, stripe, 4);
  }
  surface.restore(level);
  fill(surface, disc({28, 44}, 4, 4), White);
  fill(surface, disc({27, 44}, 2, 2), rgb(0x2B2140));
}

// ---- Cartoons

void drawBall(Surface& surface, double time) {
  static constexpr double Floor = 80, Radius = 17;
  const double height = 4 * time * (1 - time), ground = std::min(time, 1 - time);
  const double squash = 0.26 * std::exp(-std::pow(ground / 0.07, 2)),
               stretch = 0.1 * glide(ground, 0.05, 0.2) * (1 - height);
  const double wide = Radius * (1 + squash - stretch), high = Radius * (1 - squash + stretch);
  const PointF center{48, Floor - high - 42 * height};
  fillSquare(surface, rgb(0xFFE3B8));
  fill(surface, disc({48, 44}, 40, 40), rgb(0xFFECCB));
  fill(surface, box({0, 74, Side, Side}), rgb(0xF2B441));
  fill(surface, disc({48, Floor + 0.5}, 20 - 9 * height, 3.6 - 1.6 * height), rgb(0xD08F25));

  fill(surface, disc(center, wide, high), rgb(0xE0454F));
  const Placed face(surface, center, wide / Radius, high / Radius);
  fill(surface, outline("M-12 -6C-10 -11 -6 -14 -1 -14C-5 -12 -9 -9 -10 -5Z"), rgb(0xF58F92));
  const double look = 1.6 - 3.2 * height;
  for (const double x : {-5.5, 5.5}) {
    fill(surface, disc({x, -2}, 4, 5), White);
    fill(surface, disc({x, -2 + look}, 2, 2.6), rgb(0x2B2140));
  }
  stroke(surface, outline("M-6 7Q0 12 6 7"), rgb(0x7A1626), 1.8);
}

// ---- Dingbats

void drawSparkle(Surface& surface, PointF at, double size, Color color) {
  Path path;
  path.moveTo({at.x, at.y - size});
  for (int i = 1; i <= 4; ++i) {
    const double turn = pi / 2 * (i - 1);
    path.quadTo(at, {at.x + size * std::cos(turn), at.y + size * std::sin(turn)});
  }
  fill(surface, path, color);
}

void drawStar(Surface& surface, double time) {
  static constexpr double Outer = 35, Inner = 15;
  fillSquare(surface, rgb(0x22385C));
  for (const auto& [at, begin] : {std::pair(PointF{13, 17}, 0.), {PointF{83, 22}, 0.35}, {PointF{79, 82}, 0.7}}) {
    drawSparkle(surface, at, 3 + 4 * std::abs(std::sin(pi * (time + begin))), rgb(0x9FC3E8));
  }
  const PointF center{48, 50};
  const auto corner = [&](int i) {
    const double turn = pi / 5 * i + 2 * pi / 5 * time - pi / 2, radius = i % 2 ? Inner : Outer;
    return PointF{center.x + radius * std::cos(turn), center.y + radius * std::sin(turn)};
  };
  Polygon corners;
  for (int i = 0; i < 10; ++i) corners.push_back(corner(i));
  Path whole;  // below, or the ground would shine through between two facets
  whole.addPolygon(corners);
  fill(surface, whole, rgb(0xECB550));
  // The light comes from the left, from above.
  for (int i = 0; i < 10; ++i) {
    const PointF a = corner(i), b = corner(i + 1);
    Path facet;
    facet.addPolygon({center, a, b});
    const double slope = std::atan2(b.y - a.y, b.x - a.x) - pi / 2, light = 0.5 + 0.5 * std::cos(slope + 3 * pi / 4);
    fill(surface, facet, mixed(rgb(0xD98A1E), rgb(0xFFE08A), light));
  }
}

// ---- Home

void drawHome(Surface& surface, double time) {
  const Color sky = rgb(0xC4E4F4);
  fillSquare(surface, sky);
  fill(surface, disc({18, 19}, 8, 8), rgb(0xFFD56B));
  for (int i = 0; i < 4; ++i) {
    const double rise = part(time + i / 4.), radius = 2.5 + 5.5 * rise;
    fill(surface, disc({65 + 12 * rise + 2 * wave(rise), 25 - 22 * rise}, radius, radius),
         mixed(White, sky, rise * rise));
  }
  fill(surface, outline("M0 74C22 62 70 60 96 72L96 96L0 96Z"), rgb(0x7DBB78));
  fill(surface, outline("M0 84C30 76 60 82 96 78L96 96L0 96Z"), rgb(0x5FA466));
  fill(surface, box({60, 26, 70, 46}), rgb(0xA0573F));
  fill(surface, box({58, 24, 72, 29}, 1), rgb(0x84432F));
  fill(surface, box({25, 46, 71, 80}), rgb(0xFFF3DD));
  fill(surface, outline("M48 24L82 52L76 56L48 33L20 56L14 52Z"), rgb(0xD64B47));
  fill(surface, outline("M48 33L71 52L71 54L25 54L25 52Z"), rgb(0xFFF3DD));
  fill(surface, box({42, 58, 54, 80}, 1), rgb(0x2C7A7B));
  fill(surface, disc({51, 70}, 1.2, 1.2), rgb(0xFFD56B));
  for (const double x : {29., 58.}) {
    fill(surface, box({x, 58, x + 9, 68}, 1), rgb(0xFFC94D));
    stroke(surface, box({x, 58, x + 9, 68}, 1), rgb(0x84432F), 1.2);
  }
}

// ---- Logos

void drawOrbits(Surface& surface, double time) {
  fillSquare(surface, rgb(0x35295C));
  constexpr Color Planets[] = {rgb(0xFFC145), rgb(0x4FD1C5), rgb(0xFF7A8A)};
  const auto around = [](int orbit, double turn) {
    const double tilt = pi / 3 * orbit + pi / 6, x = 38 * std::cos(2 * pi * turn), y = 13 * std::sin(2 * pi * turn);
    return PointF{48 + x * std::cos(tilt) - y * std::sin(tilt), 48 + x * std::sin(tilt) + y * std::cos(tilt)};
  };
  for (int orbit = 0; orbit < 3; ++orbit) {
    Polygon points;
    for (int i = 0; i <= 48; ++i) points.push_back(around(orbit, i / 48.));
    stroke(surface, smoothLine(points), rgb(0x8573C4), 2);
  }
  fill(surface, disc({48, 48}, 9.5, 9.5), White);
  fill(surface, disc({48, 48}, 5, 5), rgb(0x35295C));
  for (int orbit = 0; orbit < 3; ++orbit) {
    const PointF at = around(orbit, time + orbit / 3.);
    fill(surface, disc(at, 6.5, 6.5), rgb(0x35295C));
    fill(surface, disc(at, 5, 5), Planets[orbit]);
  }
}

// ---- Objects

void drawSteam(Surface& surface, double x, double time, Color color) {
  static constexpr int Steps = 16;
  Polygon left, right;
  for (int i = 0; i <= Steps; ++i) {
    const double up = double(i) / Steps, width = 2.6 * std::sin(pi * up);
    const double middle = x + (1 + 3 * up) * wave(up * 1.1 - time);
    left.push_back({middle - width, 43 - 33 * up});
    right.insert(right.begin(), {middle + width, 43 - 33 * up});
  }
  left.insert(left.end(), right.begin(), right.end());
  Path path;
  path.addPolygon(left);
  fill(surface, path, color);
}

void drawCoffee(Surface& surface, double time) {
  fillSquare(surface, rgb(0xF3B9A2));
  fill(surface, box({0, 76, Side, Side}), rgb(0x8F4E3C));
  for (int i = 0; i < 3; ++i) drawSteam(surface, 34 + 12 * i, time + i * 0.37, rgb(0xFCE6DC));
  fill(surface, disc({46, 80}, 34, 5), rgb(0xE6D3C2));
  fill(surface, disc({46, 78.5}, 34, 4.5), rgb(0xFFF8EE));
  stroke(surface, outline("M66 54C82 50 82 70 64 69"), rgb(0xFFF8EE), 5);
  fill(surface, outline("M22 48L70 48C70 66 62 79 46 79C30 79 22 66 22 48Z"), rgb(0xFFF8EE));
  fill(surface, outline("M58 48L70 48C70 66 62 79 46 79C56 74 59 62 58 48Z"), rgb(0xEFDFCE));
  fill(surface, outline("M23 57L69 57L67.500 63L24.500 63Z"), rgb(0x2C8C86));
  fill(surface, disc({46, 48}, 24, 5), rgb(0xEFDFCE));
  fill(surface, disc({46, 48.5}, 21, 3.6), rgb(0x6B3526));
}

// ---- Other

void drawLetter(Surface& surface, double time) {
  const double open = glide(time, 0.06, 0.22) - glide(time, 0.8, 0.95);
  const double out = glide(time, 0.2, 0.42) - glide(time, 0.62, 0.82);
  const Color paper = rgb(0xFFF8EC), fold = rgb(0xF0DDC3), inside = rgb(0xCDB390);
  static constexpr double Left = 14, Right = 82, Top = 42, Bottom = 84;
  fillSquare(surface, rgb(0x2A8F8A));
  fill(surface, box({Left + 1, Bottom - 2, Right + 3, Bottom + 3}, 3), rgb(0x20736F));
  fill(surface, box({Left, Top, Right, Bottom}, 2), inside);
  const double tip = Top + 29 - 57 * open;
  const auto flap = [&](Color color) {
    Path path;
    path.addPolygon({{Left + 0.5, Top}, {48, tip}, {Right - 0.5, Top}});
    fill(surface, path, color);
    if (open <= 0.5) stroke(surface, path, fold, 1);
  };
  if (open > 0.5) flap(inside);
  const double top = Top + 5 - 34 * out;
  fill(surface, box({Left + 7, top, Right - 7, Bottom - 4}, 1.5), White);
  {
    const Placed onLetter(surface, {48, top + 10});
    fill(surface, outline("M0 0C-3 -6 -11 -5 -11 1C-11 7 -4 10 0 14C4 10 11 7 11 1C11 -5 3 -6 0 0Z"), rgb(0xE0454F));
  }
  Path pocket;
  pocket.addPolygon({{Left, Top + 1}, {48, Top + 27}, {Right, Top + 1}, {Right, Bottom}, {Left, Bottom}});
  fill(surface, pocket, paper);
  Path lower;
  lower.addPolygon({{Left, Bottom}, {48, Top + 20}, {Right, Bottom}});
  fill(surface, lower, fold);
  if (open <= 0.5) flap(mixed(paper, fold, 0.3));
}

struct Animation {
  const char* name;  // with the category in front
  void (*draw)(Surface& surface, double time);
  int frames, milliseconds;
};
constexpr Animation Animations[] = {
    {"Animals/Goldfish", drawGoldfish, 16, 100}, {"Cartoons/Bouncing Ball", drawBall, 16, 50},
    {"Dingbats/Turning Star", drawStar, 12, 80}, {"Home/House", drawHome, 16, 100},
    {"Logos/Orbits", drawOrbits, 16, 80},        {"Objects/Hot Coffee", drawCoffee, 16, 90},
    {"Other/Letter", drawLetter, 24, 100},
};

std::vector<std::uint8_t> film(const Animation& animation) {
  static constexpr int Colors = 32;
  std::vector<PictureFrame> frames;
  Image all(Side, Side * animation.frames, 32);  // they share their colors, or some would flicker
  for (int i = 0; i < animation.frames; ++i) {
    Image frame(Side, Side, 32);
    animation.draw(*makeImageSurface(frame), double(i) / animation.frames);
    for (int y = 0; y < Side; ++y) std::copy_n(frame.pixels(y), Side, all.pixels(i * Side + y));
    frames.push_back({std::move(frame), animation.milliseconds});
  }
  return writePicture(frames, {.format = PictureFormat::Gif, .bitsPerPixel = 8, .palette = choosePalette(all, Colors)});
}

}  // namespace

bool makeAnimations(const std::string&, const std::string& folder) {
  for (const Animation& animation : Animations) {
    const std::string path = joinPath(folder, std::string(animation.name) + ".gif");
    makeFolder(GetPathDirectory(path));
    if (replaceWholeFile(path, film(animation)) == FileError::None) continue;
    std::fprintf(stderr, "%s cannot be written\n", path.c_str());
    return false;
  }
  return true;
}

}  // namespace fv::samples
