#include "writing/lists/entry_matching.h"

#include <sstream>

namespace fv {
namespace {

// One letter or word an entry; "-" stands in front of a sub entry.
std::vector<EntryName> namesOf(const std::string& list) {
  std::vector<EntryName> names;
  std::string main;
  std::istringstream words(list);
  for (std::string word; words >> word;) {
    const bool isSub = word.front() == '-';
    if (!isSub) main = word;
    names.push_back(isSub ? EntryName{word.substr(1), main, true} : EntryName{word});
  }
  return names;
}

struct Case {
  const char *what, *entries, *headings;
  std::vector<int> places;
};

TEST(EntryMatching, AChangedTitleCostsNoOtherEntryItsNumber) {
  const std::vector<Case> cases{
      {"nothing changed", "A -a B -a", "A -a B -a", {0, 1, 2, 3}},
      {"a title", "A -a -b B -a -b C -a", "A -a -b New -a -b C -a", {0, 1, 2, 3, 4, 5, 6, 7}},
      {"all titles", "A -a -b B -a", "X -a -b Y -a", {0, 1, 2, 3, 4}},
      {"all words", "A -a B", "X -x Y", {0, 1, 2}},
      {"a title, and a new chapter elsewhere", "A -a B -b", "X -a New -n B -b", {0, 1, 4, 5}},
      {"a title beside a new one", "A B C", "A X Y C", {0, -1, 3}},
      {"a deleted section", "A -a -b B -a", "A -a B -a", {0, 1, -1, 2, 3}},
      {"a deleted chapter whose sections are called as others", "A -a B -a C -a", "A -a C -a", {0, 1, -1, -1, 2, 3}},
      {"chapters that changed places", "A -a -b B -a C -a", "A -a -b C -a B -a", {0, 1, 2, 5, 6, 3, 4}},
      {"a section in another chapter", "A -a -b B -c", "A -a B -b -c", {0, 1, 3, 2, 4}},
      {"a section that became a chapter", "A -a -b B", "A -a b B", {0, 1, 2, 3}},
      {"a section in place of a chapter", "A B C", "A -b C", {0, -1, 2}},
      {"a heading that comes before the title", "A -a -b", "-b A -a", {1, 2, 0}},
      {"no headings", "A -a", "", {-1, -1}},
  };
  for (const Case& each : cases)
    EXPECT_EQ(counterparts(namesOf(each.entries), namesOf(each.headings)), each.places) << each.what;
}

}  // namespace
}  // namespace fv
