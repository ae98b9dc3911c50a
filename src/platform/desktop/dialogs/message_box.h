// Questions and messages that the user has to answer.
#pragma once

#include <array>
#include <string>
#include <vector>

namespace fv {

class Window;

enum class BoxAnswer : int { Ok = 1, Cancel = 2, Retry = 4, Yes = 6, No = 7 };

// Buttons, sign and default button are added up.
enum BoxType : unsigned {
  BoxOk = 0,
  BoxOkCancel = 1,
  BoxYesNoCancel = 3,
  BoxYesNo = 4,
  BoxRetryCancel = 5,
  BoxStop = 16,
  BoxQuestion = 32,
  BoxWarning = 48,
  BoxInformation = 64,
  BoxSecondDefault = 256,
};

struct MessageBox {
  std::string text;  // what stands before a blank line is the question, what follows explains it
  std::string caption;
  unsigned type = BoxOk;
  std::array<std::string, 8> buttonTexts;  // by answer; empty: the usual text

  std::string& textOf(BoxAnswer answer) { return buttonTexts[std::size_t(answer)]; }
};

// The buttons of a box, from the first one; and what it gives when it is closed without an answer.
inline std::vector<BoxAnswer> boxAnswers(unsigned type) {
  switch (type & 15) {
    case BoxOkCancel:
      return {BoxAnswer::Ok, BoxAnswer::Cancel};
    case BoxYesNoCancel:
      return {BoxAnswer::Yes, BoxAnswer::No, BoxAnswer::Cancel};
    case BoxYesNo:
      return {BoxAnswer::Yes, BoxAnswer::No};
    case BoxRetryCancel:
      return {BoxAnswer::Retry, BoxAnswer::Cancel};
    default:
      return {BoxAnswer::Ok};
  }
}
inline BoxAnswer closedAnswer(unsigned type) { return boxAnswers(type).back(); }

// Without an owner: over the active window, else over the main window. Escape and the close button give the last
// answer: Cancel, or No, which therefore never does what can't be undone.
BoxAnswer showMessageBox(const Window& owner, const MessageBox& box);

}  // namespace fv
