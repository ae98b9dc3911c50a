#include "exchange/embedded/object_insertion.h"

#include <string>

#include "exchange/embedded/embedded_drawing.h"
#include "exchange/embedded/embedded_sites.h"
#include "exchange/embedded/object_transfer.h"
#include "exchange/files/file_dialog.h"
#include "frame/commands/command_table.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/frame_hooks.h"
#include "frame/page/embedded_server.h"
#include "platform/files/folders.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/objects/object_editing.h"

namespace fv {

// ---- The dialog

namespace {

enum Item : int {
  CreateNew = 101,
  CreateFromFile = 102,
  Types = 110,
  FileName = 111,
  Browse = 112,
  Link = 113,
  TypesLabel = 120,
  FileLabel = 121,
};

struct ChosenObject {
  std::string classId;  // or a file
  std::string file;
  bool link = false;
};
ChosenObject& chosenObject() { return session().part<ChosenObject>(); }

}  // namespace

static void showChoice(const Dialog& dialog) {
  const bool fromFile = dialog.item(CreateFromFile).checked();
  for (const Item item : {FileLabel, FileName, Browse, Link}) dialog.item(item).show(fromFile);
  for (const Item item : {TypesLabel, Types}) dialog.item(item).show(!fromFile);
  const bool isReady = fromFile ? fileExists(dialog.item(FileName).text()) : dialog.item(Types).selected() >= 0;
  dialog.item(DialogOk).enable(isReady);
}

static bool openInsertObject(const Dialog& dialog) {
  const Control types = dialog.item(Types);
  const std::vector<EmbeddedClass>& served = embeddedClasses();
  for (std::size_t i = 0; i < served.size(); ++i) {
    if (!served[i].name.empty()) types.add(served[i].name, std::int64_t(i));
  }
  types.select(0);
  const int first = types.count() > 0 ? CreateNew : CreateFromFile;
  dialog.item(CreateNew).check(first == CreateNew);
  dialog.item(CreateFromFile).check(first == CreateFromFile);
  dialog.item(CreateNew).enable(types.count() > 0);
  showChoice(dialog);
  dialog.item(first == CreateNew ? Types : FileName).focus();
  return false;
}

static void handleInsertObject(const Dialog& dialog, int id, int notification) {
  if (id == Types && notification == DoubleClicked) return dialog.send(DialogOk);
  if (notification != Clicked) return showChoice(dialog);
  if (id == Browse) {
    if (const std::string path = chooseObjectFile(dialog.caption()); !path.empty()) dialog.item(FileName).setText(path);
  }
  if (id == DialogOk) {
    const Control types = dialog.item(Types);
    ChosenObject& chosen = chosenObject() = {};
    if (dialog.item(CreateFromFile).checked()) {
      chosen = {{}, dialog.item(FileName).text(), dialog.item(Link).checked() != 0};
    } else if (types.selected() >= 0) {
      chosen.classId = embeddedClasses()[std::size_t(types.data(types.selected()))].id;
    }
  }
  if (id == DialogOk || id == DialogCancel) return dialog.close(id);
  showChoice(dialog);
}

static void RunInsertObjectDialog() {
  if (RunModalDialog({}, DialogId::InsertObject) != DialogOk) return;
  const ChosenObject chosen = chosenObject();
  if (chosen.file.empty()) return void(placeEmbedded(chosen.classId));
  placeFileObject(chosen.file, chosen.link ? FileUse::Linked : FileUse::Embedded);
}

// ---- Commands

static void InsertAppletObject(int command) { placeEmbedded(classOfCommand(command)); }

static void runVerb(int command) {
  PageObject* object = selectedRecord();
  if (object && object->as<OleData>()) openEmbedded(*object, command - int(CommandId::ObjectVerb1));
}

void addEmbeddedFacts(MenuFacts& facts) {
  const PageObject* object = selectedRecord();
  facts.embeddedVerbs = object && canOpenEmbedded(*object);
}

void connectObjectInsertion(FrameHooks& hooks) {
  hooks.embeddedTypeName = embeddedTypeName;
  using enum CommandId;
  registerDialogs({DialogId::InsertObject}, {.opening = openInsertObject, .command = handleInsertObject});
  addCommands({
      {InsertTextEffects, InsertAppletObject},
      {InsertTable, InsertAppletObject},
      {InsertDrawing, InsertAppletObject},
      {InsertPhoto, InsertAppletObject},
      {Insert3dObject, InsertAppletObject},
      {InsertCalendar, InsertAppletObject},
      {InsertOfficeObject, InsertAppletObject},
      {CommandId::InsertObject, RunInsertObjectDialog, {.endsEdit = true}},
      {InsertOleObject, RunInsertObjectDialog, {.endsEdit = true}},
      {ObjectVerb1, ObjectVerb20, runVerb, {.needs = &MenuFacts::embeddedVerbs, .changesObject = true}},
  });
}

}  // namespace fv
