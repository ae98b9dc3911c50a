#include "writing/lists/list_choices.h"
#include "shared/session.h"

#include <array>
#include <cstdint>

#include "docfile/preferences.h"

namespace fv {

namespace {

// One word of the settings has them for both lists.
struct OptionBits {
  std::uint32_t selectedFrames, currentList, atStart, title;
  std::uint32_t pageNumbers = 0, rightAligned = 0, letterHeadings = 0;  // 0: no choice
};
constexpr std::array<OptionBits, 2> Bits{{
    {.selectedFrames = 0x10, .currentList = 0x8, .atStart = 0x2, .title = 0x4, .pageNumbers = 0x1},
    {.selectedFrames = 0x2000,
     .currentList = 0x1000,
     .atStart = 0x200,
     .title = 0x400,
     .rightAligned = 0x100,
     .letterHeadings = 0x4000},
}};
const OptionBits& bitsOf(GeneratedList list) { return Bits[std::size_t(list)]; }

// As long as the program runs.
struct ListTitles {
  std::array<std::string, 2> titles;
};
std::string& titleOf(GeneratedList list) { return session().part<ListTitles>().titles[std::size_t(list)]; }

char& leaderOf(GeneratedList list) {
  return list == GeneratedList::Contents ? programOptions().contentsLeader : programOptions().indexLeader;
}

}  // namespace

ListChoices listChoices(GeneratedList list) {
  const std::uint32_t word = programOptions().contentOptions;
  const OptionBits& bits = bitsOf(list);
  const auto isOn = [word](std::uint32_t bit) { return bit == 0 || word & bit; };
  return {.place = word & bits.atStart ? ListTarget::Start : ListTarget::End,
          .hasTitle = isOn(bits.title),
          .title = titleOf(list),
          .pageNumbers = isOn(bits.pageNumbers),
          .rightAligned = isOn(bits.rightAligned),
          .letterHeadings = bits.letterHeadings && isOn(bits.letterHeadings),
          .leader = leaderOf(list)};
}

void keepListChoices(GeneratedList list, const ListChoices& choices) {
  const OptionBits& bits = bitsOf(list);
  std::uint32_t& word = programOptions().contentOptions;
  const auto keep = [&word](std::uint32_t bit, bool on) { word = on ? word | bit : word & ~bit; };
  keep(bits.selectedFrames, choices.place == ListTarget::SelectedFrames);
  keep(bits.currentList, choices.place == ListTarget::CurrentList);
  if (choices.place >= ListTarget::Start) keep(bits.atStart, choices.place == ListTarget::Start);
  keep(bits.title, choices.hasTitle);
  keep(bits.pageNumbers, choices.pageNumbers);
  keep(bits.rightAligned, choices.rightAligned);
  keep(bits.letterHeadings, choices.letterHeadings);
  titleOf(list) = choices.title;
  leaderOf(list) = choices.leader;
}

}  // namespace fv
