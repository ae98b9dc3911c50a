#include "writing/lists/entry_matching.h"

#include <algorithm>
#include <span>
#include <unordered_map>

namespace fv {

namespace {

using NameOf = std::string (*)(const EntryName&);

class Matching {
 public:
  Matching(const std::vector<EntryName>& entries, const std::vector<EntryName>& others)
      : entries_(entries), others_(others), found_(entries.size(), NoCounterpart), taken_(others.size()) {}

  // What stays in its order comes first, then what has moved, again as much as possible at once.
  void matchNames(NameOf nameOf) {
    while (matchLongestRow(nameOf)) {
    }
  }
  void matchByNeighbours();
  const std::vector<int>& found() const { return found_; }

 private:
  struct Pair {
    int entry, other;
    int before;  // the pair in front of it in the longest row that it ends
  };

  void match(int entry, int other) {
    found_[std::size_t(entry)] = other;
    taken_[std::size_t(other)] = true;
  }
  bool matchLongestRow(NameOf nameOf);

  const std::vector<EntryName>&entries_, &others_;
  std::vector<int> found_;
  std::vector<bool> taken_;
};

// The longest common sequence. Only entries of the same name cost time, so thousands of different ones are no matter.
bool Matching::matchLongestRow(NameOf nameOf) {
  std::unordered_map<std::string, std::vector<int>> places;  // the last one first: a row has only one of them
  for (int other = int(others_.size()) - 1; other >= 0; --other) {
    if (!taken_[std::size_t(other)]) places[nameOf(others_[std::size_t(other)])].push_back(other);
  }
  if (places.empty()) return false;
  std::vector<Pair> pairs;
  std::vector<int> ends;  // for each length the row that leaves most room behind it
  const auto placeOf = [&pairs](int pair) { return pairs[std::size_t(pair)].other; };
  for (int entry = 0; entry < int(entries_.size()); ++entry) {
    if (found_[std::size_t(entry)] != NoCounterpart) continue;
    const auto same = places.find(nameOf(entries_[std::size_t(entry)]));
    if (same == places.end()) continue;
    for (const int other : same->second) {
      const auto end = std::ranges::lower_bound(ends, other, {}, placeOf);
      if (end != ends.end() && placeOf(*end) == other) continue;
      const int pair = int(pairs.size());
      pairs.push_back({entry, other, end == ends.begin() ? -1 : *(end - 1)});
      if (end == ends.end()) {
        ends.push_back(pair);
      } else {
        *end = pair;
      }
    }
  }
  for (int pair = ends.empty() ? -1 : ends.back(); pair >= 0; pair = pairs[std::size_t(pair)].before)
    match(pairs[std::size_t(pair)].entry, pairs[std::size_t(pair)].other);
  return !ends.empty();
}

// As many are left on both sides, of the same levels: their words have changed.
void Matching::matchByNeighbours() {
  const std::vector<int> known = found_;
  for (std::size_t first = 0, end = 0; first < known.size(); first = end + 1) {
    end = std::size_t(std::find_if(known.begin() + std::ptrdiff_t(first), known.end(),
                                   [](int other) { return other != NoCounterpart; }) -
                      known.begin());
    std::vector<int> left;
    const int behind = end == known.size() ? int(others_.size()) : known[end];
    for (int other = first == 0 ? 0 : known[first - 1] + 1; other < behind; ++other) {
      if (!taken_[std::size_t(other)]) left.push_back(other);
    }
    const auto isSubOf = [this](int other) { return others_[std::size_t(other)].isSub; };
    const auto run = std::span(entries_).subspan(first, end - first);
    if (!std::ranges::equal(run, left, {}, &EntryName::isSub, isSubOf)) continue;
    for (const int other : left) match(int(first++), other);
  }
}

}  // namespace

std::vector<int> counterparts(const std::vector<EntryName>& entries, const std::vector<EntryName>& others) {
  Matching matching(entries, others);
  matching.matchNames([](const EntryName& name) { return name.full(); });
  matching.matchNames([](const EntryName& name) { return (name.isSub ? "\n" : "") + name.words; });
  matching.matchNames([](const EntryName& name) { return name.words; });  // its level has changed
  matching.matchByNeighbours();
  return matching.found();
}

}  // namespace fv
