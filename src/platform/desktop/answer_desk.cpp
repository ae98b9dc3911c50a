#include "platform/desktop/answer_desk.h"

namespace fv {

namespace {

struct User : AnswerDesk {
  std::optional<BoxAnswer> box(const MessageBox&) override { return std::nullopt; }
  std::optional<int> menu(const std::vector<int>&) override { return std::nullopt; }
  std::optional<std::function<void(Dialog)>> dialog(int, const std::string&) override { return std::nullopt; }
};

User user;
AnswerDesk* desk = &user;

}  // namespace

AnswerDesk& answerDesk() { return *desk; }

void setAnswerDesk(AnswerDesk& other) { desk = &other; }

}  // namespace fv
