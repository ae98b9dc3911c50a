#include "exchange/clipboard/clipboard_commands.h"

#include <algorithm>
#include <utility>

#include "exchange/clipboard/barred_files.h"
#include "exchange/clipboard/clipboard_pictures.h"
#include "exchange/clipboard/object_blocks.h"
#include "exchange/clipboard/pasting.h"
#include "exchange/embedded/embedded_sites.h"
#include "exchange/embedded/object_transfer.h"
#include "exchange/texts/copied_text.h"
#include "frame/commands/command_table.h"
#include "frame/commands/selection_menus.h"
#include "frame/frame_hooks.h"
#include "model/frames/frame_pages.h"
#include "model/view_words.h"
#include "shared/bar_host.h"
#include "shared/busy_cursor.h"
#include "shared/command_ids.h"
#include "shared/message_boxes.h"
#include "shared/string_ids.h"
#include "shared/system_services.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/caret/text_deletion.h"
#include "textedit/edit_step.h"
#include "textedit/objects/deleting.h"
#include "textedit/objects/object_editing.h"

namespace fv {

static std::string textOf(const PasteBuffer& buffer) {
  std::string all;
  for (const OwnedObject& object : buffer.objects) {
    if (const TextData* text = object->as<TextData>()) all += plainText({text->words.begin(), text->words.end()});
  }
  if (all.ends_with('\n')) all.pop_back();
  return all;
}

static bool copySelection(StoryPart part) {
  takeEmbeddedChanges();
  PageObject* source = selectedRecord();
  if (!source) return false;
  const BusyScope busy;
  const PasteBuffer buffer = copyObjects(source, part);
  // A frame comes with its text as a group does, and alone for its look.
  const ObjectFormat format = formatOf(buffer);
  const bool frame = format == ObjectFormat::Group && IsPageBox(source);
  const auto look = frame ? writeObjects(buffer, ObjectFormat::Graphic) : std::nullopt;
  std::optional<std::vector<std::uint8_t>> block = writeObjects(buffer, format);
  if (!block) return ShowClipboardError(StringId::UnableCopyCutObject);

  DataObject data;
  const std::string text = textOf(buffer);
  if (!text.empty()) data.addText(text);
  data.add(formatName(format), std::move(*block));
  if (look) data.add(formatName(ObjectFormat::Graphic), *look);
  if (!text.empty()) addDefaultLook(data);
  const bool asMetafiles = viewWords().preferences & Preferences::MetafilesOnClipboard || SafeGetKeyState(Key::Control);
  addOpenObjects(buffer, data);
  addDocument(*source, data);
  addBarredFiles(data);
  const bool isSeen = addPicturesOf(buffer, asMetafiles, data);
  setClipboard(std::move(data));
  if (!isSeen) {
    const bool isDrawing = selectionFacts().drawing;
    ShowClipboardError(isDrawing ? StringId::UnableCopyMetafileClipboard : StringId::UnableCopyBitmapClipboard);
  }
  return true;
}

bool CopyToClipboard() { return hasTextSelection() ? ClipSelectionText() : copySelection(StoryPart::Copied); }

// Of a longer story the text stays in the frames that are left, and would otherwise be there twice.
bool CutToClipboard() {
  if (hasTextSelection()) return cutTextSelection();
  takeEmbeddedChanges();  // they are a step of their own
  std::optional<EditStep> step = EditStep::ofSelection(StringId::UndoDelete);
  if (!step || !copySelection(StoryPart::LeftOut)) return false;
  deleteSelected();
  return step->finish();
}

void UpdatePasteCommands() { barHost().updateStates(AllBarItems); }

void connectClipboard(FrameHooks& hooks) {
  hooks.updatePasteCommands = UpdatePasteCommands;
  connectPasting(hooks);
  setClipboardWatch(UpdatePasteCommands);
  addCommands({
      {CommandId::Cut, CutToClipboard, {.needs = &MenuFacts::hasSelection, .changesObject = true}},
      {CommandId::Copy, CopyToClipboard, {.needs = &MenuFacts::hasSelection}},
  });
}

}  // namespace fv
