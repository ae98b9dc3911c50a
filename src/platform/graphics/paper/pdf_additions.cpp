#include "platform/graphics/paper/pdf_additions.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/decimals.h"

namespace fv {

namespace {

// The number behind a word; -1 when the word is not there.
std::int64_t numberBehind(std::string_view text, std::string_view word) {
  const std::size_t at = text.find(word);
  return at == text.npos ? -1 : std::atoll(std::string(text.substr(at + word.size(), 20)).c_str());
}

class FinishedPdf {
 public:
  explicit FinishedPdf(FileHandle file) : file_(file), size_(fileSize(file)) {
    static constexpr std::uint64_t End = 64;
    list_ = numberBehind(textAt(size_ - std::min(size_, End), End), "startxref");
    if (list_ > 0) objects_ = textAt(std::uint64_t(list_), size_ - std::uint64_t(list_));
    if (!objects_.starts_with("xref\n0 ")) objects_.clear();
  }

  std::uint64_t size() const { return size_; }
  std::int64_t list() const { return list_; }
  std::int64_t listed(std::string_view word) const { return numberBehind(objects_, word); }  // at the list's end

  std::string object(std::int64_t number) const {
    static constexpr std::size_t EntrySize = 20;
    const std::size_t entry = objects_.find('\n', 5) + 1 + EntrySize * std::size_t(number);
    if (number < 1 || number >= listed("/Size ") || entry >= objects_.size()) return {};
    const std::uint64_t place = std::strtoull(objects_.substr(entry, 10).c_str(), nullptr, 10);
    for (std::uint64_t length = 4096;; length *= 4) {
      const std::string text = textAt(place, length);
      const std::size_t start = text.find("obj\n"), end = text.find("endobj");
      if (end != text.npos && start < end) return text.substr(start + 4, end - start - 4);
      if (place + length >= size_) return {};
    }
  }

  // The numbers of their objects.
  std::vector<std::int64_t> pages() const {
    const std::string all = object(numberBehind(object(listed("/Root ")), "/Pages "));
    std::istringstream kids(all.substr(std::min(all.find("[ "), all.size())).erase(0, 1));
    std::vector<std::int64_t> pages;
    std::int64_t number = 0, generation = 0;
    for (char sign = 0; kids >> number >> generation >> sign && sign == 'R';) pages.push_back(number);
    return pages;
  }

 private:
  std::string textAt(std::uint64_t place, std::uint64_t length) const {
    std::string text(std::size_t(std::min(length, size_ - std::min(size_, place))), '\0');
    std::size_t count = 0;
    const std::span bytes(reinterpret_cast<std::uint8_t*>(text.data()), text.size());
    if (readFileAt(file_, place, bytes, count) != FileError::None) return {};
    text.resize(count);
    return text;
  }

  FileHandle file_;
  std::uint64_t size_;
  std::int64_t list_ = 0;  // where the places of all objects stand
  std::string objects_;
};

// What stands behind the former end: objects that are new, or take the place of old ones.
class Addition {
 public:
  explicit Addition(const FinishedPdf& file) : file_(file), next_(file.listed("/Size ")) {}

  std::int64_t add(const std::string& object) {
    put(next_, object);
    return next_++;
  }
  void put(std::int64_t number, const std::string& object) {
    places_[number] = file_.size() + text_.size();
    text_ += std::to_string(number) + " 0 obj\n" + object + "endobj\n";
  }
  std::string finish() {
    const std::uint64_t list = file_.size() + text_.size();
    text_ += "xref\n";
    for (const auto& [number, place] : places_) {
      const std::string digits = std::to_string(place);
      text_ += std::to_string(number) + " 1\n" + std::string(10 - std::min<std::size_t>(digits.size(), 10), '0') +
               digits + " 00000 n \n";
    }
    const auto entry = [](const char* name, std::int64_t value) { return name + std::to_string(value); };
    text_ += "trailer\n<<" + entry(" /Size ", next_) + entry(" /Root ", file_.listed("/Root ")) + " 0 R" +
             entry(" /Info ", file_.listed("/Info ")) + " 0 R" + entry(" /Prev ", file_.list()) + " >>\nstartxref\n" +
             std::to_string(list) + "\n%%EOF\n";
    return text_;
  }

 private:
  const FinishedPdf& file_;
  std::int64_t next_;
  std::map<std::int64_t, std::uint64_t> places_;
  std::string text_;
};

// Shows the top of the other page, as large as the reader has it.
std::string linkObject(const Rect& area, std::int64_t page, int pageHeight) {
  std::string sides;
  for (const int side : {area.left, area.top, area.right, area.bottom}) sides += std::to_string(side) + ' ';
  return "<< /Type /Annot /Subtype /Link /Border [ 0 0 0 ] /Rect [ " + sides + "] /Dest [ " + std::to_string(page) +
         " 0 R /XYZ 0 " + std::to_string(pageHeight) + " 0 ] >>\n";
}

std::string boxEntry(const char* name, const RectF& box) {
  std::string sides;
  for (const double side : {box.left, box.top, box.right, box.bottom}) {
    appendNumber(sides, side);
    sides += ' ';
  }
  return "   /" + std::string(name) + " [ " + sides + "]\n";
}

}  // namespace

FileError addToPdf(FileHandle file, int pageHeight, const PdfAdditions& additions) {
  const FinishedPdf finished(file);
  const std::vector<std::int64_t> pages = finished.pages();
  Addition addition(finished);
  std::map<int, std::string> ofPages;
  for (const PdfCut& cut : additions.cuts)
    if (cut.page < int(pages.size()))
      ofPages[cut.page] = boxEntry("BleedBox", cut.withBleed) + boxEntry("TrimBox", cut.area);
  std::map<int, std::string> linksOfPages;
  for (const PdfLink& link : additions.links) {
    if (std::max(link.from, link.to) >= int(pages.size()) || std::min(link.from, link.to) < 0) continue;
    const std::int64_t made = addition.add(linkObject(link.area, pages[std::size_t(link.to)], pageHeight));
    linksOfPages[link.from] += std::to_string(made) + " 0 R ";
  }
  for (const auto& [page, links] : linksOfPages) ofPages[page] += "   /Annots [ " + links + "]\n";
  if (ofPages.empty()) return FileError::None;
  for (const auto& [page, entries] : ofPages) {
    std::string object = finished.object(pages[std::size_t(page)]);
    const std::size_t end = object.rfind(">>");
    if (end == object.npos) return FileError::None;
    addition.put(pages[std::size_t(page)], object.insert(end, entries));
  }
  return writeFileAt(file, finished.size(), asBytes(addition.finish()));
}

}  // namespace fv
