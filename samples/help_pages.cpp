/*
 * Makes the help as a folder of Web pages from the texts that readHelpPages returns. The same
 * pages and topics feed everything: the pages themselves, contents, index, search, and small
 * numbered files through which the program reaches a topic. Missing tour pictures and help numbers
 * without a place are looked for first, so that either stops the work before anything is written.
 * After that, each step runs only if those before it succeeded.
 */
#include "help_pages.h"

#include <algorithm>
#include <cstddef>
#include <cstdio>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "dialogs/start/demo_tours.h"
#include "help_texts.h"
#include "platform/desktop/look/icon_sources.h"
#include "platform/desktop/look/icons.h"
#include "platform/desktop/look/theme.h"
#include "platform/files/files.h"
#include "platform/files/folders.h"
#include "platform/testing/player.h"
#include "shared/paths.h"
#include "shared/resource_tables.h"
#include "web_page.h"

namespace fv::samples {

namespace {

// The text is escaped here, so callers pass it plain. The address goes in as it stands.
std::string link(const std::string& address, std::string_view text) {
  return "<a href=\"" + address + "\">" + escaped(text) + "</a>";
}
std::string addressOf(const HelpPage& page) { return page.name + ".html"; }
std::string addressOf(const HelpPage& page, const HelpTopic& topic) { return addressOf(page) + "#" + topic.place; }

// A page without topics gives nothing at all, not an empty list.
std::string listOfTopics(const HelpPage& page) {
  if (page.topics.empty()) return {};
  std::string html = "<ul>\n";
  for (const HelpTopic& topic : page.topics) html += "<li>" + link(addressOf(page, topic), topic.title) + "</li>\n";
  return html + "</ul>\n";
}

std::string bodyOf(const HelpPage& page) {
  std::string html = page.html;
  // With a single topic a list of links would only repeat the heading right below it.
  if (page.topics.size() > 1)
    html += "<nav class=\"topics\" aria-label=\"On this page\">\n" + listOfTopics(page) + "</nav>\n";
  for (const HelpTopic& topic : page.topics) {
    // The id is the same place that addressOf puts behind the #, so links from the contents, index
    // and search arrive here.
    html += "<h2 id=\"" + topic.place + "\">" + escaped(topic.title) + "</h2>\n" + topic.html;
  }
  return html;
}

std::string contentsOf(const std::vector<HelpPage>& pages) {
  std::string html = "<ul class=\"cards\">\n";
  for (const HelpPage& page : pages) {
    html += "<li>\n<h2>" + link(addressOf(page), page.title) + "</h2>\n" + listOfTopics(page) + "</li>\n";
  }
  return html + "</ul>\n";
}

// Only a to z change. Other bytes, such as those of UTF-8 letters, stay as they are, whatever the
// locale.
char capital(char letter) { return letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter; }

// Gathers pages, topics and their further terms into one list, sorts it and starts a new heading
// whenever the first letter changes.
std::string indexOf(const std::vector<HelpPage>& pages) {
  struct Entry {
    // The title tells entries with the same term apart; for the entries of pages and topics
    // themselves it equals the term.
    std::string term, title, address;  // of what it leads to
  };
  std::vector<Entry> entries;
  for (const HelpPage& page : pages) {
    entries.push_back({page.title, page.title, addressOf(page)});
    for (const HelpTopic& topic : page.topics) {
      entries.push_back({topic.title, topic.title, addressOf(page, topic)});
      for (const std::string& term : topic.terms) entries.push_back({term, topic.title, addressOf(page, topic)});
    }
  }
  // No term or title may be empty here, since the first letter is taken without a test. The titles
  // are capitalized in the term only, so a title in small letters then differs from its own term.
  for (Entry& entry : entries) entry.term.front() = capital(entry.term.front());
  // Capitals and small letters sort alike, which also keeps all entries of one letter together, as
  // the headings need.
  std::ranges::sort(entries, [](const Entry& a, const Entry& b) {
    return std::ranges::lexicographical_compare(a.term, b.term, {}, capital, capital);
  });
  std::string html;
  char letter = 0;
  for (const Entry& entry : entries) {
    // The exchange compares with the letter before and stores the new one in one step. The first
    // entry always differs from the 0 at the start, and has no list before it to close.
    if (entry.term.front() != std::exchange(letter, entry.term.front())) {
      html += std::string(html.empty() ? "" : "</ul>\n") + "<h2>" + letter + "</h2>\n<ul>\n";
    }
    // If "Paper" is a term of the topics "Printing" and "Page size", the entries read "Paper
    // (Printing)" and "Paper (Page size)". A topic that is itself called "Paper" stays without an
    // addition.
    const bool leadsElsewhereToo = std::ranges::count(entries, entry.term, &Entry::term) > 1;
    const std::string place = leadsElsewhereToo && entry.title != entry.term ? " (" + entry.title + ")" : "";
    html += "<li>" + link(entry.address, entry.term + place) + "</li>\n";
  }
  return "<div class=\"index\">\n" + html + "</ul>\n</div>\n";
}

// A line for each paragraph and each choice.
std::string linesOf(std::string_view html) {
  // The tag holds what has been read since a "<" and is empty outside of tags, so it also tells
  // which of the two the loop is in.
  std::string text, tag;
  for (const char letter : html) {
    if (letter == '<') {
      tag = letter;
    } else if (tag.empty()) {
      text += letter;
    } else if (letter != '>') {
      tag += letter;
    } else if (std::exchange(tag, "") == "</dt") {
      text += ':';
    }
  }
  // Joins a name with its explanation: a dt with "Save" and, on the next line, a dd with "Keeps
  // it" become "Save: Keeps it". Any other line that ends in a colon is joined with the next one
  // too.
  for (std::size_t at = 0; (at = text.find(":\n", at)) != text.npos; ++at) text[at + 1] = ' ';
  return text;
}

// All that can be found. A script leaves what has the words; without one it is a list of everything.
std::string searchOf(const std::vector<HelpPage>& pages) {
  std::string html =
      "<p><label for=\"words\">What are you looking for?</label></p>\n<input id=\"words\" type=\"search\" "
      "autocomplete=\"off\" autofocus>\n<p id=\"count\" class=\"way\" role=\"status\"></p>\n<ul id=\"found\">\n";
  const auto add = [&html](const std::string& address, std::string_view title, std::string_view terms,
                           std::string_view text) {
    // The terms are plain text and are escaped. The text comes from HTML and keeps its entities,
    // which a second escaping would spoil.
    html += "<li data-words=\"" + escaped(terms) + "\" data-text=\"" + linesOf(text) + "\">" + link(address, title) +
            "</li>\n";
  };
  for (const HelpPage& page : pages) {
    // The entry of a page covers only what stands before its topics, as each topic has an entry of
    // its own.
    add(addressOf(page), page.title, "", page.html);
    for (const HelpTopic& topic : page.topics) {
      std::string terms;
      for (const std::string& term : topic.terms) terms += term + " ";
      add(addressOf(page, topic), topic.title, terms, topic.html);
    }
  }
  // The script stands behind the list, so all entries are there when it runs.
  return html + "</ul>\n<script src=\"search.js\"></script>\n";
}

// Seen from the help folder. It serves both for addresses in the pages and for finding the
// pictures on disk, so the tours must lie beside the help.
constexpr std::string_view ToursFolder = "../tours/";

std::string toursPage() {
  std::string html =
      "<p class=\"lead\">Each demo is made in the real window, with a picture of every step.</p>\n"
      "<ul class=\"cards tours\">\n";
  for (const DemoTour& tour : demoTours()) {
    // Only the file name of the picture is used, as the pictures lie in the same folder as the
    // tours.
    html += "<li>\n<a href=\"" + std::string(ToursFolder) + tour.file + "\"><img src=\"" + std::string(ToursFolder) +
            GetPathFileName(tour.picture) + "\" width=\"1000\" height=\"640\" alt=\"\">" + escaped(tour.title) +
            "</a>\n</li>\n";
  }
  return html + "</ul>\n";
}

// Each file is named after the number of its item. An item without an icon is passed over and is
// no failure, while a picture that cannot be saved ends the work.
bool drawButtons(const std::string& folder) {
  static constexpr double Fineness = 2;
  makeFolder(folder);
  return std::ranges::all_of(itemIcons, [&](const ItemIcon& item) {
    const Image& icon = iconImage(item.icon, theme().measures.icon, theme()[Role::Text], Fineness);
    return icon.isNull() || savePicture(icon, joinPath(folder, std::to_string(item.item) + ".png"));
  });
}

// What a right click in a dialog tells: a line about all of it, then one for each control.
std::string linesOf(const HelpTopic& topic) {
  // Name and text are parted by a tab and each pair ends with a line break, so neither may contain
  // those.
  std::string lines = topic.title + "\t" + topic.about + "\n";
  for (const auto& [name, text] : topic.controls) lines += name + "\t" + text + "\n";
  return lines;
}

// A row whose page or topic is not among the pages read gets no file and still counts as good, as
// for the tours, whose page is made here and not read. Only a failed writing gives false.
bool writeControls(const std::vector<HelpPage>& pages, const HelpTopicRow& row, const std::string& path) {
  const auto page = std::ranges::find(pages, row.page, &HelpPage::name);
  if (page == pages.end()) return true;
  const auto topic = std::ranges::find(page->topics, row.place, &HelpTopic::place);
  return topic == page->topics.end() || replaceWholeFile(path, asBytes(linesOf(*topic))) == FileError::None;
}

// The program opens them by their numbers.
bool writeTopics(const std::vector<HelpPage>& pages, const std::string& folder) {
  makeFolder(folder);
  return std::ranges::all_of(helpTopicRows, [&](const HelpTopicRow& row) {
    // The files lie one folder below the pages, hence the two dots. Topic 12 with page "printing"
    // and place "margins" would make 12.html, which leads on to ../printing.html#margins.
    std::string address = "../" + std::string(row.page) + ".html";
    if (!row.place.empty()) address += "#" + std::string(row.place);
    // The page sends the browser on at once, and the link in its body serves where that does not
    // happen.
    const std::string html =
        "<!DOCTYPE html>\n<html lang=\"en\">\n<head>\n<meta charset=\"utf-8\">\n<title>Folvanta Help</title>\n"
        "<meta name=\"color-scheme\" content=\"light dark\">\n<meta http-equiv=\"refresh\" content=\"0; url=" +
        address + "\">\n</head>\n<body>\n<p>" + link(address, "Folvanta Help") + "</p>\n</body>\n</html>\n";
    const std::string name = joinPath(folder, std::to_string(row.topic));
    return replaceWholeFile(name + ".html", asBytes(html)) == FileError::None &&
           writeControls(pages, row, name + ".txt");
  });
}

// Every dialog with a number has its place.
bool areComplete(const std::vector<HelpPage>& pages) {
  const auto has = [&pages](const HelpTopicRow& row) {
    const auto page = std::ranges::find(pages, row.page, &HelpPage::name);
    // The page of the tours is built by toursPage and so is never among those read.
    if (page == pages.end()) return row.page == "tours";
    const auto isPlace = [&row](const HelpTopic& topic) { return topic.place == row.place; };
    return row.place.empty() || std::ranges::any_of(page->topics, isPlace);
  };
  // The search goes on after a miss, so that one run names all of them.
  bool complete = true;
  const auto miss = [&complete](int topic) {
    std::fprintf(stderr, "Help topic %d has no place.\n", topic);
    complete = false;
  };
  for (const HelpTopicRow& row : helpTopicRows) {
    if (!has(row)) miss(row.topic);
  }
  for (const DialogRow& row : dialogRows) {
    // A dialog with the number 0 has no help and is not asked for any.
    if (row.helpId && !findHelpTopicRow(row.helpId)) miss(row.helpId);
  }
  return complete;
}

}  // namespace

bool makeHelpPages(const std::string& from, const std::string& folder) {
  // The pictures of the tours are not made here and must already be there.
  for (const DemoTour& tour : demoTours()) {
    const std::string picture = joinPath(folder, std::string(ToursFolder) + GetPathFileName(tour.picture));
    if (fileExists(picture)) continue;
    std::fprintf(stderr, "%s is missing.\n", picture.c_str());
    return false;
  }
  const std::vector<HelpPage> pages = readHelpPages(from);
  const auto write = [&folder](const std::string& name, std::string_view title, const std::string& body) {
    return writePage(joinPath(folder, name + ".html"), {.title = std::string(title), .body = body});
  };
  // The order matters: the check comes first and keeps an incomplete help from being written.
  bool good =
      areComplete(pages) && drawButtons(joinPath(folder, "buttons")) && writeTopics(pages, joinPath(folder, "topics"));
  for (const char* file : {"style.css", "search.js"}) {
    good = good && copyFile(joinPath(from, file), joinPath(folder, file)) == FileError::None;
  }
  // After a failure the loop still runs to its end but writes nothing more.
  for (const HelpPage& page : pages) good = good && write(page.name, page.title, bodyOf(page));
  return good && write("contents", "Contents", contentsOf(pages)) && write("index", "Index", indexOf(pages)) &&
         write("search", "Search", searchOf(pages)) && write("tours", "Guided Demos", toursPage());
}

}  // namespace fv::samples
