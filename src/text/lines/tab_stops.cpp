#include "text/lines/tab_stops.h"

#include <algorithm>

#include "text/stories/attribute_changes.h"
#include "text/stories/range_attributes.h"
#include "text/stories/story_cursor.h"
#include "text/stories/story_writing.h"

namespace fv {

TabTarget FindTabStop(const TabTable& tabs, std::int32_t indent, std::int32_t position) {
  constexpr std::int32_t LeastGap = 5;  // a stop that is nearer would join two words
  const std::int32_t from = position + LeastGap + indent;
  for (int i = 0; i < tabs.count; ++i) {
    const TabStop& stop = tabs.stops[i];
    if (stop.position > from) return {stop.position - indent, stop.kind, stop.leader};
  }
  const std::int32_t interval = std::max<std::int32_t>(tabs.interval, 1);
  return {(from / interval + 1) * interval - indent, TabKind::Left, 0};
}

std::int32_t TabbedText::start(std::int32_t width, std::int32_t beforeSeparator) const {
  if (begins) return 0;
  const std::int32_t before = stop.kind == TabKind::Right     ? width
                              : stop.kind == TabKind::Center  ? width / 2
                              : stop.kind == TabKind::Decimal ? beforeSeparator
                                                              : 0;
  return std::max(from, stop.position - before);
}

TabbedText StartTab(const TabTable& tabs, std::int32_t indent, std::int32_t measure, std::int32_t position) {
  TabbedText text{FindTabStop(tabs, indent, position), position, false};
  if (text.stop.kind == TabKind::Right) text.stop.position = std::min(text.stop.position, measure - 1);
  return text;
}

void StoreTabStops(TextState& state, const TabTable& tabs) {
  if (*state.textStart.tabs == tabs) return;
  removeLeadingCode(state, StoryCode::TabStop);
  removeLeadingCode(state, StoryCode::TabInterval);
  state.cursor.position = state.textStart.position;
  ClassifyStoryWord(state);
  PutStoryWords(state, tabCodes(tabs));
}

}  // namespace fv
