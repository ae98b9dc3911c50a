// The lists of printers and papers in a dialog, with the choice of upright or wide sheets and of color. The dialog's
// listener hands on its events and adds what else the dialog has.
#pragma once

#include <string>

#include "platform/desktop/dialogs/dialog.h"
#include "platform/desktop/printers.h"

namespace fv {

struct PrinterChoice {
  std::string printer;  // empty: the default one
  std::string paper;    // as the print service calls it; empty: the one that suits the pages
  bool landscape = false;
  bool color = true;
  friend bool operator==(const PrinterChoice&, const PrinterChoice&) = default;
};

std::string paperText(const PrinterPaper& paper);  // for people

// The paper that was chosen. Else the printer's usual one, or where pages of that size in points don't lie on it,
// either way round, the smallest on which they do. Null when the printer names no papers.
const PrinterPaper* paperOf(const Printer& printer, const PrinterChoice& choice, PointF page = {});

// As the job's sheets are read.
struct PrinterSheet {
  std::string paper;
  PageFormat format;
};
PrinterSheet sheetOf(const Printer& printer, const PrinterChoice& choice, PointF page = {});

class PrinterChooser {
 public:
  enum Item : int { Color = 1042, Tall = 1056, Wide = 1057, Papers = 1137, Printers = 1139 };

  // The pages for which the paper is.
  void opening(Dialog dialog, const PrinterChoice& choice, PointF page = {});
  // True when the choice has changed.
  bool command(Dialog dialog, int id, int notification);

  const PrinterChoice& choice() const { return choice_; }
  const Printer& printer() const { return printer_; }  // without a name, when there is none

 private:
  void showPrinter(Dialog dialog);

  PrinterChoice choice_;
  PointF page_;
  Printer printer_;
  std::vector<std::string> names_;
};

}  // namespace fv
