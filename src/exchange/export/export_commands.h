// File > Export as Picture, and the picture of a publication that its file brings along.
#pragma once

namespace fv {

struct FileHooks;

void addExportCommands();
void connectPagePreview(FileHooks& hooks);

}  // namespace fv
