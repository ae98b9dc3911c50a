// The page with which publications begin, and page sizes of the user's own, as the settings keep them.
#pragma once

#include <optional>
#include <vector>

#include "shared/page_sizes.h"
#include "shared/publishing_mode.h"

namespace fv {

struct ObjectList;
struct Publication;
struct ShownPage;

const char* pageSection(PublishingMode mode);  // of the settings

// Papers lie on their longer side when they are wide; those of the Web are as they are.
struct FirstPage {
  PageSizeEntry size;
  bool wide = false;
  friend bool operator==(const FirstPage&, const FirstPage&) = default;
};
FirstPage firstPage(PublishingMode mode);
void keepFirstPage(PublishingMode mode, FirstPage page);
void SavePageSettings(const ShownPage& shown);  // publications begin like this one from now on
std::optional<FirstPage>& firstPageAskedFor();  // instead of the one in the settings

void ReadPageDefaults(Publication& publication);  // size and margins of a new one
void layOutFirstColumns(ObjectList& page);        // of its first page

void readCustomPageSizes();
// Only what has changed since then: another program that runs has sizes of its own.
void SaveCustomPageSizes(const std::vector<PageSizeEntry>& before);

}  // namespace fv
