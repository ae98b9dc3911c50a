#include "help_texts.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <set>
#include <utility>

#include "platform/files/files.h"
#include "shared/paths.h"
#include "shared/tip_file.h"
#include "web_page.h"

namespace fv::samples {

std::string placeName(std::string_view title) {
  std::string name;
  for (char letter : title) {
    if (letter >= 'A' && letter <= 'Z') letter = char(letter - 'A' + 'a');
    const bool plain = (letter >= 'a' && letter <= 'z') || (letter >= '0' && letter <= '9');
    if (plain) name += letter;
    if (!plain && !name.empty() && !name.ends_with('-')) name += '-';
  }
  if (name.ends_with('-')) name.pop_back();
  return name;
}

namespace {

std::string paragraph(const std::string& html, std::string_view attributes = {}) {
  return "<p" + std::string(attributes) + ">" + html + "</p>\n";
}

// A page of the guide, with the words below it that it explains at a press.
HelpPage pageOfGuide(std::string_view text, const std::vector<Tip>& guide) {
  static constexpr std::string_view TitleBegins = "/b", TitleEnds = "/h/n2";
  const std::size_t end = text.find(TitleEnds);
  HelpPage page;
  page.title = text.substr(TitleBegins.size(), end - TitleBegins.size());
  page.name = placeName(page.title);
  std::set<int> words;
  const auto placeOf = [&words](int word) {
    words.insert(word);
    return "#word" + std::to_string(word);
  };
  page.html = paragraph(htmlOf(text.substr(end + TitleEnds.size()), "", placeOf), " class=\"lead\"");
  for (const int word : words) {
    page.html +=
        paragraph(htmlOf(guide[std::size_t(word)].text), " class=\"word\" id=\"word" + std::to_string(word) + "\"");
  }
  return page;
}

class TopicReader {
 public:
  explicit TopicReader(HelpPage& page) : page_(page) {}

  void line(std::string_view line) {
    const std::string_view text = line.substr(std::min<std::size_t>(2, line.size()));
    switch (line.size() > 2 && line[1] == ' ' ? line[0] : '\0') {
      case '#':
        page_.title = text;
        break;
      case '=':
        end();
        page_.topics.push_back({.title = std::string(text), .place = placeName(text)});
        break;
      case '@':
        html() += paragraph(htmlOf(text), " class=\"way\"");
        break;
      case '?':
        addTerms(text);
        break;
      case '-':
        endBlock();
        isChoice_ = true;
        block_ = text;
        break;
      default:
        if (line.empty()) return endBlock();
        if (!block_.empty()) block_ += ' ';
        block_ += line.substr(line.find_first_not_of(' '));
    }
  }

  void end() {
    endBlock();
    if (std::exchange(inList_, false)) html() += "</dl>\n";
  }

 private:
  std::string& html() { return page_.topics.empty() ? page_.html : page_.topics.back().html; }

  void addTerms(std::string_view terms) {
    while (!terms.empty()) {
      const std::size_t comma = std::min(terms.find(", "), terms.size());
      page_.topics.back().terms.emplace_back(terms.substr(0, comma));
      terms.remove_prefix(std::min(comma + 2, terms.size()));
    }
  }

  void endBlock() {
    if (block_.empty()) return;
    const std::string_view text = block_;
    if (isChoice_ != inList_) html() += isChoice_ ? "<dl>\n" : "</dl>\n";
    inList_ = isChoice_;
    const std::size_t colon = isChoice_ ? text.find(": ") : text.npos;
    if (!page_.topics.empty()) {
      HelpTopic& topic = page_.topics.back();
      if (colon != text.npos)
        topic.controls.emplace_back(wordsOf(text.substr(0, colon)), wordsOf(text.substr(colon + 2)));
      if (!isChoice_ && topic.about.empty()) topic.about = wordsOf(text);
    }
    if (colon == text.npos) {
      html() += paragraph(htmlOf(text));
    } else {
      html() += "<dt>" + htmlOf(text.substr(0, colon)) + "</dt>\n<dd>" + htmlOf(text.substr(colon + 2)) + "</dd>\n";
    }
    block_.clear();
    isChoice_ = false;
  }

  HelpPage& page_;
  std::string block_;
  bool isChoice_ = false;  // what a field or button does
  bool inList_ = false;
};

void addTopics(HelpPage& page, const std::string& path) {
  std::vector<std::uint8_t> bytes;
  if (readWholeFile(path, bytes) != FileError::None) return;
  TopicReader reader(page);
  for (std::string_view text = asText(bytes); !text.empty();) {
    const std::size_t end = std::min(text.find('\n'), text.size());
    reader.line(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  reader.end();
}

}  // namespace

std::vector<HelpPage> readHelpPages(const std::string& folder) {
  const std::vector<Tip> guide = readTips(TipSource::Cues);
  std::vector<HelpPage> pages;
  for (std::size_t i = 1; i < guide.size() && guide[i].text.starts_with("/b"); ++i) {
    pages.push_back(pageOfGuide(guide[i].text, guide));
  }
  for (const char* name :
       {"checking-and-finding", "letters-to-many", "making-it-yours", "working-with-keys", "credits"}) {
    pages.push_back({.name = name});
  }
  for (HelpPage& page : pages) addTopics(page, joinPath(folder, page.name + ".txt"));
  return pages;
}

}  // namespace fv::samples
