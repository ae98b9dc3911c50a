#include "dialogs/pages/page_notes.h"

#include <string>
#include <utility>
#include <vector>

#include "drawing/view/view_area.h"
#include "drawing/view/view_mapping.h"
#include "frame/commands/command_table.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "model/doors.h"
#include "model/tool_state.h"
#include "model/view_words.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/drags/page_hint_drag.h"

namespace fv {

namespace {

enum Item : int {
  NextNote = 4,
  DeleteNote = 101,
  DeleteAll = 102,
  EditNote = 103,
  ViewNote = 104,
  Words = 110,
  Field = 111,
  FirstIcon = 409,
  LastIcon = 412,
};

// What the dialog works on; the page takes it over when it is closed.
struct Notes {
  std::vector<PostItEntry> all;
  std::size_t shown = 0;
  bool isNew = false;
};
Notes& notes() { return session().part<Notes>(); }

void showWriting(const Dialog& dialog, bool writes) {
  for (const int item : {Field, ViewNote}) DlgShowItem(dialog, item, writes);
  for (const int item : {Words, EditNote}) DlgShowItem(dialog, item, !writes);
  if (writes) DlgSelectEditText(dialog, Field);
}

void showNote(const Dialog& dialog) {
  const PostItEntry& note = notes().all[notes().shown];
  dialog.item(Words).setText(note.text);
  dialog.item(Field).setText(note.text);
  dialog.checkRadio(FirstIcon, LastIcon, FirstIcon + note.iconKind);
}

void keepNote(const Dialog& dialog) {
  PostItEntry& note = notes().all[notes().shown];
  note.text = dialog.item(Field).text();
  const int icon = dialog.checkedRadio(FirstIcon, LastIcon);
  note.iconKind = icon ? std::uint16_t(icon - FirstIcon) : PostItEntry().iconKind;
}

bool open(const Dialog& dialog) {
  const bool isNew = notes().isNew;
  showNote(dialog);
  DlgShowItem(dialog, DialogCancel, isNew);
  for (const int item : {NextNote, DeleteNote, DeleteAll}) DlgShowItem(dialog, item, !isNew);
  dialog.item(NextNote).enable(notes().all.size() > 1);
  if (isNew) dialog.item(DialogOk).setText(LoadStringRes(StringId::Ok));
  showWriting(dialog, isNew);
  return !isNew;
}

void showNext(const Dialog& dialog) {
  keepNote(dialog);
  notes().shown = (notes().shown + 1) % notes().all.size();
  showNote(dialog);
  showWriting(dialog, false);
}

void command(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked) return;
  std::vector<PostItEntry>& all = notes().all;
  switch (id) {
    case DialogOk:
      keepNote(dialog);
      return dialog.close(DialogOk);
    case DialogCancel:
      return dialog.close(DialogCancel);
    case NextNote:
      return showNext(dialog);
    case DeleteNote:
      all.erase(all.begin() + std::ptrdiff_t(notes().shown));
      return dialog.close(DialogOk);
    case DeleteAll:
      all.clear();
      return dialog.close(DialogOk);
    case EditNote:
      return showWriting(dialog, true);
    case ViewNote:
      dialog.item(Words).setText(dialog.item(Field).text());
      showWriting(dialog, false);
      return dialog.item(EditNote).focus();
    default:
      return;
  }
}

void showPageHint(int, int entry) {
  const ObjectList* list = shownList();
  if (!list || entry < 0 || entry >= int(list->notes.size())) return;
  notes() = {.all = list->notes, .shown = std::size_t(entry)};
  RunModalDialog({}, DialogId::PageHints);
  changePageHints(StringId::UndoModification, std::exchange(notes(), {}).all);
}

// Where the page was clicked last, unless that is out of sight.
Point placeForNew() {
  const Rect seen = ScreenToDocRect(GetVisibleArea());
  const Point clicked = toolState().pressPoint;
  return seen.contains(clicked) ? clicked : Point{(seen.left + seen.right) / 2, (seen.top + seen.bottom) / 2};
}

void insertPageHint() {
  notes() = {.all = {{.position = placeForNew(), .iconKind = 0}}, .isNew = true};
  const bool accepted = RunModalDialog({}, DialogId::PageHints) == DialogOk;
  std::vector<PostItEntry> written = std::exchange(notes(), {}).all;
  if (!accepted) return;
  if (!(viewWords().preferences & Preferences::PageHints)) DispatchMenuCommand(CommandId::ShowPageHints);
  startPlacingPageHint(std::move(written.front()));
}

}  // namespace

void registerPageNotes() {
  registerDialogs({DialogId::PageHints}, {.opening = open, .command = command});
  programHub().showPageHint = showPageHint;
  addCommands({{CommandId::InsertPageHint, insertPageHint, {.leavesMasterPage = true}}});
}

}  // namespace fv
