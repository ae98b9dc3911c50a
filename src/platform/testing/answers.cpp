#include "platform/testing/answers.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "platform/desktop/answer_desk.h"
#include "platform/desktop/dialogs/dialog.h"

namespace fv {
namespace {

// What stands in place of the user; no program has it.
Answers* current = nullptr;

std::function<void(const std::string&)>& failure() {
  static std::function<void(const std::string&)> failed;
  return failed;
}

void fail(const std::string& what) {
  if (failure()) return failure()(what);
  std::fprintf(stderr, "%s\n", what.c_str());
  std::abort();
}

std::string describe(const Asked& asked) {
  constexpr const char* kinds[] = {"message box", "dialog", "pop-up menu"};
  std::string text = kinds[int(asked.kind)];
  if (asked.kind == Question::Dialog) text += " " + std::to_string(asked.type);
  return text + " \"" + asked.caption + "\"" + (asked.text.empty() ? "" : ": " + asked.text);
}

}  // namespace

// None: nobody stands in for the user here. An empty kind: this question is for a Player.
class TestDesk : public AnswerDesk {
 public:
  std::optional<BoxAnswer> box(const MessageBox& box) override;
  std::optional<int> menu(const std::vector<int>& commands) override;
  std::optional<std::function<void(::fv::Dialog)>> dialog(int id, const std::string& caption) override;

 private:
  static std::optional<Answers::Next> take(Asked asked);
};

static void sitDown() {
  static TestDesk desk;
  setAnswerDesk(desk);
}

Answers::Answers() : previous_(std::exchange(current, this)) { sitDown(); }

Answers::~Answers() {
  current = previous_;
  if (!next_.empty()) fail(std::to_string(next_.size()) + " answers that nobody asked for");
}

Answers& Answers::box(BoxAnswer answer) {
  next_.push_back({Question::Box, int(answer), {}});
  return *this;
}

Answers& Answers::dialog(std::function<void(::fv::Dialog)> user) {
  next_.push_back({Question::Dialog, 0, std::move(user)});
  return *this;
}

Answers& Answers::menu(int command) {
  next_.push_back({Question::Menu, command, {}});
  return *this;
}

Answers& Answers::byHand() {
  next_.push_back({});
  return *this;
}

Answers& Answers::cancelOthers(std::function<void(::fv::Dialog)> user) {
  cancelsOthers_ = true;
  userOfOthers_ = std::move(user);
  return *this;
}

void setAnswerFailure(std::function<void(const std::string& what)> failed) {
  failure() = std::move(failed);
  sitDown();
}

std::optional<Answers::Next> TestDesk::take(Asked asked) {
  if (!current && !failure()) return std::nullopt;
  Answers::Next next{asked.kind, -1, {}};
  if (!current || current->next_.empty()) {
    if (!current || !current->cancelsOthers_) fail("no answer to the " + describe(asked));
    if (current) next.user = current->userOfOthers_;
  } else if (current->next_.front().kind.value_or(asked.kind) != asked.kind) {
    fail("the next answer does not fit the " + describe(asked));
  } else {
    next = std::move(current->next_.front());
    current->next_.pop_front();
  }
  asked.answer = next.answer;
  if (current) current->asked_.push_back(std::move(asked));
  return next;
}

std::optional<BoxAnswer> TestDesk::box(const MessageBox& box) {
  const auto next = take({Question::Box, box.text, box.caption, box.type});
  if (!next || !next->kind) return std::nullopt;
  const std::vector<BoxAnswer> answers = boxAnswers(box.type);
  if (std::ranges::find(answers, BoxAnswer(next->answer)) != answers.end()) return BoxAnswer(next->answer);
  if (next->answer >= 0) fail("the box has no button for the answer: " + box.text);
  return closedAnswer(box.type);
}

std::optional<int> TestDesk::menu(const std::vector<int>& commands) {
  const auto next = take({Question::Menu, {}, {}});
  if (!next || !next->kind) return std::nullopt;
  if (next->answer <= 0) return 0;
  if (std::ranges::find(commands, next->answer) != commands.end()) return next->answer;
  fail("the pop-up menu does not offer command " + std::to_string(next->answer));
  return 0;
}

std::optional<std::function<void(::fv::Dialog)>> TestDesk::dialog(int id, const std::string& caption) {
  auto next = take({Question::Dialog, {}, caption, unsigned(id)});
  if (!next || !next->kind) return std::nullopt;
  return std::move(next->user);
}

}  // namespace fv
