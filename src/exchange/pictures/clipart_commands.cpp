#include "exchange/pictures/clipart_commands.h"

#include "exchange/pictures/clipart_objects.h"
#include "frame/commands/command_table.h"
#include "frame/frame_hooks.h"
#include "frame/program/recent_files.h"
#include "frame/window/main_window.h"
#include "platform/desktop/desktop.h"
#include "platform/desktop/program_messages.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/clipart_browser.h"
#include "shared/command_ids.h"
#include "shared/message_boxes.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

struct ClipartLink {
  std::uint32_t browser = 0;  // its window; 0 until it has told
  Process process;
  std::string next;  // a gallery that was chosen while the browser was starting
  bool restores = false;
};
ClipartLink& link() { return session().part<ClipartLink>(); }

std::uint32_t ownWindow() { return mainWindowParts().window.number(); }

std::string nameOfGallery(int place) {
  const std::vector<ClipartGallery> galleries = clipartGalleries();
  return place >= 0 && place < int(galleries.size()) ? galleries[std::size_t(place)].name : std::string();
}

bool call(const std::string& gallery) {
  const BrowserMessage message = gallery.empty() ? BrowserMessage::Restore : BrowserMessage::Gallery;
  return sendToWindow(link().browser, int(message), gallery);
}

bool start(const std::string& gallery) {
  std::vector<std::string> arguments = {fillPattern("/VarloOwner=0x%x", {std::int64_t(ownWindow())})};
  if (!gallery.empty()) arguments.push_back(gallery);
  const std::string program = clipartBrowserPath();
  link() = {.process = program.empty() ? Process() : Process::start(program, arguments), .restores = gallery.empty()};
  if (link().process) return true;
  ShowMessageId(StringId::ComponentNotInstalledRun, BoxWarning);
  return false;
}

void greet() {
  ClipartLink& now = link();
  if (!now.next.empty() || now.restores) {
    call(now.next);
  } else {
    sendToWindow(now.browser, int(BrowserMessage::Refresh), {}, ownWindow());
  }
  now.next.clear();
  now.restores = false;
}

// The browser waits for the answer, so the work comes after it.
bool hearBrowser(int number, const std::string& text, std::uint32_t sender) {
  switch (OwnerMessage(number)) {
    case OwnerMessage::BrowserIsThere:
      link().browser = sender;
      post(greet);
      return true;
    case OwnerMessage::ObjectSaved:
      post([text] { clipartObjectSaved(text); });
      return true;
    case OwnerMessage::ObjectClosed:
      post([text] { clipartObjectClosed(text); });
      return true;
    default:
      return false;
  }
}

std::string menuText(int command) {
  return escapedForMenu(nameOfGallery(command - numberOf(CommandId::ClipartGallery1)));
}

}  // namespace

bool openClipart(int gallery) {
  ClipartLink& now = link();
  const std::string name = nameOfGallery(gallery);
  if (windowExists(now.browser)) return call(name);
  if (now.browser != 0 || !now.process.isRunning()) return start(name);
  now.next = name;
  return true;
}

void connectClipart(FrameHooks& hooks) {
  hooks.programMessage = hearBrowser;
  addCommands({{CommandId::ClipartGallery1,
                CommandId::ClipartGallery10,
                [](int command) { openClipart(command - numberOf(CommandId::ClipartGallery1)); },
                {.needs = &MenuFacts::clipartBrowser, .text = menuText}}});
}

}  // namespace fv
