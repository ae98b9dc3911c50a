/*
 * Paints the guide and answers the mouse in it: a track of tabs above, the text of the present
 * page in the middle and rows of controls below. Each painting lays everything out anew from the
 * tab, the page and the first line on show, and leaves behind the spots that can be pressed. A
 * press or a turn of the wheel is judged by those spots and that layout, changes the tab, page or
 * line and invalidates the canvas, so that the next painting shows the result. A note is a
 * floating window of its own, during which the canvas of the pane holds the mouse.
 */
#include "bars/guide/guide_pane.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <utility>

#include "bars/guide/guide_markup.h"
#include "frame/window/status_line.h"
#include "platform/desktop/look/bar_painter.h"
#include "platform/desktop/look/icons.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/pointer.h"
#include "platform/desktop/windows/window.h"
#include "platform/files/code_page.h"
#include "platform/graphics/fonts/font_catalog.h"
#include "shared/command_ids.h"
#include "shared/program_hub.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"
#include "shared/tip_file.h"

namespace fv {

GuideTexts& guideTexts() { return session().part<GuideTexts>(); }

namespace {

// ---- Words in the interface font

struct WordType {
  // Only referred to, so a WordType is made afresh for each word that is measured or painted, and
  // not kept.
  const FontFace& face;
  double size;
};

// Bold is weight 700 and large adds 5 to the size of the base font, so that a base of 12 gives 17.
WordType typeOf(const GuideLook& look) {
  static constexpr double Larger = 5;
  const Font font = theme().font(TypeUse::Base);
  return {fontCatalog().match(font.family, look.bold ? 700 : 400, look.italic), font.size + (look.large ? Larger : 0)};
}

// An advance is multiplied by the size: 0.5 at size 12 gives 6. The single advances are added
// behind what the vector holds already, so it should come in empty.
double lengthOf(const WordType& type, std::u32string_view letters, std::vector<double>* advances = nullptr) {
  double length = 0;
  for (const char32_t letter : letters) {
    const double advance = type.face.advance(letter) * type.size;
    if (advances) advances->push_back(advance);
    length += advance;
  }
  return length;
}

// Both sides are rounded up, so that the whole pixels hold the word: size 12 gives a height of 17,
// from 16.8. The height hangs on the type and not on the letters, which is why the callers below
// can measure "A" to learn the height of a row.
Size sizeOfWord(std::string_view word, const GuideLook& look) {
  static constexpr double LineHeight = 1.4;
  const WordType type = typeOf(look);
  return {int(std::ceil(lengthOf(type, charactersOfUtf8(word)))), int(std::ceil(type.size * LineHeight))};
}

// Centers the span from ascent to descent in the place. In a place from 0 to 17, with size 12, an
// ascent of 800 and a descent of 200 in an em of 1000, the baseline is (17 + 7.2) / 2, rounded to
// 12.
void paintWord(Surface& surface, const Rect& place, std::string_view word, const GuideLook& look, Color color) {
  const WordType type = typeOf(look);
  const std::u32string letters = charactersOfUtf8(word);
  std::vector<double> advances;
  lengthOf(type, letters, &advances);
  const FontMetrics& m = type.face.metrics();
  const double baseline = std::round((place.top + place.bottom + type.size * (m.ascent - m.descent) / m.emHeight) / 2);
  // The advances are those that sizeOfWord added up, so the painted word keeps to the width that
  // the layout gave it.
  surface.text({double(place.left), baseline}, letters, advances,
               {.family = type.face.family(), .size = type.size, .weight = type.face.weight(), .italic = look.italic},
               color);
}

Color colorOf(GuideLink link) {
  switch (link) {
    case GuideLink::Page:
      return theme()[Role::Good];
    case GuideLink::Warning:
      return theme()[Role::Error];
    case GuideLink::Note:
      return theme()[Role::Accent];
    default:
      return theme()[Role::Text];
  }
}

// The line below a link of several words goes on from one to the next.
void paintLink(Surface& surface, const Rect& place, std::string_view word, const GuideLook& look, GuideLink link,
               bool goesOn = false) {
  const Color color = colorOf(link);
  paintWord(surface, place, word, look, color);
  // Words carry the blank in front of them. The line leaves it out before the first word of a
  // link, but runs below it where the link goes on.
  const int blank = !goesOn && word.starts_with(' ') ? sizeOfWord(" ", look).width : 0;
  surface.fillRect(Rect{place.left + blank, place.bottom - 3, place.right, place.bottom - 2}, Brush::solid(color));
}

void paintPieces(Surface& surface, const GuideLayout& layout) {
  for (std::size_t i = 0; i < layout.pieces.size(); ++i) {
    const GuidePiece& piece = layout.pieces[i];
    const GuidePiece* before = i > 0 ? &layout.pieces[i - 1] : nullptr;
    if (piece.word.empty()) {
      paintIconButton(surface, piece.place, iconOfItem(piece.button), {});
    } else if (piece.link == GuideLink::None) {
      paintWord(surface, piece.place, piece.word, piece.look, theme()[Role::Text]);
    } else {
      // The places must touch as well: after a line break the next word stands elsewhere, and its
      // line starts anew.
      const bool goesOn = before && before->link == piece.link && before->target == piece.target &&
                          before->place.right == piece.place.left;
      paintLink(surface, piece.place, piece.word, piece.look, piece.link, goesOn);
    }
  }
}

// The layout measures with the same function that painting relies on. A change of type in one must
// reach the other, or words overlap.
GuideMeasures measures() { return {sizeOfWord, {theme().measures.icon, theme().measures.icon}}; }

// ---- The pane

enum class Tab : int { Hint, Pages, Tips, Demos };
// In the order of Tab, since addTabs() turns the index of a name into the tab.
constexpr std::array TabNames{StringId::GuideHint, StringId::GuidePages, StringId::GuideTips, StringId::GuideDemos};
constexpr int Contents = 0;

enum class Go { Back, Up, Down, Previous, Next, Contents, Help };

// Below the text, at the left or the right end of their row.
struct WayControl {
  Go way;
  StringId name;
  int row;
  bool atRight;
};
// The order counts within a row: those at the right are set from the edge inward, so Down stands
// outermost and Up to the left of it. A row must be less than WayRows, as it is an index in
// layWays().
constexpr WayControl Ways[] = {
    {Go::Back, StringId::Back, 0, false}, {Go::Down, StringId::PgDown, 0, true},
    {Go::Up, StringId::PgUp, 0, true},    {Go::Previous, StringId::Prev, 1, false},
    {Go::Next, StringId::Next, 1, true},  {Go::Contents, StringId::HelpContents, 2, false},
    {Go::Help, StringId::Help, 2, true},
};
// Also the room that textArea() keeps free at the bottom.
constexpr int WayRows = 3;

// What is on show follows from tab_, page_ and firstLine_; lay() derives layout_, spots_ and ways_
// from them. Whoever changes one of the three must invalidate the canvas, as scrollTo() does.
class GuidePane {
 public:
  void paint();
  void mouse(const MouseEvent& event);
  bool wheel(const WheelEvent& event);
  void hideNote();

