// Whoever answers questions in place of the user. Nobody does in the program; tests put somebody there.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/dialogs/message_box.h"

namespace fv {

class Dialog;

// Each answers nothing when the question is for the user after all.
class AnswerDesk {
 public:
  virtual ~AnswerDesk() = default;
  virtual std::optional<BoxAnswer> box(const MessageBox& box) = 0;
  virtual std::optional<int> menu(const std::vector<int>& commands) = 0;
  // Works on the open dialog. Empty when it is to be cancelled.
  virtual std::optional<std::function<void(Dialog)>> dialog(int id, const std::string& caption) = 0;
};

AnswerDesk& answerDesk();
void setAnswerDesk(AnswerDesk& desk);

}  // namespace fv
