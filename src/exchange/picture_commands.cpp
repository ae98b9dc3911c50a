#include "exchange/picture_commands.h"

#include <algorithm>

#include "exchange/file_dialog.h"
#include "exchange/file_preview.h"
#include "exchange/graphic_types.h"
#include "exchange/picture_import.h"
#include "exchange/picture_previews.h"
#include "frame/command_table.h"
#include "frame/placement.h"
#include "model/object_geometry.h"
#include "shared/busy_cursor.h"
#include "shared/command_ids.h"
#include "shared/file_io.h"
#include "shared/message_boxes.h"
#include "shared/settings.h"
#include "shared/string_ids.h"

namespace fv {

// ---- The file

namespace {

constexpr const char *ImportOptions = "Import/Export Options", *LastType = "LastGraphicImport";

class PictureFileListener : public FileListener {
 public:
  const GraphicType* type() const { return type_; }

 private:
  bool opening(Dialog dialog) override {
    dialog_ = dialog;
    return true;
  }
  void selectionChanged(FileChooser& chooser) override { preview_.selectionChanged(dialog_, chooser.selected()); }
  void timer(Dialog dialog, int number) override { preview_.timer(dialog, number); }
  void paint(Dialog dialog, int id, Surface& surface) override { preview_.paint(dialog, id, surface); }

  // A file that is no picture keeps the dialog open. All files go on being offered to who saw all; else the next
  // dialog begins with files like this one.
  bool accepts(FileChooser& chooser) override {
    const GraphicType& chosen = graphicTypes(TypeList::Import)[std::size_t(chooser.type())];
    type_ = RecognizeGraphicType(chooser.path(), &chosen);
    if (!type_) {
      ShowMessageId(StringId::FileNotRecognizedUnable, BoxOk | BoxWarning, {}, dialog_.window());
      return false;
    }
    WriteSetting(ImportOptions, LastType, chosen.kind == 'U' ? chosen.name : type_->name);
    return true;
  }

  Dialog dialog_;
  FilePreview preview_{picturePreview};
  const GraphicType* type_ = nullptr;
};

struct ChosenPicture {
  std::string path;  // empty: the user gave up
  const GraphicType* type = nullptr;
};

}  // namespace

static ChosenPicture choosePictureFile() {
  const std::vector<GraphicType>& types = graphicTypes(TypeList::Import);
  if (types.empty()) {
    ShowMessageId(StringId::UnableProceedCannotAccess, BoxOk | BoxWarning);
    return {};
  }
  FileRequest request = fileRequest(FileDialogKind::ImportPicture);
  request.types = fileTypesOf(TypeList::Import);
  const GraphicType* last = findGraphicType(TypeList::Import, ReadSetting(ImportOptions, LastType));
  request.type = int((last ? last : &types.back()) - types.data());
  PictureFileListener listener;
  const std::string path = runFileDialog(request, listener);
  if (!path.empty()) rememberFolder(WorkFolder::PictureImport, path);
  return {path, listener.type()};
}

bool ImportPictureCommand(PictureSourceKind) {
  const ChosenPicture chosen = choosePictureFile();
  if (chosen.path.empty()) return false;
  const BusyScope busy;
  const ImportedPicture imported = PictureImport(chosen.path, chosen.type);
  if (imported.entry < 0) return ShowPictureImportError(imported.error);
  placeWaitingObject(pictureOf(imported.entry));
  return true;
}

void addPictureCommands() {
  addCommands({{CommandId::ImportPicture, [] { ImportPictureCommand(PictureSourceKind::File); }}});
}

}  // namespace fv
