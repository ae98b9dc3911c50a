#include "frame/dialog_kit/dialog_registry.h"

#include <algorithm>
#include <list>
#include <unordered_map>
#include <utility>

#include "frame/dialog_kit/wizard_runner.h"
#include "model/tool_state.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/event_waits.h"
#include "shared/help_on_controls.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/resource_tables.h"
#include "shared/session.h"
#include "shared/system_services.h"
#include "textedit/looks/selection_reading.h"

namespace fv {

namespace {

class RegisteredDialogs : public DialogListener {
 public:
  bool opening(Dialog dialog) override;
  void command(Dialog dialog, int id, int notification) override;
  int page(Dialog page, int notification) override;
  bool step(Dialog dialog, int id, int steps) override;
  void scroll(Dialog dialog, int id, ScrollStep step, int position) override;
  void paint(Dialog dialog, int id, Surface& surface) override;
  bool mouse(Dialog dialog, const MouseEvent& event) override;
  void timer(Dialog dialog, int number) override;
  ControlHelp help(Dialog dialog, const std::vector<std::string>& words) override;
  void closed(Dialog dialog) override;
};

struct DialogRegistry {
  std::unordered_map<int, DialogHandlers> handlers;
  std::list<DialogDescriptor> open;  // the innermost last
  int prepared = 0;
  RegisteredDialogs listener;
};
DialogRegistry& registry() { return session().part<DialogRegistry>(); }

}  // namespace

void registerDialogs(std::initializer_list<DialogId> dialogs, const DialogHandlers& handlers) {
  for (const DialogId dialog : dialogs) registry().handlers[numberOf(dialog)] = handlers;
}

bool isDialogRegistered(int dialog) { return registry().handlers.contains(dialog); }

void prepareDescriptor(int dialog) { registry().prepared = dialog; }

int preparedDescriptor(int dialog) { return registry().prepared ? registry().prepared : dialog; }

bool hasOpenDialog() { return !registry().open.empty(); }

DialogDescriptor* descriptorOf(const Dialog& dialog) {
  std::list<DialogDescriptor>& open = registry().open;
  const auto found = std::ranges::find(open, dialog, &DialogDescriptor::dialog);
  return found == open.end() ? nullptr : &*found;
}

QuietDialog::QuietDialog(const Dialog& dialog) : dialog_(dialog) {
  if (DialogDescriptor* open = descriptorOf(dialog)) before_ = std::exchange(open->quiet, true);
}
QuietDialog::~QuietDialog() {
  if (DialogDescriptor* open = descriptorOf(dialog_)) open->quiet = before_;
}

static unsigned pageFlagsOf(int dialog, int tableFlags) {
  // The demos have a wizard of one page of their own, which is a page of the start too.
  const bool alone =
      dialog == numberOf(DialogId::StartupDemos) && toolState().currentCommandId == numberOf(CommandId::Demos);
  return unsigned(tableFlags) | (alone ? unsigned(WizardPageFlags::First) : 0u);
}

// The first event of a dialog may be any.
static DialogDescriptor& bound(const Dialog& dialog) {
  if (DialogDescriptor* descriptor = descriptorOf(dialog)) return *descriptor;
  DialogDescriptor descriptor{.id = preparedDescriptor(dialog.id()), .dialog = dialog};
  registry().prepared = 0;
  if (const DialogRow* row = findDialogRow(descriptor.id)) {
    descriptor.helpTopic = row->helpId;
    descriptor.pageFlags = pageFlagsOf(descriptor.id, row->pageFlags);
  }
  const auto handlers = registry().handlers.find(descriptor.id);
  if (handlers != registry().handlers.end()) descriptor.handlers = handlers->second;
  return registry().open.emplace_back(std::move(descriptor));
}

static void showHelp(const Dialog& dialog) {
  const int topic = bound(dialog).helpTopic;
  if (topic) ShowHelpTopic(HelpCommand::Topic, topic);
}

bool RegisteredDialogs::opening(Dialog dialog) {
  DialogDescriptor& descriptor = bound(dialog);
  dialog.item(HelpItem).show(hasHelpTopic(descriptor.helpTopic));
  const ReadingScope known;
  return !descriptor.handlers.opening || descriptor.handlers.opening(dialog);
}

void RegisteredDialogs::command(Dialog dialog, int id, int notification) {
  if (id == HelpItem && notification == Clicked) return showHelp(dialog);
  if (notification == Changed && bound(dialog).quiet) return;
  showWizardHint(dialog, id, notification);
  const auto& handler = bound(dialog).handlers.command;
  if (handler) return handler(dialog, id, notification);
  DialogListener::command(dialog, id, notification);
}

int RegisteredDialogs::page(Dialog page, int notification) {
  if (notification == PageHelp) return showHelp(page), 0;
  const auto& handler = bound(page).handlers.page;
  return finishPageStep(page, notification, handler ? handler(page, notification) : 0);
}

bool RegisteredDialogs::step(Dialog dialog, int id, int steps) {
  const auto& handler = bound(dialog).handlers.step;
  return handler && handler(dialog, id, steps);
}

void RegisteredDialogs::scroll(Dialog dialog, int id, ScrollStep step, int position) {
  const auto& handler = bound(dialog).handlers.scroll;
  if (handler) handler(dialog, id, step, position);
}

void RegisteredDialogs::paint(Dialog dialog, int id, Surface& surface) {
  const auto& handler = bound(dialog).handlers.paint;
  if (handler) handler(dialog, id, surface);
}

bool RegisteredDialogs::mouse(Dialog dialog, const MouseEvent& event) {
  const auto& handler = bound(dialog).handlers.mouse;
  return handler && handler(dialog, event);
}

void RegisteredDialogs::timer(Dialog dialog, int number) {
  const auto& handler = bound(dialog).handlers.timer;
  if (handler) handler(dialog, number);
}

ControlHelp RegisteredDialogs::help(Dialog dialog, const std::vector<std::string>& words) {
  return helpOnControl(bound(dialog).helpTopic, words);
}

void RegisteredDialogs::closed(Dialog dialog) {
  DialogDescriptor* descriptor = descriptorOf(dialog);
  if (descriptor && descriptor->handlers.closed) descriptor->handlers.closed(dialog);
  registry().open.remove_if([&](const DialogDescriptor& open) { return open.dialog == dialog; });
  FlushViewMouseMessages();
  UpdateCursorShape();
}

DialogListener& registeredDialogs() { return registry().listener; }

}  // namespace fv
