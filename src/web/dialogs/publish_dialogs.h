// What is asked before a site is written: its pages, their form and, for a folder, where they go.
#pragma once

#include "model/types.h"

namespace fv {

struct SiteSettings;
struct SiteFiles;

// As it was chosen last in this run.
struct WebPageRange {
  bool all = true;
  PageNumber first;
  PageNumber last;
};
WebPageRange& webPageRange();

SiteSettings& webSite();  // of the open publication
SiteFiles siteFiles();    // as it is set up there, without a folder

bool askWebPublishOptions();
std::string ChoosePublishFolder();  // empty: the user gave up

void registerPublishDialogs();

}  // namespace fv
