#include "exchange/export/export_commands.h"

#include <algorithm>

#include "docfile/file_hooks.h"
#include "exchange/export/graphic_export.h"
#include "exchange/files/file_dialog.h"
#include "exchange/pictures/graphic_types.h"
#include "frame/commands/command_table.h"
#include "platform/graphics/imaging.h"
#include "shared/command_ids.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/objects/object_editing.h"

namespace fv {

namespace {

struct ExportChoices {
  bool selection = false;
};

// The name of the last type, and whether a filter asked for options, which none does here.
constexpr const char *ExportOptions = "Import/Export Options", *LastType = "LastGraphicExport";
constexpr std::string_view WithoutOptions = ",0";

const GraphicType* typeOfEnding(std::string_view ending) {
  const std::vector<GraphicType>& types = graphicTypes(TypeList::Export);
  const auto found =
      std::ranges::find_if(types, [&](const auto& type) { return sameText(type.fileExtension(), ending); });
  return found == types.end() ? nullptr : &*found;
}

const GraphicType& firstType() {
  const std::string stored = ReadSetting(ExportOptions, LastType);
  const GraphicType* last = findGraphicType(TypeList::Export, std::string_view(stored).substr(0, stored.rfind(',')));
  if (!last) last = typeOfEnding("png");
  return last ? *last : graphicTypes(TypeList::Export).front();
}

class ExportListener : public FileListener {
 public:
  const GraphicType* type = nullptr;
  bool selectionOnly = false;

 private:
  enum Item : int { FilterOptions = 42, SelectedObjects = 1041 };

  bool opening(Dialog dialog) override {
    dialog.item(FilterOptions).enable(false);  // no format here has any
    const bool selected = selectedRecord();
    selectionOnly = selected && session().part<ExportChoices>().selection;
    dialog.item(SelectedObjects).enable(selected);
    dialog.item(SelectedObjects).check(selectionOnly);
    return true;
  }
  void command(Dialog dialog, int id, int notification) override {
    if (id != SelectedObjects || notification != Clicked) return;
    selectionOnly = dialog.item(SelectedObjects).checked() == 1;
    session().part<ExportChoices>().selection = selectionOnly;
  }
  void typeChanged(FileChooser& chooser) override {
    chooser.setExtension(graphicTypes(TypeList::Export)[std::size_t(chooser.type())].fileExtension());
  }
  // A name that ends like another type means that one.
  bool accepts(FileChooser& chooser) override {
    type = typeOfEnding(GetFileExtension(chooser.path()));
    if (!type) type = &graphicTypes(TypeList::Export)[std::size_t(chooser.type())];
    return true;
  }
};

}  // namespace

static void ExportPictureCommand() {
  const std::vector<GraphicType>& types = graphicTypes(TypeList::Export);
  if (types.empty()) return static_cast<void>(ShowMessageId(StringId::UnableProceedCannotAccess, BoxOk | BoxWarning));
  if (ExportedObjects(ExportScope::Page).empty()) {
    ShowMessageId(StringId::NoObjectsCurrentPage, BoxOk | BoxWarning);
    return;
  }
  FileRequest request = fileRequest(FileDialogKind::ExportPicture);
  request.types = fileTypesOf(TypeList::Export);
  const GraphicType& first = firstType();
  request.type = int(&first - types.data());
  request.extension = first.fileExtension();
  request.name = publicationNameWith(request.extension);
  ExportListener listener;
  const std::string path = runFileDialog(request, listener);
  if (path.empty()) return;
  rememberFolder(WorkFolder::PictureExport, path);
  WriteSetting(ExportOptions, LastType, listener.type->name + std::string(WithoutOptions));
  const ExportScope scope = listener.selectionOnly ? ExportScope::Selection : ExportScope::Page;
  if (ExportGraphic(path, *listener.type, scope)) return;
  ShowMessageBox(formatText(StringId::UnableCreateFileMake, {GetPathFileName(path)}), BoxOk | BoxWarning);
}

void addExportCommands() {
  addCommands({{CommandId::ExportPicture,
                ExportPictureCommand,
                {.needs = [](const MenuFacts& facts) { return facts.selection.any() || facts.objects; },
                 .keepsPreview = true}}});
}

void connectPagePreview(FileHooks& hooks) {
  hooks.pagePreview = [] {
    const Image page = firstPagePreview();
    return page.isNull() ? std::vector<std::uint8_t>() : writePicture(page, {.format = PictureFormat::Bmp});
  };
}

}  // namespace fv