  Canvas canvas;

 private:
  struct Spot {
    Rect place;
    std::string name;
    std::function<void()> press;
    // Set for tabs alone, and true for the one on show. Links and ways leave it empty, by which
    // mouse() knows where to show the link pointer.
    std::optional<bool> on;
    bool goesOn = false;  // a further word of the link before it
  };

  std::string text();
  Rect textArea() const;
  bool offers(Go way) const;
  void lay();
  void layWays();
  void addTabs();
  void go(Go way);
  void goTo(Tab tab, int page);
  void scrollTo(int line);
  void follow(const GuidePiece& link);
  void showNote(int page, const Rect& at);
  const Spot* spotAt(Point point) const;

  Tab tab_ = Tab::Pages;
  int page_ = Contents;
  int firstLine_ = 0;
  // The key is the page arrived at, the value the page it was last reached from. Going back
  // removes the entry.
  std::map<int, int> cameFrom_;  // from which page to which
  GuideLayout layout_;
  // Replaced at each painting, so a pointer into it must not be kept beyond that.
  std::vector<Spot> spots_;
  std::vector<std::pair<Rect, std::string>> ways_;
  Canvas note_;
};

std::vector<std::string> tabNames() {
  std::vector<std::string> names;
  for (const StringId name : TabNames) names.emplace_back(LoadStringRes(name));
  return names;
}

Rect tabTrack(const Canvas& canvas) {
  const int gap = theme().measures.unit;
  return {gap, gap, canvas.size().width - gap, gap + theme().measures.caption};
}

// Does more than read: page_ takes the number that ReadTipLine gives back, raised to 0 if it is
// negative. So go() may ask for a page in front of the first, and the number is settled here.
std::string GuidePane::text() {
  std::string text;
  switch (tab_) {
    case Tab::Hint:
      return statusPrompt();
    case Tab::Pages:
    case Tab::Tips:
      page_ = std::max(0, ReadTipLine(page_, text, tab_ == Tab::Pages ? TipSource::Cues : TipSource::Tips));
      return text;
    case Tab::Demos: {
      const std::vector<std::string> tours = guideTexts().tours();
      if (!tours.empty()) text = LoadStringRes(StringId::ClickNameDemoWish);
      for (std::size_t i = 0; i < tours.size(); ++i) {
        // Each tour becomes a link on a line of its own, with its index as the target. Tour 0
        // named "A/B" gives "/n1/j0A//B/j", where the doubled slash is shown as one and the last
        // code ends the link.
        text += "/n1/j" + std::to_string(i);
        for (const char letter : tours[i]) text += letter == '/' ? "//" : std::string(1, letter);
        text += "/j";
      }
    }
  }
  return text;
}

// Leaves room below for the ways, with one side's width above them and one beneath. With a unit of
// 4 and rows of 17 the text ends 3 * 17 + 2 * 8 = 67 pixels above the bottom.
Rect GuidePane::textArea() const {
  const Measures& m = theme().measures;
  const int side = 2 * m.unit, row = sizeOfWord("A", {}).height;
  return {side, tabTrack(canvas).bottom + side, canvas.size().width - side,
          canvas.size().height - WayRows * row - 2 * side};
}

// Down is answered from layout_, so the text must be laid out before this is asked. Back needs an
// entry for the present page.
bool GuidePane::offers(Go way) const {
  switch (way) {
    case Go::Back:
      return tab_ == Tab::Pages && cameFrom_.contains(page_);
    case Go::Up:
      return firstLine_ > 0;
    case Go::Down:
      return layout_.moreBelow;
    case Go::Previous:
    case Go::Next:
      return tab_ == Tab::Pages || tab_ == Tab::Tips;
    default:
      return true;
  }
}

void GuidePane::addTabs() {
  const std::vector<std::string> names = tabNames();
  for (int i = 0; i < int(names.size()); ++i) {
    // A press leads to page 0 of the tab, also when the tab is on show already.
    spots_.push_back({trackTabRect(tabTrack(canvas), names, i), names[std::size_t(i)],
                      [this, i] { goTo(Tab(i), Contents); }, i == int(tab_)});
  }
}

void GuidePane::layWays() {
  const Rect area = textArea();
  const int gap = 3 * theme().measures.unit;
  ways_.clear();
  std::array<int, WayRows> right;
  // The right end still free in each row. With an area up to 200 and a gap of 12, Down of width 30
  // takes 170 to 200, and Up of width 20 then takes 138 to 158. If Down is not offered, Up moves
  // to the edge.
  right.fill(area.right);
  for (const WayControl& each : Ways) {
    if (!offers(each.way)) continue;
    const std::string name(LoadStringRes(each.name));
    const Size size = sizeOfWord(name, {});
    int& end = right[std::size_t(each.row)];
    const int left = each.atRight ? end - size.width : area.left;
    const int top = area.bottom + 2 * theme().measures.unit + each.row * size.height;
    if (each.atRight) end = left - gap;
    const Rect place{left, top, left + size.width, top + size.height};
    ways_.emplace_back(place, name);
    spots_.push_back({place, name, [this, way = each.way] { go(way); }, {}});
  }
}

// The text comes first, because text() may correct page_ and the new layout_ tells whether more
// lies below; both decide which ways are offered.
void GuidePane::lay() {
  // Hints and tips are plain, so a slash in them is shown as it is and begins no code.
  const GuideText kind = tab_ == Tab::Pages || tab_ == Tab::Demos ? GuideText::WithCodes : GuideText::Plain;
  layout_ = layOutGuide(text(), kind, textArea(), firstLine_, measures());
  spots_.clear();
  addTabs();
  const GuidePiece* before = nullptr;
  for (const GuidePiece& piece : layout_.pieces) {
    // Unlike in paintPieces(), the places need not touch, so a link broken over two lines still
    // counts as one.
    const bool goesOn = before && before->link == piece.link && before->target == piece.target;
    // The press holds a copy of the piece and does not depend on layout_, which the next painting
    // replaces.
    if (piece.link != GuideLink::None)
      spots_.push_back({piece.place, piece.word, [this, piece] { follow(piece); }, {}, goesOn});
    before = &piece;
  }
  layWays();
}

void GuidePane::paint() {
  lay();
  Surface& surface = canvas.surface();
  surface.fillRect(canvas.area(), Brush::solid(theme()[Role::Panel]));
  paintTabTrack(surface, tabTrack(canvas), tabNames(), int(tab_));
  paintPieces(surface, layout_);
  for (const auto& [place, name] : ways_) paintLink(surface, place, name, {}, GuideLink::Page);

  // Tells the canvas what stands where: first the whole text as one part, then a part for each
  // tab, link and way.
  std::vector<CanvasPart> parts;
  std::string words;
  int line = 0;
  for (const GuidePiece& piece : layout_.pieces) {
    // A piece that reaches lower than the one before it is taken to begin a line, and a line feed
    // parts the words there.
    const bool begins = piece.place.bottom > std::exchange(line, piece.place.bottom);
    if (begins && !words.empty()) words += '\n';
    words += piece.word;
  }
  parts.push_back({.area = textArea(), .name = words});
  for (const Spot& spot : spots_) {
    // The last part is the link that this word belongs to, since the spots of a link follow each
    // other directly.
    if (spot.goesOn) {
      const bool sameLine = spot.place.top == parts.back().area.top;
      if (sameLine) parts.back().area.right = spot.place.right;
      // At the start of a line the layout has dropped the blank, so it is put back: "page" and
      // "two" on the next line are named "page two", while the area stays around "page".
      parts.back().name += spot.name.starts_with(' ') ? spot.name : " " + spot.name;
    } else {
      parts.push_back({.area = spot.place, .name = spot.name, .checked = spot.on, .press = spot.press});
    }
  }
  canvas.setParts(std::move(parts));
}

// ---- Moving through the texts

void GuidePane::scrollTo(int line) {
  // Only the lower end is held here. The upper end is kept by the callers, which go down only
  // while moreBelow is set.
  firstLine_ = std::max(0, line);
  canvas.invalidate();
}

void GuidePane::goTo(Tab tab, int page) {
  tab_ = tab;
  page_ = page;
  scrollTo(0);
}

void GuidePane::go(Go way) {
  // Taken as lines of normal height, at least 2, so that a step of one less still moves. An area
  // of 170 with rows of 17 shows 10 lines; a step is 9 and leaves one line in view.
  const int linesOnShow = std::max(2, textArea().height() / sizeOfWord("A", {}).height);
  switch (way) {
    case Go::Back: {
      // Back is offered only where the entry exists; without it the index would add one that leads
      // to page 0.
      const int before = cameFrom_[page_];
      cameFrom_.erase(page_);
      return goTo(tab_, before);
    }
    case Go::Up:
      return scrollTo(firstLine_ - linesOnShow + 1);
    case Go::Down:
      return scrollTo(firstLine_ + linesOnShow - 1);
    case Go::Previous:
      return goTo(tab_, page_ - 1);
    case Go::Next:
      return goTo(tab_, page_ + 1);
    case Go::Contents:
      return goTo(Tab::Pages, Contents);
    case Go::Help:
      DispatchMenuCommand(CommandId::HelpContents);
  }
}

void GuidePane::follow(const GuidePiece& link) {
  // On this tab the number of a link is the index of a tour and not a page.
  if (tab_ == Tab::Demos) return guideTexts().startTour(std::size_t(link.target));
  if (link.link == GuideLink::Note) return showNote(link.target, link.place);
  // Noted before goTo() changes page_. A link from page 3 to 7 stores 3 under 7, and a later one
  // from 5 to 7 replaces it.
  cameFrom_[link.target] = page_;
  goTo(tab_, link.target);
}

void GuidePane::showNote(int page, const Rect& at) {
  // Only a limit for laying out; the window gets the height that the lines add up to.
  static constexpr int Tallest = 1000;
  std::string text;
  // A negative result means that there is no such page, and no window is opened.
  if (ReadTipLine(page, text, TipSource::Cues) < 0) return;
  const int gap = 2 * theme().measures.unit, width = canvas.size().width;
  const GuideLayout layout = layOutGuide(text, GuideText::WithCodes, {gap, gap, width - gap, Tallest}, 0, measures());
  const Point corner = canvas.toScreen({0, at.bottom});
  const Rect screen = GetFullScreenArea();
  const int height = layout.height + 2 * gap;
  // The inner maximum keeps the bounds in order when the note is wider than the screen, as
  // std::clamp requires. On a screen up to 1920 a note of width 300 at 1700 moves to 1620.
  const int left = std::clamp(corner.x, screen.left, std::max(screen.left, screen.right - width));
  const int top = std::clamp(corner.y, screen.top, std::max(screen.top, screen.bottom - height));
  note_ = Canvas::createFloating(canvas.window(), {left, top, left + width, top + height}, {});
  // The handler has its own copies of the canvas and the layout, so painting the note does not
  // hang on note_ or on the layout of the pane.
  note_.setHandlers({.paint = [note = note_, layout](const PaintRequest&) {
    note.surface().rectangle(note.area(), {.color = theme()[Role::Edge]}, Brush::solid(theme()[Role::Panel]));
    paintPieces(note.surface(), layout);
  }});
  note_.show(true);
  canvas.capture();  // the next press ends it, wherever it is
}

// Runs on a press and also when the capture is lost. note_ is emptied before its window is
// destroyed, so a call that arrives meanwhile finds no note.
void GuidePane::hideNote() {
  canvas.releaseCapture();
  std::exchange(note_, {}).destroy();
}

// ---- Events

const GuidePane::Spot* GuidePane::spotAt(Point point) const {
  // The first hit wins, in the order of lay(): tabs, then links, then ways.
  const auto found = std::ranges::find_if(spots_, [point](const Spot& spot) { return spot.place.contains(point); });
  return found == spots_.end() ? nullptr : &*found;
}

void GuidePane::mouse(const MouseEvent& event) {
  const Spot* spot = spotAt(event.position);
  canvas.setPointer(spot && !spot->on ? PointerShape::Link : PointerShape::Arrow);
  const bool pressed = event.action == MouseAction::Press || event.action == MouseAction::DoubleClick;
  // With a note open, a press of any button only closes it; the link under the pointer is not
  // followed.
  if (pressed && note_) return hideNote();
  if (!pressed || event.button != MouseButton::Left || !spot) return;
  const std::function<void()> press = spot->press;  // the next painting makes new spots
  press();
}

bool GuidePane::wheel(const WheelEvent& event) {
  static constexpr int Lines = 3;
  const bool up = event.y > 0;
  if (up ? firstLine_ > 0 : event.y < 0 && layout_.moreBelow) scrollTo(firstLine_ + (up ? -Lines : Lines));
  return true;
}

}  // namespace

Canvas createGuidePane(const Canvas& bar) {
  // The handlers share the pane and so keep it alive; nobody else has to hold it. The canvas
  // starts with an empty place, which the caller has to set.
  const auto pane = std::make_shared<GuidePane>();
  pane->canvas = Canvas::create(bar, {},
                                {.paint = [pane](const PaintRequest&) { pane->paint(); },
                                 .mouse = [pane](const MouseEvent& event) { pane->mouse(event); },
                                 .wheel = [pane](const WheelEvent& event) { return pane->wheel(event); },
                                 .captureLost = [pane] { pane->hideNote(); },
                                 // Else the name of the item lies over the texts
                                 .tip = [](Point, Rect&) { return std::string(); }});
  return pane->canvas;
}

}  // namespace fv
