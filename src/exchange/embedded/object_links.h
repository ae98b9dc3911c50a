// Objects on the page that show a file which stands elsewhere.
#pragma once

namespace fv {

struct FileHooks;

void connectObjectLinks(FileHooks& files);

}  // namespace fv
