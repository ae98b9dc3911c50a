#include "paper_designs.h"

#include <cmath>
#include <numbers>
#include <string>
#include <utility>

#include "drawing.h"
#include "platform/files/folders.h"
#include "shared/paths.h"

namespace fv::samples {

namespace {

using std::numbers::pi;

// All lengths are points.
struct Sheet {
  double width, height;
};

// ---- Blue Wave

struct Wave {
  double left, right;  // heights at both edges
  double swing, length, phase;

  double at(double x, double width) const {
    const double part = x / width, turn = 2 * pi * (x / length + phase);
    return left + (right - left) * part + swing * (std::sin(turn) + 0.25 * std::sin(2 * turn + 1));
  }
};

Wave between(const Wave& a, const Wave& b, double part) {
  const auto mix = [part](double from, double to) { return from + (to - from) * part; };
  return {mix(a.left, b.left), mix(a.right, b.right), mix(a.swing, b.swing), mix(a.length, b.length),
          mix(a.phase, b.phase)};
}

Polygon crest(const Wave& wave, const Sheet& sheet) {
  static constexpr int Steps = 24;
  Polygon points;
  for (int i = 0; i <= Steps; ++i) {
    const double x = sheet.width * i / Steps;
    points.push_back({x, sheet.height - wave.at(x, sheet.width)});
  }
  return points;
}

void drawWaves(Surface& surface, const Sheet& sheet, Color deep, Color pale) {
  const Wave high{22, 82, 8.5, sheet.width * 0.92, 0.1}, low{11, 18, 4.5, sheet.width * 0.66, 0.55};
  static constexpr int Layers = 6, Lines = 9;
  const Wave top{35, 106, 11, sheet.width * 1.02, 0};
  for (int i = 0; i < Lines; ++i) {
    stroke(surface, smoothLine(crest(between(top, high, double(i) / Lines), sheet)), mixed(pale, deep, 0.12 + 0.02 * i),
           0.5);
  }
  for (int i = 0; i < Layers; ++i) {
    const double part = double(i) / (Layers - 1);
    Path layer = smoothLine(crest(between(high, low, part), sheet));
    layer.lineTo({sheet.width, sheet.height});
    layer.lineTo({0, sheet.height});
    layer.close();
    fill(surface, layer, mixed(pale, deep, std::pow(part, 1.3)));
  }
}

void drawBlueWave(Surface& surface, const Sheet& sheet, bool back) {
  const Color deep = rgb(0x14508F), pale = rgb(0xDDECF8);
  if (back) {
    const Placed mirrored(surface, {sheet.width, 0}, -1);
    return drawWaves(surface, sheet, rgb(0xB4D3EC), rgb(0xEEF6FC));
  }
  drawWaves(surface, sheet, deep, pale);
}

// ---- Green Corner

struct Leaf {
  PointF foot;
  double angle, length;  // radians
};

void drawLeaf(Surface& surface, const Leaf& leaf, Color color, Color light) {
  const double along = std::cos(leaf.angle), across = std::sin(leaf.angle);
  const auto at = [&](double forward, double aside) {
    const double x = forward * leaf.length, y = aside * leaf.length;
    return PointF{leaf.foot.x + x * along - y * across, leaf.foot.y + x * across + y * along};
  };
  for (const double side : {-1., 1.}) {
    Path half;
    half.moveTo(at(0, 0));
    half.cubicTo(at(0.22, 0.27 * side), at(0.66, 0.25 * side), at(1, 0.02));
    half.quadTo(at(0.5, -0.03), at(0, 0));
    half.close();
    fill(surface, half, side < 0 ? color : mixed(color, light, 0.22));
  }
  Path rib;
  rib.moveTo(at(0, 0));
  rib.quadTo(at(0.5, -0.03), at(0.9, 0.01));
  stroke(surface, rib, mixed(color, light, 0.55), leaf.length / 90);
}

struct Twig {
  PointF from, bend, to;
  int pairs;
  double leaf;  // length of the largest
};

void drawTwig(Surface& surface, const Twig& twig, Color dark, Color light) {
  Path stem;
  stem.moveTo(twig.from);
  stem.quadTo(twig.bend, twig.to);
  stroke(surface, stem, dark, twig.leaf / 40);
  for (int i = 0; i <= twig.pairs; ++i) {
    const double t = 0.08 + 0.92 * i / twig.pairs, u = 1 - t;
    const PointF foot{u * u * twig.from.x + 2 * u * t * twig.bend.x + t * t * twig.to.x,
                      u * u * twig.from.y + 2 * u * t * twig.bend.y + t * t * twig.to.y};
    const double ahead = std::atan2(u * (twig.bend.y - twig.from.y) + t * (twig.to.y - twig.bend.y),
                                    u * (twig.bend.x - twig.from.x) + t * (twig.to.x - twig.bend.x));
    const double length = twig.leaf * (1 - 0.45 * t);
    const Color color = mixed(dark, light, 0.15 + 0.55 * t);
    if (i == twig.pairs) {
      drawLeaf(surface, {foot, ahead, length}, color, light);
    } else {
      drawLeaf(surface, {foot, ahead - 0.85, length}, color, light);
      drawLeaf(surface, {foot, ahead + 0.85, length * 0.94}, mixed(color, light, 0.15), light);
    }
  }
}

void drawGreenCorner(Surface& surface, const Sheet& sheet, bool back) {
  const Color dark = rgb(0x1C5B42), middle = rgb(0x3F8A5C), light = rgb(0xBFE0B4);
  const Color pale = rgb(0xDDEED8), faint = rgb(0xEFF7EC);
  const auto from = [&](double right, double top, Twig twig, Color color, Color tips) {
    for (PointF* point : {&twig.from, &twig.bend, &twig.to}) *point = {right + point->x, top + point->y};
    drawTwig(surface, twig, color, tips);
  };
  const double right = sheet.width, bottom = sheet.height;
  if (back) {
    from(0, bottom, {{-4, 4}, {50, -22}, {80, -94}, 5, 42}, pale, faint);
    from(0, bottom, {{-4, 4}, {44, -6}, {122, -25}, 5, 36}, pale, faint);
    return;
  }
  from(right, 0, {{6, -6}, {-29, 50}, {-24, 137}, 6, 53}, pale, faint);
  from(right, 0, {{6, -6}, {-69, 29}, {-176, 29}, 7, 52}, dark, light);
  from(right, 0, {{6, -6}, {-43, 36}, {-91, 88}, 5, 45}, middle, light);
  from(0, bottom, {{-4, 4}, {32, -6}, {75, -19}, 4, 25}, middle, light);
}

// ---- Certificate

// A line that swings between two others, as on banknotes.
Path swingingLine(PointF from, PointF to, int swings, double width, double phase) {
  static constexpr int StepsOfSwing = 16;
  const double length = std::hypot(to.x - from.x, to.y - from.y);
  const PointF along{(to.x - from.x) / length, (to.y - from.y) / length};
  Path path;
  for (int i = 0; i <= swings * StepsOfSwing; ++i) {
    const double turn = 2 * pi * i / StepsOfSwing, x = length * i / (swings * StepsOfSwing);
    const double y = width / 2 * std::sin(turn + phase) * (0.78 + 0.22 * std::cos(turn / 2));
    const PointF at{from.x + along.x * x - along.y * y, from.y + along.y * x + along.x * y};
    i == 0 ? path.moveTo(at) : path.lineTo(at);
  }
  return path;
}

void drawRosette(Surface& surface, PointF center, double radius, int petals, Color color, double width) {
  static constexpr int Rings = 5;
  const int steps = petals * 12;
  for (int ring = 0; ring < Rings; ++ring) {
    Path path;
    for (int i = 0; i < steps; ++i) {
      const double turn = 2 * pi * i / steps;
      const double wave = std::cos(petals * turn + pi * (ring % 2));
      const double r = radius * (0.94 - 0.17 * ring + 0.06 * wave * (1 + 0.5 * ring));
      const PointF at{center.x + r * std::cos(turn), center.y + r * std::sin(turn)};
      i == 0 ? path.moveTo(at) : path.lineTo(at);
    }
    path.close();
    stroke(surface, path, color, width);
  }
}

void drawCertificate(Surface& surface, const Sheet& sheet) {
  const Color ink = rgb(0x1F4E6B), gold = rgb(0xB58A3A), cream = rgb(0xFFFDF7);
  static constexpr double Edge = 20, Band = 32, Swing = 26;
  const RectF outer(Edge, Edge, sheet.width - Edge, sheet.height - Edge);
  const RectF inner(outer.left + Band, outer.top + Band, outer.right - Band, outer.bottom - Band);
  fill(surface, box(outer), cream);
  drawRosette(surface, {sheet.width / 2, sheet.height / 2}, 150, 24, rgb(0xF1E9D6), 0.6);

  const double middle = Edge + Band / 2, right = sheet.width - middle, bottom = sheet.height - middle;
  const auto edge = [&](PointF from, PointF to) {
    const int swings = int(std::lround(std::hypot(to.x - from.x, to.y - from.y) / Swing));
    for (int line = 0; line < 6; ++line) {
      stroke(surface, swingingLine(from, to, swings, Band - 8, line * pi / 3), line % 3 == 2 ? gold : ink, 0.45);
    }
  };
  edge({middle + Band / 2, middle}, {right - Band / 2, middle});
  edge({middle + Band / 2, bottom}, {right - Band / 2, bottom});
  edge({middle, middle + Band / 2}, {middle, bottom - Band / 2});
  edge({right, middle + Band / 2}, {right, bottom - Band / 2});
  for (const auto& [frame, width] : {std::pair(outer, 1.4), std::pair(inner, 0.8)}) {
    stroke(surface, box(frame), ink, width);
  }
  for (const PointF corner : {PointF{middle, middle}, {right, middle}, {middle, bottom}, {right, bottom}}) {
    fill(surface, disc(corner, 25, 25), cream);
    stroke(surface, disc(corner, 25, 25), ink, 0.8);
    drawRosette(surface, corner, 23, 12, gold, 0.45);
  }
}

}  // namespace

bool makePaperDesigns(const std::string&, const std::string& folder) {
  using Design = void (*)(Surface & surface, const Sheet& sheet, bool back);
  constexpr std::pair<const char*, Design> Designs[] = {{"blue-wave", drawBlueWave}, {"green-corner", drawGreenCorner}};
  const auto write = [&](const std::string& name, const Sheet& sheet, const auto& draw) {
    return writeDrawing(
        joinPath(folder, name + ".wmf"), MetafileKind::Placeable, sheet.width, sheet.height, [&](Surface& surface) {
          fill(surface, box({0, 0, sheet.width, sheet.height}), White);  // some readers crop to what is drawn
          draw(surface);
        });
  };
  bool good = true;
  for (const auto& [size, tall] : {std::pair("letter", Sheet{612, 792}), std::pair("a4", Sheet{595.3, 841.9})}) {
    makeFolder(joinPath(folder, size));
    const Sheet wide{tall.height, tall.width};
    const std::string place = std::string(size) + "/";
    for (const auto& [name, draw] : Designs) {
      for (const auto& [sheet, way] : {std::pair(tall, ""), std::pair(wide, "-wide")}) {
        for (const bool back : {false, true}) {
          good = good && write(place + name + way + (back ? "-back" : ""), sheet,
                               [&, draw = draw, sheet = sheet](Surface& surface) { draw(surface, sheet, back); });
        }
      }
    }
    good = good && write(place + "certificate", wide, [&](Surface& surface) { drawCertificate(surface, wide); });
  }
  return good;
}

}  // namespace fv::samples
