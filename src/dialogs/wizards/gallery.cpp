#include "dialogs/wizards/gallery.h"

#include <algorithm>
#include <utility>

#include "frame/dialog_kit/wizard_runner.h"
#include "platform/desktop/look/theme.h"

namespace fv {

namespace {

enum Item : int { Details = 401, Preview = 1093, Names = 6001 };
constexpr int FrameTimer = 1;

struct GalleryPage {
  GalleryList list;
  MovingPicture preview;
};
GalleryPage& galleryPage(const Dialog& page) { return dialogState<GalleryPage>(page); }

std::string selectedName(const Dialog& page) {
  const Control names = page.item(Names);
  return names.selected() < 0 ? std::string() : names.entry(names.selected());
}

void showNextFrame(const Dialog& page) {
  const int milliseconds = galleryPage(page).preview.advance();
  page.item(Preview).repaint();
  milliseconds > 0 ? page.startTimer(FrameTimer, milliseconds) : page.stopTimer(FrameTimer);
}

void showSelected(const Dialog& page) {
  const std::string name = selectedName(page);
  GalleryPage& now = galleryPage(page);
  now.preview = {};
  if (now.list.show && !name.empty()) now.list.show(name, now.preview);
  page.item(Preview).setName(name);
  if (now.list.details) page.item(Details).setText(now.list.details(name));
  showNextFrame(page);
}

void fill(const Dialog& page, GalleryList list) {
  const Control names = page.item(Names);
  const std::string before = selectedName(page);
  names.clear();
  for (const std::string& name : list.names()) names.add(name);
  const int known = before.empty() ? -1 : names.find(before);  // the way back leads to it
  if (names.count() > 0) names.select(std::max(known < 0 ? names.find(list.selected) : known, 0));
  galleryPage(page).list = std::move(list);
  showSelected(page);
}

void hearCommand(const Dialog& page, int id, int notification) {
  if (id != Names) return;
  if (notification == Chosen) showSelected(page);
  if (notification == DoubleClicked) goOn(page);
}

}  // namespace

DialogHandlers galleryHandlers(std::function<GalleryList()> list) {
  return {.command = hearCommand,
          .page =
              [list = std::move(list)](const Dialog& page, int notification) {
                if (notification == PageShown) fill(page, list());
                if (notification == PageLeft) page.stopTimer(FrameTimer);
                const std::function<int(const std::string&)>& chosen = galleryPage(page).list.chosen;
                const bool goesOn = notification == PageNext || notification == PageFinish;
                return goesOn && chosen ? chosen(selectedName(page)) : 0;
              },
          .paint =
              [](const Dialog& page, int id, Surface& surface) {
                if (id != Preview) return;
                const Rect place = page.item(Preview).rect(), area{0, 0, place.width(), place.height()};
                surface.fillRect(area, Brush::solid(theme()[Role::Field]));
                galleryPage(page).preview.paint(surface, area);
              },
          .timer = [](const Dialog& page, int) { showNextFrame(page); }};
}

}  // namespace fv
