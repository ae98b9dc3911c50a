// One row for each command: what it runs, what it needs to be chosen, how its item looks and what is to be done around
// it. The dispatcher, the menus and the bars read it. Every folder adds the rows of its own subject when the program
// starts.
#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <type_traits>
#include <vector>

#include "frame/commands/selection_menus.h"
#include "shared/number_of.h"

namespace fv {

enum class CommandId : int;
enum class DialogId : int;

// Takes procedures that ask for nothing, for the command, or also for the kind of object that it is to change.
template <class Result>
class CommandProcedure {
 public:
  CommandProcedure(std::nullptr_t = nullptr) {}
  template <class Procedure>
  CommandProcedure(Procedure procedure) {
    if constexpr (requires { procedure.isServed(); }) isServed_ = [procedure] { return procedure.isServed(); };
    procedure_ = [procedure = std::move(procedure)](int command, ObjectKindCode target) {
      if constexpr (std::is_invocable_v<const Procedure&>) {
        return static_cast<Result>(procedure());
      } else if constexpr (std::is_invocable_v<const Procedure&, int>) {
        return static_cast<Result>(procedure(command));
      } else {
        return static_cast<Result>(procedure(command, target));
      }
    };
  }

  explicit operator bool() const { return bool(procedure_); }
  Result operator()(int command, ObjectKindCode target) const { return procedure_(command, target); }
  bool isServed() const { return procedure_ && (!isServed_ || isServed_()); }  // or it could only say that it is not

 private:
  std::function<bool()> isServed_;
  std::function<Result(int command, ObjectKindCode target)> procedure_;
};

// A fact of the selection or the program, or a question about all facts.
class CommandNeeds {
 public:
  CommandNeeds() = default;
  template <class Question>
  CommandNeeds(Question question) {
    question_ = [question](const MenuFacts& facts, ObjectKindCode target) -> bool {
      if constexpr (std::is_invocable_v<Question, const SelectionFacts&>) {
        return std::invoke(question, facts.selection);
      } else if constexpr (std::is_invocable_v<Question, const MenuFacts&>) {
        return std::invoke(question, facts);
      } else {
        return question(facts, target);
      }
    };
  }

  bool areMet(const MenuFacts& facts, ObjectKindCode target) const { return !question_ || question_(facts, target); }

 private:
  std::function<bool(const MenuFacts& facts, ObjectKindCode target)> question_;
};

// Those that show the values of a kind of object, or a single one.
enum class BarControls { OfLines = 100, OfFills = 200, TextSizes = 600, OfText = 1000, OfPictures = 2000 };

struct CommandRules {
  CommandNeeds needs;  // beside an open publication
  CommandProcedure<bool> checked;
  CommandProcedure<std::string> text;  // of an item that reads differently at times; else that of commands.tsv
  std::vector<BarControls> refreshes;

  bool withoutPublication = false;  // can be chosen while none is open
  bool changesObject = false;       // which must not be locked
  bool endsEdit = false;            // what is being edited is taken over first, and gone on with afterwards
  bool keepsPreview = false;        // leaves alone what is printed, so the print preview may stay
  bool leavesMasterPage = false;
  bool keepsDrag = false;
  bool keepsInPlace = false;  // an embedded object goes on being edited in its place
};

// In place of the procedure of a command that is not available yet.
inline constexpr std::nullptr_t NotAvailable = nullptr;

// One command, or all from the first to the last.
struct CommandEntry {
  int first;
  int last;
  CommandProcedure<void> run;
  CommandRules rules;

  CommandEntry(CommandId command, CommandProcedure<void> run = NotAvailable, CommandRules rules = {})
      : CommandEntry(command, command, std::move(run), std::move(rules)) {}
  CommandEntry(CommandId first, CommandId last, CommandProcedure<void> run = NotAvailable, CommandRules rules = {})
      : first(numberOf(first)), last(numberOf(last)), run(std::move(run)), rules(std::move(rules)) {}
};

// A command has one row. One with a procedure takes the place of that which says that the command is not available.
void addCommands(std::initializer_list<CommandEntry> entries);
const CommandEntry* findCommand(int command);  // none: no such command

// Procedures that only open a dialog, or a property sheet or wizard at one of its pages. Nobody may serve it yet.
struct DialogOpener {
  DialogId dialog;
  void operator()() const;
  bool isServed() const;
};
struct SheetOpener {
  int sheet, page;
  void operator()() const;
  bool isServed() const;
};
inline DialogOpener opensDialog(DialogId dialog) { return {dialog}; }
inline SheetOpener opensSheet(int sheet, int page = 0) { return {sheet, page}; }

void sayNotAvailable(int command);

// Without what the dispatcher does around it.
void runCommand(int command);

}  // namespace fv
