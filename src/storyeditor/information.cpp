#include "storyeditor/information.h"

#include "platform/desktop/dialogs/dialog.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_texts.h"
#include "shared/number_of.h"

namespace fv::storyeditor {

StoryLength lengthOf(const StoryText& story) {
  StoryLength length;
  for (int i = 0; i < story.size(); ++i) {
    bool inWord = false;
    for (const char letter : story[i].letters) {
      const bool ends = endsLine(letter);
      const bool parts = ends || letter == ' ' || letter == '\t';
      if (!ends) ++length.characters;
      if (parts && inWord) ++length.words;
      inWord = !parts;
    }
  }
  return length;
}

namespace {

enum Item { TitleLabel = 12, Words = 15, Characters = 16, Title = 100 };

class Information : public DialogListener {
 public:
  explicit Information(Editor& editor) : editor_(editor) {}

  bool opening(Dialog dialog) override {
    const StoryLength length = lengthOf(editor_.story);
    dialog.setCaption(editor_.caption);
    dialog.item(Words).setText(std::to_string(length.words));
    dialog.item(Characters).setText(std::to_string(length.characters));
    dialog.item(Title).setText(editor_.title);
    for (const int item : {TitleLabel, Title}) dialog.item(item).enable(!editor_.title.empty());
    return true;
  }

  void command(Dialog dialog, int id, int notification) override {
    const std::string title = dialog.item(Title).text();
    if (id == DialogOk && notification == Clicked && !title.empty() && title != editor_.title) {
      editor_.title = title;
      editor_.modified = true;
    }
    DialogListener::command(dialog, id, notification);
  }

 private:
  Editor& editor_;
};

}  // namespace

void showInformation(Editor& editor) {
  Information listener(editor);
  runDialog(editor.canvas.window(), describeDialog(numberOf(DialogId::StoryInformation)), listener);
  editor.canvas.focus();
}

}  // namespace fv::storyeditor
