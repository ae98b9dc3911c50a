// What each command does. Every folder adds the handlers of its own subject when the program starts.
#pragma once

#include <functional>
#include <initializer_list>
#include <type_traits>

#include "shared/number_of.h"

namespace fv {

enum class CommandId : int;
enum class DialogId : int;

// One command, or all from the first to the last, which the handler tells apart by their number.
struct CommandEntry {
  int first;
  int last;
  std::function<void(int command)> run;

  template <class Handler>
  CommandEntry(CommandId command, Handler handler) : CommandEntry(command, command, std::move(handler)) {}
  template <class Handler>
  CommandEntry(CommandId first, CommandId last, Handler handler) : first(numberOf(first)), last(numberOf(last)) {
    if constexpr (std::is_invocable_v<Handler, int>) {
      run = std::move(handler);
    } else {
      run = [handler = std::move(handler)](int) { handler(); };
    }
  }
};

// A command that is there already gets the new handler.
void addCommands(std::initializer_list<CommandEntry> entries);
bool hasCommand(int command);

// Handlers that only open a dialog, or a property sheet or wizard at one of its pages.
std::function<void()> opensDialog(DialogId dialog);
std::function<void()> opensSheet(int sheet, int page = 0);

// Tells the user when nobody serves a command that stands in a menu.
void runCommand(int command);

}  // namespace fv
