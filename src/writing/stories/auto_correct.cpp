#include "writing/stories/auto_correct.h"

#include <algorithm>
#include <optional>

#include "frame/dialog_kit/dialog_registry.h"
#include "platform/desktop/dialogs/default_button.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

// ---- The list

static constexpr std::string_view Section = "Common\\AutoCorrect", OptionsKey = "Options";
static constexpr int ReplacesWhileTyping = 128;

static bool isOptionsName(std::string_view name) { return sameText(name, OptionsKey); }

static AutoCorrections readCorrections() {
  AutoCorrections list;
  list.sentenceEnds = LoadStringRes(StringId::SentenceEnds);
  list.on = std::atoi(ReadSetting(Section, OptionsKey).c_str()) & ReplacesWhileTyping;
  for (const std::string& name : SettingNames(Section)) {
    if (isOptionsName(name)) continue;
    const std::string word = name.starts_with(' ') ? name.substr(1) : name;
    list.words.emplace_back(latinOfUtf8(word), latinOfUtf8(ReadSetting(Section, name, "")));
  }
  return list;
}

AutoCorrections& autoCorrections() {
  std::optional<AutoCorrections>& list = session().part<std::optional<AutoCorrections>>();
  if (!list) list = readCorrections();
  return *list;
}

void saveAutoCorrections() {
  const SettingsBurst burst;
  const AutoCorrections& list = autoCorrections();
  ClearSettings(Section);
  WriteSetting(Section, OptionsKey, std::to_string(list.on ? ReplacesWhileTyping : 0));
  for (const auto& [word, replacement] : list.words) {
    const std::string name = utf8OfLatin(word);
    WriteSetting(Section, isOptionsName(name) ? ' ' + name : name, utf8OfLatin(replacement));
  }
}

// ---- The dialog

namespace {

enum Item { Add = 3, Delete = 4, Replace = 5, While = 23, List = 100, Word = 110, With = 120 };

// What the user changes stays here until OK.
struct Editing {
  AutoCorrections list;
};

class AutoCorrectDialog {
 public:
  explicit AutoCorrectDialog(const Dialog& dialog)
      : dialog_(dialog),
        list_(dialogState<Editing>(dialog).list),
        word_(dialog.item(Word).text()),
        replacement_(dialog.item(With).text()) {}

  void open() {
    list_ = autoCorrections();
    dialog_.item(While).check(list_.on);
    fill();
    showButtons();
    dialog_.item(Word).focus();
  }

  void command(int id, int notification) {
    if (id == Word && notification == Changed) select();
    if (id == List && notification == Chosen) show();
    if (notification == Clicked) click(id);
    if (dialog_) showButtons();
  }

 private:
  std::size_t place() const {
    return std::size_t(std::ranges::find(list_.words, latinOfUtf8(word_), &std::pair<std::string, std::string>::first) -
                       list_.words.begin());
  }
  bool isKnown() const { return place() < list_.words.size(); }
  bool canTake() const {
    const bool sound = !word_.empty() && !replacement_.empty() && word_.find_first_of(" \t") == std::string::npos;
    return dialog_.item(While).checked() && sound &&
           (!isKnown() || utf8OfLatin(list_.words[place()].second) != replacement_);
  }

  void fill() {
    const QuietDialog quiet(dialog_);
    const Control control = dialog_.item(List);
    control.clear();
    for (const auto& [word, replacement] : list_.words)
      control.add(utf8OfLatin(word) + '\t' + utf8OfLatin(replacement));
  }
  void select() {
    const QuietDialog quiet(dialog_);
    dialog_.item(List).select(isKnown() ? int(place()) : -1);
  }
  void show() {
    const int chosen = dialog_.item(List).selected();
    if (chosen < 0) return;
    const QuietDialog quiet(dialog_);
    word_ = utf8OfLatin(list_.words[std::size_t(chosen)].first);
    replacement_ = utf8OfLatin(list_.words[std::size_t(chosen)].second);
    dialog_.item(Word).setText(word_);
    dialog_.item(With).setText(replacement_);
  }

  void take() {
    if (isKnown()) {
      list_.words[place()].second = latinOfUtf8(replacement_);
    } else {
      list_.words.emplace_back(latinOfUtf8(word_), latinOfUtf8(replacement_));
    }
    empty();
  }
  // The entry before is chosen then, so that several can go one after the other.
  void remove() {
    const std::size_t gone = place();
    list_.words.erase(list_.words.begin() + std::ptrdiff_t(gone));
    empty();
    if (list_.words.empty()) return;
    dialog_.item(List).select(gone == 0 ? 0 : int(gone) - 1);
    show();
  }
  void empty() {
    fill();
    const QuietDialog quiet(dialog_);
    for (const int id : {Word, With}) dialog_.item(id).setText("");
    word_.clear();
    replacement_.clear();
    dialog_.item(Word).focus();
  }

  void click(int id) {
    if (id == Add || id == Replace) take();
    if (id == Delete && isKnown()) remove();
    if (id == DialogCancel) dialog_.close(DialogCancel);
    if (id == DialogOk) finish();
  }
  void finish() {
    if (canTake()) {
      const BoxAnswer answer =
          ShowMessageId(StringId::IncludeCurrentChangeBefore, BoxYesNoCancel | BoxQuestion, {}, dialog_.window());
      if (answer == BoxAnswer::Cancel) return;
      if (answer == BoxAnswer::Yes) take();
    }
    list_.on = dialog_.item(While).checked();
    autoCorrections() = list_;
    saveAutoCorrections();
    dialog_.close(DialogOk);
  }

  void showButtons() {
    const bool on = dialog_.item(While).checked(), known = isKnown();
    for (const int id : {int(List), int(Word), int(With)}) dialog_.item(id).enable(on);
    dialog_.item(Add).show(!known);
    dialog_.item(Replace).show(known);
    dialog_.item(Add).enable(canTake());
    dialog_.item(Replace).enable(canTake());
    dialog_.item(Delete).enable(on && known);
    makeDefault(dialog_.item(!canTake() ? int(DialogOk) : known ? int(Replace) : int(Add)));
  }

  Dialog dialog_;
  AutoCorrections& list_;
  std::string word_, replacement_;
};

}  // namespace

void registerAutoCorrect() {
  registerDialogs({DialogId::AutoCorrect},
                  {.opening =
                       [](const Dialog& dialog) {
                         AutoCorrectDialog(dialog).open();
                         return false;  // the focus is in its place
                       },
                   .command = [](const Dialog& dialog, int id,
                                 int notification) { AutoCorrectDialog(dialog).command(id, notification); }});
}

}  // namespace fv
