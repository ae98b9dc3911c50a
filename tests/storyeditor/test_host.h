// A program around the story editor: it knows a few words and fonts.
#pragma once

#include <algorithm>
#include <set>

#include "platform/testing/test_application.h"
#include "storyeditor/run_looks.h"
#include "storyeditor/story_editor.h"

namespace fv::storyeditor {

class TestHost : public StoryEditorHost {
 public:
  void editorClosed() override { ++closed; }
  void escapePressed() override {}
  void lookChanged() override {}
  void showStatus(std::string_view) override {}
  bool setPointer(bool) override { return false; }

  StoryLook lookOfCodes(std::string_view codes) override {
    const auto number = [&](std::string_view letters, int otherwise) {
      const std::string value(valueOf(codes, letters));
      return value.empty() ? otherwise : std::atoi(value.c_str());
    };
    return {faces[std::size_t(number("f", 0)) % faces.size()], number("p", 240), number("s", 0)};
  }
  int fontNumber(std::string_view face) override {
    const auto found = std::ranges::find(faces, face);
    return found == faces.end() ? -1 : int(found - faces.begin());
  }
  std::string textOfField(int, int field) override { return "\x8B" + std::to_string(field) + "\x9B"; }
  std::string typedQuote(std::uint8_t quote, std::uint8_t before) override {
    return quote != '"' ? std::string{char(quote)} : before == 0 || before == ' ' ? "\x93" : "\x94";
  }
  const AutoCorrections& autoCorrections() override { return corrections; }
  std::string checkedForm(std::string_view text) override {
    std::string word(text);
    while (!word.empty() && std::ispunct(std::uint8_t(word.back()))) word.pop_back();
    return word;
  }
  bool isCorrect(std::string_view word) override { return !wrongWords.contains(checkedForm(word)); }
  std::vector<std::string> suggestions(std::string_view) override { return {"right"}; }
  void keepWord(std::string_view word, WordWish) override { wrongWords.erase(std::string(word)); }
  void checkStory() override {}
  std::vector<std::string> indexEntries() override { return {}; }
  void keepIndexEntry(const std::string&) override {}

  std::vector<std::string> faces = {"Liberation Serif", "Liberation Sans"};
  AutoCorrections corrections{false, ".!?", {{"teh", "the"}}};
  std::set<std::string> wrongWords;
  int closed = 0;
};

// Codes as they are easy to read: {b"Body" 1,2}, and "|" for a paragraph's end.
inline std::string coded(std::string text) {
  std::ranges::replace(text, '{', sign::CodeStart);
  std::ranges::replace(text, '}', sign::CodeEnd);
  std::ranges::replace(text, '|', sign::ParagraphEnd);
  return text;
}
inline std::string readable(std::string text) {
  std::ranges::replace(text, sign::CodeStart, '{');
  std::ranges::replace(text, sign::CodeEnd, '}');
  std::ranges::replace(text, sign::ParagraphEnd, '|');
  return text;
}

}  // namespace fv::storyeditor
