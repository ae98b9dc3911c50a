/*
 * Asks the questions of a print job, starts the document and lets drawCatalogue fill it. Printing
 * goes from the printer dialog through the options of a reference, where that mode is on, to a
 * file name for printers that write files; giving up at one of them ends the job before a document
 * exists. Printing and preview meet in draw(), which finishes or aborts the document and reports
 * failures. The printer and the reference options stay in the session for the next job.
 */
#include "companions/catalogue_printing.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "companions/browser_state.h"
#include "companions/catalogue.h"
#include "companions/gallery.h"
#include "companions/picture_places.h"
#include "platform/desktop/desktop.h"
#include "platform/desktop/dialogs/file_chooser.h"
#include "platform/desktop/dialogs/printer_chooser.h"
#include "platform/graphics/paper/pdf_document.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_texts.h"
#include "shared/number_of.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv::companions {

namespace {

struct PrintingState {
  PrinterChoice printer;
  CatalogueOptions reference;  // counts on from job to job
};
PrintingState& state() { return session().part<PrintingState>(); }

// Printer and paper, and which categories where the dialog asks.
struct PrintDialog : DialogListener {
  enum Item : int { All = 1060, Selected = 1061 };

  bool opening(Dialog dialog) override {
    chooser.opening(dialog, state().printer);
    return true;
  }
  void command(Dialog dialog, int id, int notification) override {
    chooser.command(dialog, id, notification);
    if (id == DialogOk && notification == Clicked) {
      // Taken on OK only, so giving up leaves the earlier printer in place, and before the base
      // class handles the button.
      state().printer = chooser.choice();
      all = dialog.checkedRadio(All, Selected) == All;
    }
    DialogListener::command(dialog, id, notification);
  }

  PrinterChooser chooser;
  bool all = false;
};

struct ReferenceDialog : DialogListener {
  enum Item : int { Start = 10, Pages = 20, Footer = 30 };

  bool opening(Dialog dialog) override {
    const CatalogueOptions& now = state().reference;
    dialog.item(Start).setText(std::to_string(now.startPage));
    dialog.item(Pages).setText(std::to_string(now.pages));
    // An emptied footer is printed empty, but the next dialog offers the standard text again.
    dialog.item(Footer).setText(now.footer.empty() ? LoadStringRes(StringId::ClipReference) : now.footer);
    return true;
  }
  void command(Dialog dialog, int id, int notification) override {
    if (id == DialogOk && notification == Clicked) {
      constexpr int MostPages = 9999;
      CatalogueOptions& now = state().reference;
      // atoi gives 0 for text that is no number: "abc" starts at page 1, and as a count of pages
      // it means no limit.
      now.startPage = std::clamp(std::atoi(dialog.item(Start).text().c_str()), 1, MostPages);
      now.pages = std::clamp(std::atoi(dialog.item(Pages).text().c_str()), 0, MostPages);
      now.footer = dialog.item(Footer).text();
    }
    DialogListener::command(dialog, id, notification);
  }
};

int run(DialogId dialog, DialogListener& listener) {
  return runDialog(browserState().window, describeDialog(numberOf(dialog)), listener);
}

// None: the user gave up.
std::optional<CatalogueOptions> optionsFor(bool all) {
  const int category = all ? -1 : gallery().category;
  if (!browserState().referencePrint) return CatalogueOptions{.category = category};
  ReferenceDialog dialog;
  if (run(DialogId::ClipExtendedPrint, dialog) != DialogOk) return std::nullopt;
  // A copy, as category and mode belong to this job, while state() keeps what the dialog asks for.
  CatalogueOptions options = state().reference;
  options.category = category;
  options.reference = true;
  return options;
}

// The sheet as it leaves the printer, with the margins that this one keeps free.
PrintJob jobFor(const PrinterChoice& choice) {
  const Printer printer = printerDetails(choice.printer);
  const auto [paper, format] = sheetOf(printer, choice);
  PrintJob job;
  job.printer = printer.name;
  job.title = galleryName();
  job.paper = paper;
  job.format = format;
  return job;
}

bool draw(PageDocument& document, const CatalogueOptions& options) {
  const BusyScope busy;
  const CatalogueResult result = drawCatalogue(document, options);
  // Set also when the job stopped early, then to the page that was not ended. Previews come
  // through here too and move the start on.
  state().reference.startPage = options.reference ? result.nextPage : state().reference.startPage;
  if (result.finished && document.finish()) return true;
  // Giving up is no failure and brings no box. The failure is read before abort() ends the
  // document.
  const bool failed = document.failure() != PageFailure::None && document.failure() != PageFailure::Cancelled;
  document.abort();
  if (failed) showBox(StringId::ClipCannotPrint, BoxWarning);
  return false;
}

std::string fileForPages() {
  FileRequest request;
  request.saving = true;
  request.name = galleryName() + ".pdf";
  request.folder = preference("LastFileDir");
  request.extension = "pdf";
  request.types = {{"PDF (*.pdf)", "*.pdf"}};
  return chooseFile(browserState().window, request);
}

}  // namespace

void printCatalogue() {
  PrintDialog dialog;
  if (run(DialogId::ClipPrint, dialog) != DialogOk) return;
  const std::optional<CatalogueOptions> options = optionsFor(dialog.all);
  if (!options) return;
  PrintJob job = jobFor(state().printer);
  // Such a printer gets its pages as PDF in a file that the user names; no name means giving up.
  if (printerDetails(state().printer.printer).toFile) {
    job.outputFile = fileForPages();
    job.language = PageLanguage::Pdf;
    if (job.outputFile.empty()) return;
  }
  PageFailure failure = PageFailure::None;
  const std::unique_ptr<PageDocument> document = startPrintJob(job, failure);
  if (document) {
    draw(*document, *options);
  } else {
    showBox(StringId::ClipCannotPrint, BoxWarning);
  }
}

void previewCatalogue() {
  const std::optional<CatalogueOptions> options = optionsFor(false);
  const std::string path = MakeTempFileNameLike(galleryName(), "pdf");
  if (!options || path.empty()) return;
  // The document is a temporary that lives until the whole condition is worked out, so the viewer
  // is called before it is destroyed. The file has to be complete through finish() in draw(), not
  // through the destructor.
  if (draw(*makePdfDocument(path, jobFor(state().printer).format, galleryName()), *options) && !openAddress(path))
    showBox(galleryText(StringId::ClipNoViewer, path), BoxInformation);
}

void choosePrinter() {
  PrintDialog dialog;
  // The answer is not needed: the dialog itself puts the printer into state() on OK.
  run(DialogId::PrintSettings, dialog);
}

}  // namespace fv::companions
