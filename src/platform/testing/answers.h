// Answers to message boxes, choosers, pop-up menus and dialogs, in the order in which they will be asked. While a test
// runs, nothing waits for a user: a question without an answer is a failure.
#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/message_box.h"

namespace fv {

class Dialog;

enum class Question { Box, Dialog, File, Menu };

// What was asked.
struct Asked {
  Question kind = Question::Box;
  std::string text;
  std::string caption;
  unsigned type = 0;  // of a box; the number of a dialog
  int answer = 0;
};

class Answers {
 public:
  // Answers from now on, until it is destroyed; then the one before does again.
  Answers();
  ~Answers();
  Answers(const Answers&) = delete;
  Answers& operator=(const Answers&) = delete;

  Answers& box(BoxAnswer answer);
  // Works on the open dialog like a user, and closes it in the end.
  Answers& dialog(std::function<void(::fv::Dialog)> user);
  // The command chosen in a pop-up menu; 0 closes it.
  Answers& menu(int command);

  const std::vector<Asked>& asked() const { return asked_; }
  const Asked& last() const { return asked_.back(); }
  std::size_t left() const { return next_.size(); }

 private:
  friend struct AnswerDesk;
  struct Next {
    Question kind;
    int answer = 0;
    std::function<void(::fv::Dialog)> user;
  };
  std::deque<Next> next_;
  std::vector<Asked> asked_;
  Answers* previous_;
};

// Told of each question without an answer and of each answer of another kind. Once set, no box waits for a user any
// more.
void setUnansweredHandler(std::function<void(const std::string& question)> failed);

// The other side, for whoever asks: none when a user sits in front of the program.
struct AnswerDesk {
  static bool active();
  static std::optional<int> box(const MessageBox& box);
  static std::optional<int> menu();
  // The user of the next dialog; an empty one when the answer is missing, and then the dialog is cancelled.
  static std::optional<std::function<void(::fv::Dialog)>> dialog(int id, const std::string& caption);
};

}  // namespace fv
