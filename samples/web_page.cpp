#include "web_page.h"

#include <cstddef>
#include <cstdio>
#include <span>
#include <utility>

#include "bars/guide/guide_markup.h"
#include "frame/window/status_line.h"
#include "platform/files/files.h"
#include "shared/paths.h"

namespace fv::samples {

std::string escaped(std::string_view text) {
  std::string result;
  for (const char letter : text) {
    switch (letter) {
      case '&':
        result += "&amp;";
        break;
      case '<':
        result += "&lt;";
        break;
      case '"':
        result += "&quot;";
        break;
      default:
        result += letter;
    }
  }
  return result;
}

// Its name stands beside the picture, unless the text goes on with it.
static std::string buttonOf(int item, std::span<const GuidePiece> behind, std::string_view folder) {
  const std::string name = GetBarItemText(item, ItemText::Tooltip);
  std::string text;
  for (std::size_t i = 0; i < behind.size() && text.size() <= name.size(); ++i) text += behind[i].word;
  return "<span class=\"button\"><img src=\"" + std::string(folder) + "buttons/" + std::to_string(item) +
         ".png\" alt=\"\" width=\"24\" height=\"24\">" + (text.starts_with(" " + name) ? "" : escaped(name)) +
         "</span>";
}

static GuideLayout onOneLine(std::string_view text) {
  static constexpr int Endless = 1'000'000;
  const GuideMeasures measures{[](std::string_view, const GuideLook&) { return Size{1, 1}; }, {1, 1}};
  return layOutGuide(text, GuideText::WithCodes, {0, 0, Endless, Endless}, 0, measures);
}

std::string wordsOf(std::string_view text) {
  std::string words;
  for (const GuidePiece& piece : onOneLine(text).pieces) {
    words += piece.word.empty() ? GetBarItemText(piece.button, ItemText::Tooltip) : std::string(piece.word);
  }
  return words;
}

std::string htmlOf(std::string_view text, std::string_view folder,
                   const std::function<std::string(int target)>& address) {
  const GuideLayout layout = onOneLine(text);
  const std::span<const GuidePiece> pieces = layout.pieces;
  std::string html, end;
  const GuidePiece plain;
  const GuidePiece* before = &plain;
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    const GuidePiece& piece = pieces[i];
    const bool changes = piece.link != before->link || piece.target != before->target || piece.look != before->look;
    std::string_view word = piece.word;
    if (changes) {
      html += std::exchange(end, "");
      if (word.starts_with(' ')) html += ' ', word.remove_prefix(1);
      if (piece.look.bold) html += "<strong>", end = "</strong>";
      if (piece.link != GuideLink::None) html += "<a href=\"" + address(piece.target) + "\">", end = "</a>" + end;
    }
    html += piece.word.empty() ? buttonOf(piece.button, pieces.subspan(i + 1), folder) : escaped(word);
    before = &piece;
  }
  return html + end;
}

bool writePage(const std::string& path, const WebPage& page) {
  std::string ways;
  for (const auto& [file, name] :
       {std::pair("contents", "Contents"), {"index", "Index"}, {"search", "Search"}, {"tours", "Demos"}}) {
    const std::string address = page.folder + file + ".html";
    const bool here = GetPathFileName(path) == address;
    ways += here ? std::string("<b>") + name + "</b>\n" : "<a href=\"" + address + "\">" + name + "</a>\n";
  }
  const std::string title = escaped(page.title);
  const std::string html =
      "<!DOCTYPE html>\n<html lang=\"en\">\n<head>\n<meta charset=\"utf-8\">\n<title>" + title +
      " - Folvanta Help</title>\n<meta name=\"viewport\" content=\"width=device-width\">\n"
      "<link rel=\"stylesheet\" href=\"" +
      page.folder + "style.css\">\n</head>\n<body>\n<header><strong>Folvanta Help</strong>\n<nav>\n" + ways +
      "</nav></header>\n<main>\n<h1>" + title + "</h1>\n" + page.body + "</main>\n</body>\n</html>\n";
  if (replaceWholeFile(path, asBytes(html)) == FileError::None) return true;
  std::fprintf(stderr, "%s cannot be written\n", path.c_str());
  return false;
}

}  // namespace fv::samples
