// What the story editor asks the program: fonts, fields, quotes, words.
#pragma once

#include <functional>

#include "storyeditor/story_editor.h"

namespace fv {

class StoryHost : public StoryEditorHost {
 public:
  explicit StoryHost(std::function<void()> escape) : escape_(std::move(escape)) {}

  void editorClosed() override {}  // only the program closes it
  void escapePressed() override { escape_(); }
  void lookChanged() override;
  void showStatus(std::string_view text) override;
  bool setPointer(bool) override { return false; }

  StoryLook lookOfCodes(std::string_view codes) override;
  int fontNumber(std::string_view face) override;
  std::string textOfField(int list, int field) override;

  std::string typedQuote(std::uint8_t quote, std::uint8_t before) override;
  const AutoCorrections& autoCorrections() override;

  std::string checkedForm(std::string_view text) override;
  bool isCorrect(std::string_view word) override;
  std::vector<std::string> suggestions(std::string_view word) override;
  void keepWord(std::string_view word, WordWish wish) override;
  void checkStory() override;

  std::vector<std::string> indexEntries() override;
  void keepIndexEntry(const std::string& entry) override;

 private:
  std::function<void()> escape_;
};

}  // namespace fv
