// Answers to message boxes, choosers, pop-up menus and dialogs, in the order in which they will be asked. While a test
// runs, nothing waits for a user: a question without an answer is a failure.
#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/dialogs/message_box.h"

namespace fv {

class Dialog;

enum class Question { Box, Dialog, Menu };

// What was asked.
struct Asked {
  Question kind = Question::Box;
  std::string text;
  std::string caption;
  unsigned type = 0;  // of a box; the number of a dialog
  int answer = 0;     // of a box or menu
};

class Answers {
 public:
  // Answers from now on, until it is destroyed; then the one before does again.
  Answers();
  // An answer that nobody asked for is a failure too.
  ~Answers();
  Answers(const Answers&) = delete;
  Answers& operator=(const Answers&) = delete;

  Answers& box(BoxAnswer answer);
  // Works on the open dialog like a user. One that it leaves open is cancelled.
  Answers& dialog(std::function<void(::fv::Dialog)> user);
  // The command chosen in a pop-up menu; 0 closes it.
  Answers& menu(int command);
  // The next question stays open for the mouse and keys of a Player.
  Answers& byHand();

  // Whatever else is asked is closed without an answer; a user may work on the dialogs among it before.
  Answers& cancelOthers(std::function<void(::fv::Dialog)> user = {});

  const std::vector<Asked>& asked() const { return asked_; }
  const Asked& last() const { return asked_.back(); }

 private:
  friend class TestDesk;
  struct Next {
    std::optional<Question> kind;  // none: by hand
    int answer = 0;
    std::function<void(::fv::Dialog)> user;
  };
  std::deque<Next> next_;
  std::vector<Asked> asked_;
  bool cancelsOthers_ = false;
  std::function<void(::fv::Dialog)> userOfOthers_;
  Answers* previous_;
};

// Told what is wrong. Once it is set no question waits for a user any more, in the whole process.
void setAnswerFailure(std::function<void(const std::string& what)> failed);

}  // namespace fv
