// Pages and pictures that a site leaves behind when it is published again. Each page tells at its end which files this
// program wrote and what they held: a folder may have others that are called alike, and the user may have changed some.
#pragma once

#include <string>
#include <string_view>

namespace fv {

struct SiteFiles;

void findFormerFiles(SiteFiles& files);  // before any is written, so that pictures can stay as they are
// A comment for the end of a page that is otherwise complete.
std::string listOfOwnFiles(const SiteFiles& files, const std::string& name, std::string_view page);
// What was taken out of a site, or cropped off a photo, is not for whoever knows its old name. Pages go once all of the
// site is there, pictures when no page there, just above or just below shows them any more.
void removeFormerFiles(const SiteFiles& files, bool isWholeSite);

}  // namespace fv
