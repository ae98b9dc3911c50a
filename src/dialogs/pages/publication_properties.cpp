#include "dialogs/pages/publication_properties.h"

#include <cstdlib>

#include "docfile/records/element_names.h"
#include "docfile/streams/summary_info.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "model/doors.h"
#include "model/publication.h"
#include "shared/dialog_ids.h"
#include "text/doors.h"
#include "text/flow/page_fields.h"
#include "text/flow/reflow_queue.h"

namespace fv {

enum Statistic : int { Created = 121, Saved = 122, Printed = 123, PageCount = 124, LastSavedBy = 125, Revision = 126 };

static constexpr std::pair<int, std::optional<std::string> SummaryInfo::*> Texts[] = {{110, &SummaryInfo::title},
                                                                                      {111, &SummaryInfo::subject},
                                                                                      {112, &SummaryInfo::author},
                                                                                      {113, &SummaryInfo::keywords},
                                                                                      {114, &SummaryInfo::comments}};

static SummaryInfo summaryOfPublication() {
  SummaryInfo info;
  const Storage& root = workingStorages(*openPublication()).root;
  if (root) ReadSummaryInfo(root, info);
  return info;
}

// ---- Summary

static bool openSummary(const Dialog& page) {
  const SummaryInfo info = summaryOfPublication();
  for (const auto& [field, text] : Texts) page.item(field).setText((info.*text).value_or(""));
  return true;
}

static int applySummary(const Dialog& page, int notification) {
  if (notification != PageApply) return 0;
  SummaryInfo info = summaryOfPublication();
  bool changed = false;
  for (const auto& [field, text] : Texts) {
    const std::string typed = page.item(field).text();
    changed |= typed != (info.*text).value_or("");
    info.*text = typed;
  }
  Storage& root = workingStorages(*openPublication()).root;
  if (!changed || !root || writeSummary(root, info) != FileError::None) return 0;
  MarkModified();
  refreshFieldsInView(AllFields);
  RunPendingReflow(ViewUpdate::Now);
  return 0;
}

// ---- Statistics

static std::string dateAndTime(FileTime time) {
  if (time == 0) return {};
  const LocalTime local = timeOfFile(time);
  return formatDate(local, DateStyle::Long) + "  " + formatTime(local, false);
}

static bool openStatistics(const Dialog& page) {
  const SummaryInfo info = summaryOfPublication();
  const std::string revision = info.revision.value_or("");
  page.item(Created).setText(dateAndTime(info.created));
  page.item(Saved).setText(dateAndTime(info.lastSaved));
  page.item(Printed).setText(dateAndTime(info.lastPrinted));
  page.item(PageCount).setText(std::to_string(openPublication()->pages.pageCount()));
  page.item(LastSavedBy).setText(info.lastAuthor.value_or(""));
  page.item(Revision).setText(std::atoi(revision.c_str()) == 0 ? "1" : revision);
  return true;
}

void registerPublicationProperties() {
  registerDialogs({DialogId::SummaryPage}, {.opening = openSummary, .page = applySummary});
  registerDialogs({DialogId::StatisticsPage}, {.opening = openStatistics});
}

}  // namespace fv
