#include "frame/commands/accelerators.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <utility>
#include <vector>

#include "shared/command_ids.h"
#include "shared/resource_tables.h"
#include "shared/session.h"

namespace fv {
namespace {

struct Accelerator {
  Key key = Key::None;
  Modifiers modifiers;
  int command = 0;
};

struct Accelerators {
  std::vector<Accelerator> all;  // made at the first question
  AcceleratorTable table = AcceleratorTable::Program;
};

bool takeWord(std::string_view& text, std::string_view word) {
  if (!text.starts_with(word)) return false;
  text.remove_prefix(word.size());
  return true;
}

Key keyCalled(std::string_view name) {
  if (name == "Num +") return Key::KeypadPlus;
  if (name == "Num -") return Key::KeypadMinus;
  int number = 0;
  if (name.size() > 1 && name[0] == 'F' && std::from_chars(name.data() + 1, name.data() + name.size(), number).ptr)
    return Key(int(Key::F1) + number - 1);
  const bool plain = name.size() == 1 && ((name[0] >= 'A' && name[0] <= 'Z') || (name[0] >= '0' && name[0] <= '9'));
  return plain ? fv::keyOf(name[0]) : Key::None;
}

// Signs and the Delete key belong to the page view, which knows whether a text is being edited.
Accelerator readAccelerator(const CommandRow& row) {
  Accelerator accelerator{.command = row.command};
  std::string_view text = row.shortcut;
  accelerator.modifiers.control = takeWord(text, "Ctrl+");
  accelerator.modifiers.alt = takeWord(text, "Alt+");
  accelerator.modifiers.shift = takeWord(text, "Shift+");
  accelerator.key = keyCalled(text);
  return accelerator;
}

const std::vector<Accelerator>& accelerators() {
  std::vector<Accelerator>& all = session().part<Accelerators>().all;
  if (all.empty()) {
    for (const CommandRow& row : commandRows) {
      const Accelerator accelerator = readAccelerator(row);
      if (accelerator.key != Key::None) all.push_back(accelerator);
    }
  }
  return all;
}

}  // namespace

AcceleratorTable SetAcceleratorTable(AcceleratorTable table) {
  return std::exchange(session().part<Accelerators>().table, table);
}

static const Accelerator* findAccelerator(Key key, Modifiers modifiers) {
  const auto matches = [&](const Accelerator& a) { return a.key == key && a.modifiers == modifiers; };
  const auto found = std::ranges::find_if(accelerators(), matches);
  return found == accelerators().end() ? nullptr : &*found;
}

int FindAccelerator(const KeyEvent& key) {
  using enum CommandId;
  const Accelerator* found = findAccelerator(key.key, key.modifiers);
  // Some keyboards, such as the French, have their digits with Shift.
  const bool isDigit = key.key >= fv::keyOf('0') && key.key <= fv::keyOf('9');
  if (!found && isDigit && key.modifiers.shift) {
    Modifiers others = key.modifiers;
    others.shift = false;
    found = findAccelerator(key.key, others);
  }
  if (!found) return 0;
  static constexpr std::array WhileEmbedding{New, Open, Save, Print};
  const bool reachable = session().part<Accelerators>().table == AcceleratorTable::Program ||
                         std::ranges::find(WhileEmbedding, CommandId(found->command)) != WhileEmbedding.end();
  return reachable ? found->command : 0;
}

}  // namespace fv
