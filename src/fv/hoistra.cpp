// What the shared library Hoistra exports, for programs in any language.
#include <clocale>
#include <optional>
#include <string>

#include "ftppublish/ftp_publishing.h"
#include "platform/desktop/application.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/session.h"

namespace fv::ftppublish {
namespace {

// Windows and state for a caller that has none of ours. It finds its locale as it was.
class OwnProgram {
 public:
  OwnProgram() : application_(count_, arguments_) {}
  ~OwnProgram() {
    handleWaitingEvents();  // windows that were closed at the very end
    std::setlocale(LC_ALL, locale_.c_str());
  }

 private:
  std::string locale_ = std::setlocale(LC_ALL, nullptr);
  char name_[8] = "Hoistra";
  char* arguments_[2] = {name_, nullptr};
  int count_ = 1;
  Application application_;
  Session session_;
};

template <class Call>
int inProgram(Call&& call) {
  if (Application::isRunning()) return call();
  if (!Application::canStart()) return 0;
  const OwnProgram program;
  return call();
}

std::string textOrNothing(const char* text) { return text ? text : ""; }

}  // namespace
}  // namespace fv::ftppublish

extern "C" {

int DoFtpCopy(const char* folder, const char* callerKey) {
  using namespace fv::ftppublish;
  return inProgram([&] { return DoFtpCopy(textOrNothing(folder), textOrNothing(callerKey)); });
}

int DoFtpMaintain(const char* callerKey) {
  using namespace fv::ftppublish;
  return inProgram([&] { return DoFtpMaintain(textOrNothing(callerKey)); });
}
}
