#include "drawing/printer_device.h"

#include <cmath>

#include "drawing/print_sheets.h"
#include "model/publication.h"
#include "shared/session.h"

namespace fv {

namespace {
struct HeldPrinter {
  std::optional<std::string> asked;
  Printer printer;
};
}  // namespace

const Printer& heldPrinter() {
  HeldPrinter& held = session().part<HeldPrinter>();
  const std::string& wanted = printState().printer.printer;
  if (held.asked != wanted) held = {wanted, printerDetails(wanted)};
  return held.printer;
}

void LoadDefaultPrinter() { session().part<HeldPrinter>().asked.reset(); }

Size publicationPageSize() {
  const ListDefaults page = GetListDefaults(nullptr);
  return {page.rect().width(), page.rect().height()};
}

static const PrinterPaper* chosenPaper(const Printer& printer) {
  for (const PrinterPaper& paper : printer.papers) {
    if (paper.name == printState().printer.paper) return &paper;
  }
  const bool known = printer.defaultPaper >= 0 && std::size_t(printer.defaultPaper) < printer.papers.size();
  return known ? &printer.papers[std::size_t(printer.defaultPaper)] : nullptr;
}

// As large as what is printed, with the marks around it.
static Size paperOfPage() {
  const PrintState& state = printState();
  Size size = publicationPageSize();
  if (state.has(PrintFlags::Booklet)) size.width *= 2;
  if (!state.has(PrintFlags::Thumbnails | PrintFlags::Tiles)) {
    size = {size.width * state.scale / 100, size.height * state.scale / 100};
  }
  const int marks = state.has(PrintFlags::CropMarks | PrintFlags::FileInformation) ? MarksMargin : 0;
  return {size.width + 2 * marks, size.height + 2 * marks};
}

JobPaper jobPaper() {
  constexpr double Twips = 20;  // to a point
  const PrinterChoice& choice = printState().printer;
  const Printer& printer = heldPrinter();
  JobPaper job;
  job.format.dotsPerInch = printer.dotsPerInch;
  job.format.color = printer.color && choice.color;
  const PrinterPaper* paper = chosenPaper(printer);
  if (paper && paper->name == PageAsPaper) {
    job.size = paperOfPage();
    job.format.width = job.size.width / Twips, job.format.height = job.size.height / Twips;
    return job;
  }
  if (paper) {
    job.name = paper->name;
    job.format.width = paper->width, job.format.height = paper->height, job.format.margins = paper->margins;
  }
  if (choice.landscape || printState().has(PrintFlags::Booklet)) {
    // The print service turns such a sheet either way.
    const RectF& m = job.format.margins;
    const double across = std::max(m.top, m.bottom), down = std::max(m.left, m.right);
    job.format.margins = {across, down, across, down};
    std::swap(job.format.width, job.format.height);
  }
  job.size = {int(std::lround(job.format.width * Twips)), int(std::lround(job.format.height * Twips))};
  return job;
}

PaperFit CheckPageFitsPaper() {
  constexpr int Tolerance = 20;  // twips
  const PrintState& state = printState();
  const Size paper = jobPaper().size;
  Size page = publicationPageSize();
  if (state.has(PrintFlags::Booklet)) page.width *= 2;
  const auto fits = [&](int margin) {
    const auto scaled = [&](int length) { return (length - Tolerance) * state.scale / 100 + 2 * margin; };
    return scaled(page.width) <= paper.width && scaled(page.height) <= paper.height;
  };
  if (!fits(0)) return PaperFit::TooSmall;
  const bool marks = state.has(PrintFlags::CropMarks | PrintFlags::FileInformation);
  return !marks || fits(MarksMargin) ? PaperFit::Fits : PaperFit::WithoutMarks;
}

}  // namespace fv
