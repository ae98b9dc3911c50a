#include "exchange/clipboard_commands.h"

#include <algorithm>
#include <array>
#include <utility>

#include "docfile/undo_steps.h"
#include "drawing/view_mapping.h"
#include "exchange/clipboard_pictures.h"
#include "exchange/copied_text.h"
#include "exchange/object_blocks.h"
#include "frame/bar_messages.h"
#include "frame/command_table.h"
#include "frame/frame_hooks.h"
#include "frame/selection_menus.h"
#include "frame/status_line.h"
#include "model/attributes.h"
#include "model/frame_pages.h"
#include "model/object_queries.h"
#include "model/picture_entries.h"
#include "platform/clipboard.h"
#include "shared/busy_cursor.h"
#include "shared/ids.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/system_services.h"
#include "text/reflow_queue.h"
#include "text/story_cursor.h"
#include "text/story_writing.h"
#include "text/text_attributes.h"
#include "textedit/caret_editing.h"
#include "textedit/deleting.h"
#include "textedit/object_editing.h"
#include "textedit/text_deletion.h"
#include "textedit/text_import.h"
#include "textedit/typing.h"

namespace fv {

static bool ShowClipboardError(StringId text) {
  ShowMessageId(text, BoxOk | BoxWarning);
  return false;
}

// ---- Copying

static std::string textOf(const PasteBuffer& buffer) {
  std::string all;
  for (const OwnedObject& object : buffer.objects) {
    if (const TextData* text = object->as<TextData>()) all += plainText({text->words.begin(), text->words.end()});
  }
  if (all.ends_with('\n')) all.pop_back();
  return all;
}

static bool copySelection(StoryPart part) {
  PageObject* source = selectedRecord();
  if (!source) return false;
  const BusyScope busy;
  const PasteBuffer buffer = copyObjects(source, part);
  DataObject data;
  // A frame comes with its text as a group does, and alone for its look.
  const ObjectFormat format = formatOf(buffer);
  const bool frame = format == ObjectFormat::Group && IsPageBox(source);
  const auto look = frame ? writeObjects(buffer, ObjectFormat::Graphic) : std::nullopt;
  std::optional<std::vector<std::uint8_t>> block = writeObjects(buffer, format);
  if (!block) return ShowClipboardError(StringId::UnableCopyCutObject);
  const std::string text = textOf(buffer);
  if (!text.empty()) data.addText(text);
  data.add(formatName(format), std::move(*block));
  if (look) data.add(formatName(ObjectFormat::Graphic), *look);
  if (!text.empty()) addDefaultLook(data);
  const bool asMetafiles = viewWords().preferences & Preferences::MetafilesOnClipboard || SafeGetKeyState(Key::Control);
  addPicturesOf(buffer, asMetafiles, data);
  setClipboard(std::move(data));
  return true;
}

bool CopyToClipboard() { return hasTextSelection() ? ClipSelectionText() : copySelection(StoryPart::Copied); }

// Of a longer story the text stays in the frames that are left, and would otherwise be there twice.
bool CutToClipboard() {
  if (hasTextSelection()) return cutTextSelection();
  return copySelection(StoryPart::LeftOut) && deleteSelected();
}

// ---- What is offered

static std::optional<ObjectFormat> offeredFrom(const DataObject& data, ObjectFormat best) {
  for (ObjectFormat format = best; format <= ObjectFormat::Graphic; format = ObjectFormat(int(format) + 1)) {
    if (data.has(formatName(format))) return format;
  }
  return std::nullopt;
}
static std::optional<ObjectFormat> offeredObjects(const DataObject& data) {
  return offeredFrom(data, ObjectFormat::Group);
}

// Of one object, for others of its kind; a group has no look.
static std::optional<ObjectFormat> offeredLook(const DataObject& data) {
  const std::optional<ObjectFormat> format = offeredFrom(data, ObjectFormat::Text);
  const SelectionFacts selection = selectionFacts();
  const bool serves = selection.isGroup() || (format == ObjectFormat::Text) == (selection.kind == ObjectKindCode::Text);
  return serves ? format : std::nullopt;
}

static void addPasteFacts(MenuFacts& facts) {
  const DataObject data = clipboardData();
  facts.canPaste = offeredObjects(data) || data.has(formats::Text) || hasPicture(data);
  facts.canPasteFormat = offeredLook(data).has_value();
}

void UpdatePasteCommands() { SendBarMessage(BarUpdateStates, -1); }

// ---- Pasting

// A picture that only names its file, which this publication does not know either.
static bool lacksFile(const PasteBuffer& objects) {
  PictureEntry* entry = objects.objects.empty() ? nullptr : pictureEntryOf(objects.objects.back().get());
  if (!entry || entry->embeddedFile >= 0 || entry->useCount > 1) return false;
  const std::string found = LookUpLinkedFile(entry->path, entry).path;
  if (!found.empty()) entry->path = found;
  return found.empty();
}

static bool pasteWithoutFile(const DataObject& data) {
  if (!hasPicture(data)) {
    ShowClipboardError(StringId::CannotFindOriginalFile);
  } else if (ShowMessageId(StringId::CannotFindOriginalFileCreate, BoxYesNo | BoxWarning) == BoxAnswer::Yes) {
    if (placePicture(data)) return true;
  }
  return ShowClipboardError(StringId::UnablePasteObjectClipboard);
}

static bool pasteBlock(const DataObject& data, ObjectFormat format) {
  const BusyScope busy;
  std::optional<PasteBuffer> objects = readObjects(data.read(formatName(format)), format);
  if (objects && format == ObjectFormat::Picture && lacksFile(*objects)) return pasteWithoutFile(data);
  if (objects) keepDefaultLook(data, *objects);
  return (objects && pasteObjects(std::move(*objects))) || ShowClipboardError(StringId::UnablePasteObjectClipboard);
}

static bool pasteIntoStory(const DataObject& data) {
  if (hasTextSelection()) DeleteTextSelection();
  const std::vector<StoryWord> words = copiedStoryText(data, shownAttributes(editedText()), CopiedInto::Paragraph);
  if (words.empty() ? !insertText(data.text()) : !insertWords(words))
    return ShowClipboardError(StringId::UnablePasteObjectClipboard);
  RunPendingReflow(ViewUpdate::Now);  // unlike what is typed, it is all there
  return true;
}

// As much as one text object takes, up to the end of a line; of a longer line whole letters.
static constexpr std::size_t MostLetters = 20000;
static std::string_view takePart(std::string_view& text) {
  const auto goesOn = [&](std::size_t place) { return (text[place] & 0xC0) == 0x80; };
  std::size_t end = text.size();
  if (end > MostLetters) {
    end = text.rfind('\n', MostLetters);
    if (end == std::string_view::npos) end = MostLetters;
    while (end > 1 && goesOn(end)) --end;
  }
  const std::string_view part = text.substr(0, end);
  text.remove_prefix(end);
  if (text.starts_with('\n')) text.remove_prefix(1);
  return part;
}

// Before the end of its last paragraph.
template <class Write>
static void writeAtEnd(PageObject& object, Write write) {
  static constexpr int ParagraphEndAndStoryEnd = 3;
  const TextReading writing(&object);
  CursorToFirstChar(*writing);
  CursorToWord(*writing, object.as<TextData>()->words.size() - ParagraphEndAndStoryEnd);
  write(*writing);
}

// In the selected frame behind its text, else on the page.
static ImportPlace placeForText() {
  static constexpr int Width = 5760, Above = 1440;
  const FramePageId frame = BoxPageId(selectedRecord());
  if (isFrame(frame)) return {.frame = frame};
  const Point middle = viewMapping().origin;
  return {.frame = NoFramePage, .corner = {middle.x - Width / 2, middle.y - Above}, .width = Width};
}

static bool pasteText(const DataObject& data) {
  if (editedText()) return pasteIntoStory(data);
  const std::string text = data.text();
  const std::vector<StoryWord> words = copiedStoryText(data, defaultText().attributes, CopiedInto::NewText);
  std::string_view left = text;
  TextSource source;
  source.read = [&](PageObject& object) {
    if (!words.empty() && words.size() <= MostLetters) {
      writeAtEnd(object, [&](TextState& state) { PutStoryWords(state, words); });
      return TextSource::Part::Last;
    }
    writeAtEnd(object, [&](TextState& state) { PutStoryString(state, takePart(left)); });
    return left.empty() ? TextSource::Part::Last : TextSource::Part::More;
  };
  return importText(source, placeForText());
}

bool PasteFromClipboard() {
  const DataObject data = clipboardData();
  const std::optional<ObjectFormat> objects = offeredObjects(data);
  const bool hasText = data.has(formats::Text);
  const bool asText = objects == ObjectFormat::Text && editedText() && hasText;
  if (objects && !asText) return pasteBlock(data, *objects);
  if (hasText) return pasteText(data);
  return hasPicture(data) && (placePicture(data) || ShowClipboardError(StringId::UnablePasteObjectClipboard));
}

bool PasteAttributes() {
  const DataObject data = clipboardData();
  const std::optional<ObjectFormat> format = offeredLook(data);
  if (!format || !selectedRecord()) return false;
  const BusyScope busy;
  std::optional<PasteBuffer> copied = readObjects(data.read(formatName(*format)), *format);
  if (!copied) return ShowClipboardError(StringId::UnablePasteObjectClipboard);
  keepDefaultLook(data, *copied);
  CommitObjectModification();
  ReplaceInObjects(copied->objects.back().get());
  CloseObjectEditing(Redraw::Now);
  return true;
}

// Nobody serves embedded objects yet.
static std::function<void(int)> unlessEmbedded(bool (*run)()) {
  return [run](int command) {
    const PageObject* selected = selectedRecord();
    selected && selected->as<OleData>() ? sayNotAvailable(command) : void(run());
  };
}

void connectClipboard(FrameHooks& hooks) {
  hooks.updatePasteCommands = UpdatePasteCommands;
  hooks.addMenuFacts = addPasteFacts;
  setClipboardWatch(UpdatePasteCommands);
  addCommands({
      {CommandId::Cut, unlessEmbedded(CutToClipboard)},
      {CommandId::Copy, unlessEmbedded(CopyToClipboard)},
      {CommandId::Paste, PasteFromClipboard},
      {CommandId::PasteFormat, PasteAttributes},
  });
}

}  // namespace fv
