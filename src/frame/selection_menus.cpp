#include "frame/selection_menus.h"

#include <algorithm>

#include "docfile/undo_steps.h"
#include "frame/frame_hooks.h"
#include "model/frame_chains.h"
#include "model/frame_pages.h"
#include "model/groups.h"
#include "model/object_queries.h"
#include "model/publication.h"
#include "shared/clipart_browser.h"
#include "shared/command_ids.h"
#include "textedit/caret_editing.h"

namespace fv {

// ---- The selection

static bool isDrawing(const PageObject& picture) {
  const PictureEntry* entry = pictureEntryOf(&picture);
  return entry && entry->pictureType >= PictureTypeCode::WindowsMetafile &&
         entry->pictureType <= PictureTypeCode::EnhancedMetafile;
}

// What an object has; members add theirs to that of their group.
static void addParts(const PageObject& object, SelectionFacts& facts) {
  const bool drawn = IsStaticObject(&object);
  switch (object.kind) {
    case ObjectKindCode::Line:
      facts.line = true;
      break;
    case ObjectKindCode::Oval:
      facts.line = facts.fill = true;
      break;
    case ObjectKindCode::Box:
    case ObjectKindCode::RoundedBox:
      facts.line |= drawn;
      facts.fill |= drawn;
      // A frame stands for its text.
      if (IsPageBox(&object)) {
        facts.text |= (GetTextTargetState(FindPageIndex(BoxPageId(&object))).state & TextTarget::HoldsText) != 0;
      }
      break;
    case ObjectKindCode::Ole:
    case ObjectKindCode::Picture:
      facts.line |= drawn;
      facts.fill |= drawn;
      facts.picture = true;
      break;
    case ObjectKindCode::Text:
      facts.text = true;
      if (IsPageTextFrame(&object)) facts.movable = false;
      break;
    case ObjectKindCode::Group:
      for (const PageObject* member : CollectGroupMembers(&object)) addParts(*member, facts);
      break;
    default:
      break;
  }
}

// Text goes on in a frame that is in use, so this one need not hold all of it.
static bool canFitFrame(FramePageId id) {
  const FramePage* frame = framePage(id);
  const FramePage* next = frame ? framePage(frame->next) : nullptr;
  return !next || !(next->flags & (FramePageFlags::Free | FramePageFlags::LayoutPending));
}

SelectionFacts selectionFacts() {
  SelectionFacts facts;
  const ObjectRef current = GetCurrentObject();
  if (!current) return facts;
  facts.kind = current.kind();
  facts.locked = GetObjectFlagState(current, 1);
  const PageObject* object = current.get();
  if (!object) return facts;
  facts.movable = !facts.locked;
  facts.hasStyle = !facts.isGroup() && !object->name.empty();
  facts.hotSpot = ObjectViewFlag(object, ViewFlags::HotSpot);
  facts.grouped = facts.isGroup() && GetGroupMembers(object);
  facts.drawing = facts.kind == ObjectKindCode::Ole || (facts.kind == ObjectKindCode::Picture && isDrawing(*object));
  facts.bitmap = facts.kind == ObjectKindCode::Picture && !facts.drawing;
  addParts(*object, facts);
  if (IsPageBox(object)) {
    facts.frame = true;
    facts.movable = false;
    facts.canFitText = facts.text && canFitFrame(BoxPageId(object));
  } else if (object->isText()) {
    facts.canFitText = IsPageTextFrame(object);
  }
  return facts;
}

// ---- Everything else

static bool hasSelectableObject() {
  const ObjectList* list = shownList();
  if (!list) return false;
  for (const PageObject* object = list->objects.first(); object; object = object->next()) {
    if (object->state != ObjectState::Deleted && !object->isOutline()) return true;
  }
  return false;
}

static bool hasLinkedObject() {
  const ObjectList* list = shownList();
  if (!list) return false;
  for (const PageObject* object = list->objects.first(); object; object = object->next()) {
    const OleData* embedded = object->as<OleData>();
    if (embedded && embedded->geometry.linkKind == 2) return true;
  }
  return false;
}

MenuFacts menuFacts() {
  const ViewWords& words = viewWords();
  const Publication* publication = openPublication();
  MenuFacts facts;
  facts.selection = selectionFacts();
  facts.publication = publication;
  facts.canUndo = publication && UndoControl(UndoOperation::HasStep);
  facts.masterPage = words.masterView != MasterView::Page;
  facts.objects = hasSelectableObject();
  facts.editingText = editedText();
  facts.markedText = hasTextSelection();
  facts.guidesOrRulers = words.preferences & (Preferences::PageGuides | Preferences::Rulers);
  facts.facingPages = publication && publication->facingPages();
  facts.linkedObjects = hasLinkedObject();
  facts.clipartBrowser = HasClipartBrowser();
  frameHooks().addMenuFacts(facts);
  return facts;
}

// ---- Answers

static bool hasTarget(ObjectKindCode target, const SelectionFacts& selection) {
  switch (target) {
    case ObjectKindCode::Line:
      return selection.line;
    case ObjectKindCode::RoundedBox:
      return selection.fill;
    case ObjectKindCode::Text:
      return selection.text;
    case ObjectKindCode::Picture:
      return selection.picture;
    default:
      return selection.line || selection.fill || selection.text || selection.picture;
  }
}

static bool between(CommandId command, CommandId first, CommandId last) { return command >= first && command <= last; }

// These need no publication.
static bool isAboutProgram(CommandId command) {
  using enum CommandId;
  constexpr std::array single{New,
                              Open,
                              OpenTemplate,
                              Exit,
                              NewInOtherMode,
                              NewPortfolio,
                              ShowRulers,
                              Preferences,
                              OpenPortfolio,
                              Customize,
                              Toolbars,
                              ShowScrollbars,
                              ShowToolBox,
                              CleanUp,
                              ShowPropertyBar,
                              ShowQuickHelp,
                              CleanUpSettings,
                              ShowPortfolio,
                              SaveSettings,
                              SwitchPublishingMode,
                              AutosaveOff};
  return std::ranges::find(single, command) != single.end() ||
         between(command, RecentPublication1, RecentPublication10) ||
         between(command, RecentPortfolio1, RecentPortfolio10) || between(command, Autosave2, Autosave20) ||
         between(command, MenuLevelIntroductory, MenuLevelProfessional) ||
         (between(command, HelpContents, WebSite10) && command != InsertPageHint);
}

static bool isTextCommand(CommandId command) {
  using enum CommandId;
  return between(command, Bold, Width120) || between(command, TextSize10, TextSize120) || command == TabsAndIndents ||
         between(command, BulletsAndNumbering, NumberingOff) || command == Thesaurus;
}

bool isCommandEnabled(int number, ObjectKindCode target, const MenuFacts& facts) {
  using enum CommandId;
  const CommandId command{number};
  const SelectionFacts& selection = facts.selection;
  if (isAboutProgram(command)) return true;
  if (!facts.publication) return false;

  switch (command) {
    case Undo:
      return facts.canUndo;
    case Cut:
    case Copy:
    case Clear:
      return facts.editingText ? facts.markedText : selection.any();
    case Paste:
    case PasteSpecial:
      return facts.canPaste;
    case PasteFormat:
      return facts.canPasteFormat && selection.any();
    case SelectAll:
    case ExportPicture:
      return selection.any() || facts.objects;
    case Duplicate:
    case BringToFront:
    case SendToBack:
    case ForwardOne:
    case BackOne:
    case LockObject:
    case Printable:
    case LinkToPage:
    case Hyperlinks:
      return selection.any();
    case ConvertToPicture:
      return selection.any() && !selection.hotSpot;
    case WrapSettings:
      return selection.any() && (!selection.isGroup() || selection.grouped);
    case UpdateDefaults:
      return selection.any() && !selection.isGroup() && !selection.frame;
    case AlignObjects:
      return selection.movable;
    case GroupObjects:
      return selection.isGroup();
    case EditText:
      return !selection.any() || selection.text || selection.frame;
    case ObjectLinks:
      return facts.linkedObjects;
    case ObjectVerb1:
      return facts.embeddedVerbs;

    case FitText:
      return selection.canFitText;
    case LinesAboveAndBelow:
      return selection.text && !selection.isGroup();
    case UpdateStyle:
      return selection.hasStyle && (selection.text || selection.fill);
    case KernCloser:
    case KernApart:
    case CustomKern:
      return facts.editingText && !facts.markedText;
    case InsertDateOrTime:
    case InsertPublicationInformation:
    case InsertPageNumber:
    case InsertPublicationTitle:
    case HyphenationPoint:
    case SoftReturn:
    case MarkIndexEntry:
      return facts.editingText;

    case Line:
      return selection.line;
    case Fill:
      return selection.fill;
    case Picture:
    case FlipHorizontally:
    case FlipVertically:
      return selection.picture;
    case ReplacePicture:
      return selection.kind == ObjectKindCode::Picture;
    case ColorMapper:
      return selection.drawing;
    case PhotoOptimizer:
      return selection.bitmap;

    case FrameSetup:
    case CustomFrameColumns:
      return selection.frame;
    case LockGuides:
      return facts.guidesOrRulers;
    case GoToPage:
    case Pages:
      return !facts.masterPage;
    case EditAddressList:
    case SaveAddressList:
    case MergeAndPrint:
    case InsertAddressField:
      return facts.addressList;
    default:
      break;
  }
  if (between(command, InsertBullet, InsertEmSpace)) return facts.editingText;
  if (between(command, FrameColumns1, FrameColumns10)) return selection.frame;
  if (between(command, ClipartGallery1, ClipartGallery10)) return facts.clipartBrowser;
  if (between(command, CornerSquare, CornerRadius2000)) return selection.fill;
  if (between(command, LineNone, RememberedLineWeight)) return selection.line;
  // A text style belongs to a text, not to its frame.
  if (between(command, StyleMenuItem1, StyleMenuItem9) && target == ObjectKindCode::Text && selection.frame)
    return false;
  if (between(command, FillClear, ColorPalette) || between(command, StyleMenuItem1, StyleMenuItem9)) {
    return hasTarget(target, selection);
  }
  return !isTextCommand(command) || selection.text;
}

}  // namespace fv
