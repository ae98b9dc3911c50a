#include "platform/desktop/desktop.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QApplication>
#include <QProcess>
#include <QStandardPaths>
#include <algorithm>
#include <fstream>

#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/files/clock.h"

namespace fv {

struct ProcessState {
  pid_t id = 0;
  bool ended = false;
  int exitCode = -1;

  void look() {
    int status = 0;
    if (ended || ::waitpid(id, &status, WNOHANG) == 0) return;
    ended = true;
    if (WIFEXITED(status)) exitCode = WEXITSTATUS(status);
  }
};

namespace {

// The system keeps an ended program's entry until somebody asks for its result; here, for those whose handles are gone.
void forgetEnded(const std::shared_ptr<ProcessState>& started) {
  static std::vector<std::shared_ptr<ProcessState>> all;
  std::erase_if(all, [](const auto& process) {
    process->look();
    return process->ended;
  });
  all.push_back(started);
}

bool sleeps(pid_t id) {
  std::ifstream file("/proc/" + std::to_string(id) + "/stat");
  const std::string text{std::istreambuf_iterator<char>(file), {}};
  const std::size_t name = text.rfind(')');  // the name before it may hold anything
  return name != std::string::npos && name + 2 < text.size() && text[name + 2] == 'S';
}

}  // namespace

Process Process::start(const std::string& program, const std::vector<std::string>& arguments,
                       const std::string& folder) {
  std::vector<char*> words{const_cast<char*>(program.c_str())};
  for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
  words.push_back(nullptr);

  posix_spawn_file_actions_t actions;
  posix_spawnattr_t attributes;
  posix_spawn_file_actions_init(&actions);
  posix_spawnattr_init(&attributes);
  if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
  sigset_t none;
  sigemptyset(&none);
  posix_spawnattr_setsigmask(&attributes, &none);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSID);
  auto state = std::make_shared<ProcessState>();
  const int error = ::posix_spawnp(&state->id, program.c_str(), &actions, &attributes, words.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  posix_spawnattr_destroy(&attributes);

  Process process;
  if (error != 0) return process;
  forgetEnded(state);
  process.state_ = std::move(state);
  return process;
}

bool Process::isRunning() const {
  if (!state_) return false;
  state_->look();
  return !state_->ended;
}

int Process::exitCode() const { return isRunning() || !state_ ? -1 : state_->exitCode; }

void Process::stop() const {
  if (isRunning()) ::kill(state_->id, SIGTERM);
}

bool Process::waitForEnd(int milliseconds) const {
  return waitForWorld([this] { return !isRunning(); }, milliseconds);
}

bool Process::waitForIdle(int milliseconds) const {
  constexpr int Looks = 3;
  constexpr int BetweenLooks = 100;
  std::int64_t nextLook = 0;
  int asleep = 0;
  const auto idle = [&] {
    if (!isRunning()) return true;
    const std::int64_t now = systemClock().milliseconds();
    if (now < nextLook) return false;
    nextLook = now + BetweenLooks;
    asleep = sleeps(state_->id) ? asleep + 1 : 0;
    return asleep == Looks;
  };
  return waitForWorld(idle, milliseconds);
}

bool openAddress(std::string_view address) {
  return !address.empty() && address[0] != '-' && bool(Process::start("xdg-open", {std::string(address)}));
}

bool isInstalled(const std::string& program) {
  return !QStandardPaths::findExecutable(QString::fromStdString(program)).isEmpty();
}

bool canOpenHtml() {
  if (!isInstalled("xdg-open")) return false;
  QProcess question;
  question.start("xdg-mime", {"query", "default", "text/html"});
  return question.waitForFinished(2000) && !question.readAllStandardOutput().trimmed().isEmpty();
}

void beep() { QApplication::beep(); }

bool isDialogWaiting() { return QApplication::activeModalWidget() != nullptr; }

}  // namespace fv
