#include "platform/desktop/program_messages.h"

#include <poll.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <QSocketNotifier>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string>

#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/desktop/windows/qt_window.h"

namespace fv {

namespace {

constexpr int WindowBits = 10;  // the rest of a window's number names its process, which has at most 22 bits
constexpr int AnswerTime = 5000;

struct Message {
  std::uint32_t window = 0;
  std::int32_t number = 0;
  std::uint32_t sender = 0;
  std::uint32_t length = 0;
  char text[LongestMessage] = {};
};

class Socket {
 public:
  explicit Socket(int file) : file_(file) {}
  ~Socket() {
    if (file_ >= 0) ::close(file_);
  }
  Socket(const Socket&) = delete;
  Socket& operator=(const Socket&) = delete;
  int file() const { return file_; }

 private:
  int file_;
};

// Only this user may enter the folder, so whoever calls is one of his programs.
std::string folder() {
  const char* runtime = std::getenv("XDG_RUNTIME_DIR");
  const std::string path =
      runtime && *runtime ? std::string(runtime) + "/folvanta" : "/tmp/folvanta-" + std::to_string(::getuid());
  ::mkdir(path.c_str(), 0700);
  struct stat found {};
  const bool ours = ::lstat(path.c_str(), &found) == 0 && S_ISDIR(found.st_mode) && found.st_uid == ::getuid() &&
                    (found.st_mode & 077) == 0;
  return ours ? path : std::string();
}

bool setAddress(sockaddr_un& address, std::uint32_t process) {
  const std::string path = folder();
  address = {};
  address.sun_family = AF_UNIX;
  if (path.empty() || path.size() + 12 > sizeof address.sun_path) return false;
  std::strcpy(address.sun_path, (path + "/" + std::to_string(process)).c_str());
  return true;
}

int connected(std::uint32_t window) {
  sockaddr_un address;
  if (window == 0 || !setAddress(address, window >> WindowBits)) return -1;
  const int file = ::socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0);
  if (file >= 0 && ::connect(file, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0) return file;
  if (file >= 0) ::close(file);
  return -1;
}

// Takes the calls of other programs as long as this one runs.
class Receiver {
 public:
  Receiver() : listener_(::socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | SOCK_NONBLOCK, 0)) {
    if (!setAddress(address_, std::uint32_t(::getpid()))) return;
    ::unlink(address_.sun_path);  // of a process that had the number before
    if (::bind(listener_.file(), reinterpret_cast<sockaddr*>(&address_), sizeof address_) != 0) return;
    if (::listen(listener_.file(), 8) != 0) return;
    notifier_ = std::make_unique<QSocketNotifier>(listener_.file(), QSocketNotifier::Read);
    QObject::connect(notifier_.get(), &QSocketNotifier::activated, [this] { answer(); });
  }
  ~Receiver() {
    if (notifier_) ::unlink(address_.sun_path);
  }
  bool works() const { return notifier_ != nullptr; }

 private:
  void answer() {
    const Socket call(::accept4(listener_.file(), nullptr, nullptr, SOCK_CLOEXEC));
    Message message;
    pollfd ready{call.file(), POLLIN, 0};
    if (call.file() < 0 || ::poll(&ready, 1, 200) != 1) return;
    if (::recv(call.file(), &message, sizeof message, 0) != ssize_t(sizeof message)) return;
    const auto state = WindowState::of(windowOfNumber(message.window));
    char answer = state ? 1 : 0;
    if (state && message.number >= 0 && message.length <= LongestMessage) {
      const std::shared_ptr<const WindowHandlers> handlers = state->handlers;
      answer = handlers->message && handlers->message(message.number, {message.text, message.length}, message.sender);
    }
    ::send(call.file(), &answer, 1, MSG_NOSIGNAL);
  }

  Socket listener_;
  sockaddr_un address_{};
  std::unique_ptr<QSocketNotifier> notifier_;
};

std::unique_ptr<Receiver>& receiver() {
  static std::unique_ptr<Receiver> receiver;
  return receiver;
}

bool call(Message message, std::string_view text) {
  const Socket socket(connected(message.window));
  if (socket.file() < 0) return false;
  message.length = std::uint32_t(text.size());
  text.copy(message.text, text.size());
  if (::send(socket.file(), &message, sizeof message, MSG_NOSIGNAL) != ssize_t(sizeof message)) return false;
  // The other program may ask this one something before it answers.
  char answer = 0;
  const auto answered = [&] {
    const ssize_t got = ::recv(socket.file(), &answer, 1, MSG_DONTWAIT);
    return got >= 0 || errno != EAGAIN;
  };
  return waitForWorld(answered, AnswerTime) && answer == 1;
}

constexpr int IsThere = -1;

}  // namespace

std::uint32_t numberForWindow() {
  static std::uint32_t last = 0;
  if (!receiver()) receiver() = std::make_unique<Receiver>();
  if (!receiver()->works()) return 0;
  do last = (last + 1) % (1u << WindowBits);
  while (last == 0 || windowOfNumber(std::uint32_t(::getpid()) << WindowBits | last));
  return std::uint32_t(::getpid()) << WindowBits | last;
}

void stopMessages() { receiver().reset(); }

bool windowExists(std::uint32_t window) { return call({.window = window, .number = IsThere}, {}); }

bool sendToWindow(std::uint32_t window, int number, std::string_view text, std::uint32_t sender) {
  if (text.size() > LongestMessage || number < 0) return false;
  return call({.window = window, .number = number, .sender = sender}, text);
}

}  // namespace fv
