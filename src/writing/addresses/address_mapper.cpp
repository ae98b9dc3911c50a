#include "writing/addresses/address_mapper.h"

#include <algorithm>

#include "docfile/files/save_publication.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "platform/files/folders.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "writing/addresses/address_files.h"

namespace fv {

namespace {

enum Item { File = 330, Unmap = 2000, UnmapAll = 2001, Browse = 2002, Fields = 6001, Columns = 6002 };

AddressMapping& mappingAtHand() { return session().part<AddressMapping>(); }

class MapperDialog {
 public:
  explicit MapperDialog(const Dialog& dialog) : dialog_(dialog), mapping_(mappingAtHand()) {}

  void open() {
    for (const std::string& column : mapping_.columns) dialog_.item(Columns).add(column);
    dialog_.item(File).setText(mapping_.file);
    showFields(0);
  }

  void command(int id, int notification) {
    const int field = dialog_.item(Fields).selected(), column = dialog_.item(Columns).selected();
    if (id == Columns && notification == Chosen && field >= 0) map(field, column);
    if (notification != Clicked) return;
    if (id == Unmap && field >= 0) map(field, -1);
    if (id == UnmapAll) {
      std::ranges::fill(mapping_.sources, -1);
      showFields(field);
    }
    if (id == Browse) browse();
    if (id == DialogOk && acceptsFile()) dialog_.close(DialogOk);
    if (id == DialogCancel) dialog_.close(DialogCancel);
  }

 private:
  void map(int field, int column) {
    mapping_.sources[std::size_t(field)] = column;
    showFields(field);
  }

  void showFields(int selected) {
    const QuietDialog quiet(dialog_);
    const Control list = dialog_.item(Fields);
    const int top = list.top();
    list.clear();
    for (std::size_t i = 0; i < mapping_.fields.size(); ++i) {
      const int source = mapping_.sources[i];
      list.add(source < 0 ? mapping_.fields[i] : mapping_.fields[i] + '\t' + mapping_.columns[std::size_t(source)]);
    }
    list.select(selected);
    list.setTop(top);
    dialog_.item(Columns).select(-1);  // the same one may be wanted again
    const auto isMapped = [](int source) { return source >= 0; };
    dialog_.item(DialogOk).enable(std::ranges::any_of(mapping_.sources, isMapped));
  }

  void browse() {
    const std::string path =
        nameAddressFile(StringId::CreateNewAddressList, dialog_.item(File).text(), Overwriting::AskedLater);
    if (!path.empty()) dialog_.item(File).setText(path);
    dialog_.activate();
  }

  bool acceptsFile() {
    std::string& path = mapping_.file;
    path = dialog_.item(File).text();
    if (GetPathFileName(path).empty()) return refuse();
    if (!path.starts_with('/')) path = joinPath(GetPathDirectory(mapping_.importedFile), path);
    if (isSameFile(path, mapping_.importedFile)) {
      ShowMessageId(StringId::AddressesReadFromThisFile, BoxOk | BoxWarning, {}, dialog_.window());
      return refuse();
    }
    const std::string question = formatText(StringId::OverwriteExistingFile, {path});
    if (fileExists(path) && ShowMessageBox(question, BoxYesNo | BoxQuestion, {}, dialog_.window()) != BoxAnswer::Yes) {
      return refuse();
    }
    const FileError error = FileReplacement(path).error();  // only whether it can be written
    if (error == FileError::None) return true;
    reportSaveFailure(error, path);
    return refuse();
  }
  bool refuse() {
    DlgSelectEditText(dialog_, File);
    return false;
  }

  Dialog dialog_;
  AddressMapping& mapping_;
};

}  // namespace

void registerAddressMapper() {
  registerDialogs({DialogId::AddressListMapper},
                  {.opening =
                       [](const Dialog& dialog) {
                         MapperDialog(dialog).open();
                         return true;
                       },
                   .command = [](const Dialog& dialog, int id,
                                 int notification) { MapperDialog(dialog).command(id, notification); }});
}

bool mapAddresses(AddressMapping& mapping) {
  // Columns that are called like a field go there.
  mapping.sources.clear();
  for (const std::string& field : mapping.fields) {
    const auto column =
        std::ranges::find_if(mapping.columns, [&](const std::string& name) { return sameText(name, field); });
    mapping.sources.push_back(column == mapping.columns.end() ? -1 : int(column - mapping.columns.begin()));
  }
  mappingAtHand() = mapping;
  const bool accepted = RunModalDialog({}, DialogId::AddressListMapper) == DialogOk;
  mapping = mappingAtHand();
  return accepted;
}

}  // namespace fv
