// The wizard pages for templates: those of a category to choose from, and on the way what the chosen one asks for.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "dialogs/wizards/gallery.h"
#include "shared/publishing_mode.h"

namespace fv {

struct TemplateWizard {                  // what the pages of the start-up and the template wizard share
  std::optional<PublishingMode> wanted;  // on the first page; none: it was left out
  std::vector<std::string> categories;   // as the settings name them, from the top
  std::optional<GalleryList> remote;     // templates of a server, once its page has chosen them
  std::string opened;                    // this template stands in the place of the publication
  PublishingMode before{};               // the way of publishing until then
};

TemplateWizard& templateWizard();
void leaveTemplates();   // an untitled publication takes the template's place
void cancelTemplates();  // it comes later, and will be of the kind that the user had before

void showPublication(const std::string& path, MovingPicture& preview);
std::string descriptionOf(const std::string& path);
// In the place of the publication. The next page, or -1: the user knows why it can't be opened.
int openTemplateFile(const std::string& path);
int chooseTemplate(const std::string& name);  // the same with one of the category
int pageBehindChoices(int page);              // the next one for which the template has a choice

void registerTemplatePages();

}  // namespace fv
