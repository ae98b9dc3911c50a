// The window through which the pages are seen: what it shows, in which order, and who hears of the mouse and the keys.
#pragma once

#include <string>

#include "drawing/object_drawers.h"
#include "model/objects/object_lists.h"
#include "platform/desktop/windows/canvas.h"
#include "shared/hook.h"

namespace fv {

enum class DropEffect : std::uint8_t;
struct DropEvent;
struct ObjectList;

// What others add to the page and its window. An empty slot adds nothing.
struct PageViewParts {
  Hook<void(const DrawContext& context, const ObjectList* list)> background;  // of a Web page, upon its paper
  Hook<void(const DrawContext& context)> gridDots;
  Hook<void(const DrawContext& context, PageNumber page)> guides;
  Hook<void(const DrawContext& context)> floatingItems;
  Hook<bool(const MouseEvent& press)> pressOnItem;  // whether one of those took it
  Hook<std::string(Point place, Rect& area)> itemTip;

  Hook<void(const MouseEvent& event)> mouse;
  Hook<bool(const KeyEvent& event)> key;
  Hook<bool(const CharacterEvent& event)> character;
  Hook<void(const FocusEvent& event)> focus;
  Hook<void()> captureLost;
  Hook<DropEffect(const DropEvent& event)> drop;
};
PageViewParts& pageViewParts();

// With its rulers. None when it cannot be made.
Canvas createPageView(const Canvas& parent);

void PaintPageView(const PaintRequest& request);
// One slice of what is still to be painted. True when something is left.
bool paintPageViewSlice();

}  // namespace fv
