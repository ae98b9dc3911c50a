// The publication as a site: in the browser, on the way to a server, or in a folder.
#pragma once

namespace fv {

enum class PublishMode { Preview = 1, ToWeb = 2, ToFolder = 3 };
void PublishWebSite(PublishMode mode);

void addPublishCommands();

}  // namespace fv
