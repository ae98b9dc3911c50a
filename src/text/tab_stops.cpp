#include "text/tab_stops.h"

#include <algorithm>

#include "text/attribute_changes.h"
#include "text/range_attributes.h"
#include "text/story_cursor.h"
#include "text/story_writing.h"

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
  switch (kind) {
    case TabKind::None:
      return 0;
    case TabKind::Left:
      return stop;
    case TabKind::Right:
      return std::max(from, stop - width);
    case TabKind::Center:
      return std::max(from, stop - width / 2);
    case TabKind::Decimal:
      return std::max(from, stop - beforeSeparator);
  }
  return stop;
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
