#include "shared/resource_tables.h"

#include <algorithm>

#include "platform/files/code_page.h"

namespace fv {

namespace {

template <class Row>
const Row* findRow(std::span<const Row> rows, int Row::*id, int wanted) {
  const auto row = std::ranges::lower_bound(rows, wanted, {}, id);
  return row != rows.end() && (*row).*id == wanted ? &*row : nullptr;
}

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// How a name fits a pattern: 2 word for word, 1 through "(any name)" or "%d", 0 not at all.
int fit(std::string_view pattern, std::string_view name) {
  int result = 2;
  while (!pattern.empty()) {
    std::size_t taken = 1;
    if (pattern.starts_with("%d")) {
      taken = std::ranges::find_if_not(name, isDigit) - name.begin();
      pattern.remove_prefix(2);
    } else if (pattern.front() == '(') {
      taken = std::min(name.find('\\'), name.size());
      pattern.remove_prefix(pattern.find(')') + 1);
    } else {
      if (name.empty() || lowerCase(name.front()) != lowerCase(pattern.front())) return 0;
      name.remove_prefix(1);
      pattern.remove_prefix(1);
      continue;
    }
    if (taken == 0) return 0;
    name.remove_prefix(taken);
    result = 1;
  }
  return name.empty() ? result : 0;
}

}  // namespace

const TextRow* findTextRow(int id) { return findRow(textRows, &TextRow::id, id); }

const CommandRow* findCommandRow(int command) { return findRow(commandRows, &CommandRow::command, command); }

const DialogRow* findDialogRow(int dialogId) { return findRow(dialogRows, &DialogRow::dialogId, dialogId); }

const TextRow* findDialogText(int dialogId) { return findRow(dialogTexts, &TextRow::id, dialogId); }

const HelpTopicRow* findHelpTopicRow(int topic) { return findRow(helpTopicRows, &HelpTopicRow::topic, topic); }

const ErrorRow* findErrorRow(int code) { return findRow(errorRows, &ErrorRow::code, code); }

const BarItemRow* findBarItemRow(int typeId) {
  const auto row = std::ranges::find(barItemRows, typeId, &BarItemRow::typeId);
  return row != barItemRows.end() ? &*row : nullptr;
}

const SettingRow* findSettingRow(std::string_view section, std::string_view key) {
  const SettingRow* best = nullptr;
  int bestFit = 0;
  for (const SettingRow& row : settingRows) {
    const int sectionFit = fit(row.section, section);
    const int keyFit = sectionFit ? fit(row.key, key) : 0;
    if (keyFit && sectionFit + keyFit > bestFit) {
      best = &row;
      bestFit = sectionFit + keyFit;
    }
  }
  return best;
}

}  // namespace fv
