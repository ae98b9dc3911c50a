// Where the story's lines lie on the screen. A line is a range of its block's letters; after an edit lines are broken
// anew until one begins as it began before.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "platform/graphics/surface.h"
#include "storyeditor/story_text.h"

namespace fv::storyeditor {

// Letters of one look as they are drawn.
struct TypeFace {
  Font font;
  bool underline = false;
  bool struckOut = false;
  double ascent = 0;
  double height = 0;
  std::array<double, 256> widths{};
  std::array<char32_t, 256> characters{};
};

struct Line {
  int block = 0;
  int start = 0;
  int length = 0;
  int top = 0;  // from the story's first line, pixels
  int height = 0;
  int ascent = 0;
  int gap = 0;  // below the end of a paragraph
  Place place() const { return {block, start}; }
};

// All before the start stays; what stood behind the old end stands behind the new one.
struct TextChange {
  Place start;
  Place oldEnd;
  Place newEnd;
  Place moved(Place place) const;  // where it is afterwards
};

// From top to bottom; below, all has moved when the height is another.
struct ChangedArea {
  int top = 0;
  int bottom = 0;
  bool moved = false;
};

class LineLayout {
 public:
  static constexpr int TabStep = 100;

  // What stands for a mark, in letters of the page; empty: nothing.
  std::function<std::string(const Look&, char mark)> markText;

  void setLook(StoryView view, double width);  // in effect with the next layOut
  double width() const { return width_; }
  static double averageWidth();

  void layOut(const StoryText& story);
  ChangedArea update(const StoryText& story, const TextChange& change);

  const std::vector<Line>& lines() const { return lines_; }
  int height() const { return lines_.empty() ? 0 : lines_.back().top + lines_.back().height; }
  int lineOf(Place place) const;
  int lineAt(int y) const;  // the nearest one

  // From the line's left edge.
  double xOf(const StoryText& story, Place place) const;
  Place placeAt(const StoryText& story, int line, double x) const;

  const TypeFace& typeOf(const StoryText& story, const Block& block, int at) const;
  double advance(const StoryText& story, const Block& block, int at, double x) const;
  std::string shownMark(const StoryText& story, const Block& block, int at) const;

 private:
  const TypeFace& type(const StoryLook& look, bool small) const;
  Line layLine(const StoryText& story, Place& place) const;

  StoryView view_;
  double width_ = 400;
  std::vector<Line> lines_;
  // The run that was looked at last; edits end it.
  mutable struct {
    const Block* block = nullptr;
    int start = 0, end = 0;
    const TypeFace* type = nullptr;
  } last_;
  mutable std::map<std::pair<HeadNumber, LookNumber>, const TypeFace*> known_;
  mutable std::vector<std::pair<std::pair<StoryLook, bool>, std::unique_ptr<TypeFace>>> types_;
};

}  // namespace fv::storyeditor
