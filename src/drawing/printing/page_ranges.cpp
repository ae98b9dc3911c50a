#include "drawing/printing/page_ranges.h"

#include <algorithm>
#include <charconv>

namespace fv {

namespace {

class Reader {
 public:
  explicit Reader(std::string_view text) : text_(text) {}

  bool atEnd() const { return text_.empty(); }
  void skip(std::string_view letters) {
    while (!text_.empty() && letters.find(text_.front()) != letters.npos) text_.remove_prefix(1);
  }
  bool take(char letter) {
    skip(" ");
    if (text_.empty() || text_.front() != letter) return false;
    text_.remove_prefix(1);
    skip(" ");
    return true;
  }
  std::optional<int> number() {
    int value = 0;
    const auto [end, error] = std::from_chars(text_.data(), text_.data() + text_.size(), value);
    if (error != std::errc() || value < 0) return std::nullopt;
    text_.remove_prefix(std::size_t(end - text_.data()));
    return value;
  }

 private:
  std::string_view text_;
};

bool isOf(int page, PagesOf which) { return which == PagesOf::All || (page % 2 == 1) == (which == PagesOf::Odd); }

}  // namespace

std::optional<std::vector<PageNumber>> ParsePageRanges(std::string_view text, int pageCount, PagesOf which) {
  constexpr std::string_view Between = ", ;\t";
  std::vector<PageNumber> pages;
  Reader reader(text);
  for (reader.skip(Between); !reader.atEnd(); reader.skip(Between)) {
    const std::optional<int> first = reader.number();
    const std::optional<int> last = first && reader.take('-') ? reader.number() : first;
    if (!first || !last) return std::nullopt;
    const int step = *last < *first ? -1 : 1;
    const int from = std::clamp(*first, 0, pageCount + 1), to = std::clamp(*last, 0, pageCount + 1);
    for (int page = from; page != to + step; page += step) {
      if (page >= 1 && page <= pageCount && isOf(page, which)) pages.emplace_back(page);
    }
  }
  return pages;
}

std::vector<PageNumber> allPages(int pageCount, PagesOf which) {
  std::vector<PageNumber> pages;
  for (int page = 1; page <= pageCount; ++page) {
    if (isOf(page, which)) pages.emplace_back(page);
  }
  return pages;
}

}  // namespace fv
