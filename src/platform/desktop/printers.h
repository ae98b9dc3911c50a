// The queues of the desktop's print service, what their printers can do, and jobs for them.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/paper/page_document.h"

namespace fv {

struct PrinterPaper {
  std::string name;  // as the print service calls it, for a job's request
  double width = 0;  // points, upright
  double height = 0;
  RectF margins = {0, 0, 0, 0};
};

struct Printer {
  std::string name;
  std::string description;
  std::string port;
  bool isDefault = false;
  bool color = true;
  bool takesPostScript = false;
  bool toFile = false;  // the file that stands in for a printer where there is none
  std::vector<PrinterPaper> papers;
  int defaultPaper = -1;  // place in papers
  double dotsPerInch = 600;
};

// The paper of that file which has the size of the page.
inline constexpr std::string_view PageAsPaper = "page";

// Names and defaults of all queues; asking one for its papers may take a moment, which printerDetails does. Never
// empty: without a queue there is the file.
std::vector<Printer> installedPrinters();
Printer printerDetails(const std::string& name);  // without a name, when there is no such queue

enum class PageLanguage { PostScript, Pdf };

struct PrintJob {
  std::string printer;     // empty: the default queue
  std::string outputFile;  // writes this file and asks no printer
  PageLanguage language = PageLanguage::PostScript;
  std::string title;
  PageFormat format;
  std::string paper;  // name of a PrinterPaper
  int copies = 1;     // made by the printer
  bool collate = true;
};

// The document whose finish sends the job; none when it cannot begin, with the reason in failure.
std::unique_ptr<PageDocument> startPrintJob(const PrintJob& job, PageFailure& failure);

}  // namespace fv
