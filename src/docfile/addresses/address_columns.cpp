#include "docfile/addresses/address_columns.h"

#include <algorithm>
#include <vector>

#include "docfile/addresses/address_list_files.h"
#include "shared/session.h"
#include "shared/strings.h"
#include "text/stories/story_writing.h"

namespace fv {

static constexpr int FirstLost = 0x4000;  // above all columns

namespace {
struct LostColumns {
  std::vector<std::string> names;  // as they are shown
};
}  // namespace

static std::vector<std::string>& lostColumns() { return session().part<LostColumns>().names; }

const std::string* lostColumn(int list, int number) {
  const std::vector<std::string>& lost = lostColumns();
  const std::size_t place = std::size_t(number - FirstLost);
  return list == UserAddressList && number >= FirstLost && place < lost.size() ? &lost[place] : nullptr;
}

static int numberOfLost(const std::string& shown) {
  std::vector<std::string>& lost = lostColumns();
  const auto known = std::ranges::find(lost, shown);
  const int number = FirstLost + int(known - lost.begin());
  if (known == lost.end()) lost.push_back(shown);
  return number;
}

std::string shownName(const std::string& column) { return "<" + std::string(fieldDisplayName(column)) + ">"; }

int fieldNumber(const StoryWords& words, int place) {
  const int number = std::int16_t(words[place + 3]);
  if (std::int16_t(words[place + 2]) != UserAddressList || number < 0) return number;
  const std::string shown = textOfField(words, place);
  if (!shown.starts_with('<') || !shown.ends_with('>')) return number;
  const AddressList& list = usersAddressList();
  const auto isShown = [&shown](const std::string& column) { return sameText(textInField(shownName(column)), shown); };
  const std::size_t column = std::size_t(number);
  const bool exists = column < list.fields.size();
  if (exists && isShown(list.fields[column])) return number;
  const auto named = std::ranges::find_if(list.fields, isShown);
  if (named != list.fields.end()) return int(named - list.fields.begin());
  // In a letter that is just printed the field shows a value, which may be "<ann@example.com>".
  const auto hasValue = [&](const std::vector<std::string>& record) {
    return record[column].starts_with('<') && textInField(record[column]) == shown;
  };
  return exists && std::ranges::any_of(list.records, hasValue) ? number : numberOfLost(shown);
}

}  // namespace fv
