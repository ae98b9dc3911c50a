#include "exchange/print_file.h"

#include "exchange/file_dialog.h"
#include "model/publication.h"
#include "shared/paths.h"

namespace fv {

namespace {
// The ending of the name says what is written, so there are no types to choose from.
class WithoutTypes : public FileListener {
  bool opening(Dialog dialog) override {
    for (const int item : {int(ChooserTypeLabel), int(ChooserType)}) dialog.item(item).show(false);
    return true;
  }
};
}  // namespace

std::string ChoosePrintFileName() {
  WithoutTypes listener;
  FileRequest request = fileRequest(FileDialogKind::PrintToFile);
  request.extension = "pdf";
  if (const Publication* publication = openPublication()) {
    const std::string ending = GetFileExtension(publication->fileName);
    request.name = publication->name.substr(0, publication->name.size() - (ending.empty() ? 0 : ending.size() + 1));
    request.name += ".pdf";
  }
  const std::string path = runFileDialog(request, listener);
  if (!path.empty()) rememberFolder(WorkFolder::PrintFiles, path);
  return path;
}

}  // namespace fv
