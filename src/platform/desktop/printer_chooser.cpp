#include "platform/desktop/printer_chooser.h"

#include <algorithm>
#include <cmath>

namespace fv {

// The print service says "iso_a4_210x297mm", old printers only "A4".
std::string paperText(const PrinterPaper& paper) {
  if (paper.name == PageAsPaper) return "Custom";
  std::string name = paper.name;
  const std::size_t first = name.find('_'), last = name.rfind('_');
  if (first != last) name = name.substr(first + 1, last - first - 1);
  std::ranges::replace(name, '-', ' ');
  if (!name.empty() && name[0] >= 'a' && name[0] <= 'z') name[0] += 'A' - 'a';
  const auto millimetres = [](double points) { return std::to_string(std::lround(points * 25.4 / 72)); };
  return name + " (" + millimetres(paper.width) + " x " + millimetres(paper.height) + " mm)";
}

void PrinterChooser::opening(Dialog dialog, const PrinterChoice& choice) {
  choice_ = choice;
  names_.clear();
  const Control list = dialog.item(Printers);
  list.clear();
  int index = -1;
  for (const Printer& printer : installedPrinters()) {
    if (printer.name == choice.printer || (index < 0 && printer.isDefault)) index = int(names_.size());
    names_.push_back(printer.name);
    list.add(printer.description.empty() ? printer.name : printer.description);
  }
  if (index < 0 && !names_.empty()) index = 0;
  list.select(index);
  list.enable(!names_.empty());
  choice_.printer = index < 0 ? std::string() : names_[std::size_t(index)];
  dialog.checkRadio(Tall, Wide, choice.landscape ? Wide : Tall);
  showPrinter(dialog);
}

void PrinterChooser::showPrinter(Dialog dialog) {
  printer_ = choice_.printer.empty() ? Printer() : printerDetails(choice_.printer);
  const Control papers = dialog.item(Papers);
  papers.clear();
  int index = printer_.defaultPaper;
  for (std::size_t i = 0; i < printer_.papers.size(); ++i) {
    papers.add(paperText(printer_.papers[i]));
    if (printer_.papers[i].name == choice_.paper) index = int(i);
  }
  papers.select(index);
  papers.enable(!printer_.papers.empty());
  // Another printer may lack the paper that was chosen before.
  const bool known = index >= 0 && std::size_t(index) < printer_.papers.size();
  choice_.paper = known ? printer_.papers[std::size_t(index)].name : std::string();
  const Control color = dialog.item(Color);
  color.enable(printer_.color);
  color.check(printer_.color && choice_.color);
}

bool PrinterChooser::command(Dialog dialog, int id, int notification) {
  const PrinterChoice before = choice_;
  const int index = notification == Chosen ? dialog.item(id).selected() : -1;
  if (id == Printers && index >= 0 && std::size_t(index) < names_.size()) {
    choice_.printer = names_[std::size_t(index)];
    showPrinter(dialog);
  } else if (id == Papers && index >= 0 && std::size_t(index) < printer_.papers.size()) {
    choice_.paper = printer_.papers[std::size_t(index)].name;
  } else if (notification == Clicked && (id == Tall || id == Wide)) {
    choice_.landscape = id == Wide;
  } else if (notification == Clicked && id == Color) {
    choice_.color = dialog.item(Color).checked() == 1;
  }
  return choice_ != before;
}

}  // namespace fv
