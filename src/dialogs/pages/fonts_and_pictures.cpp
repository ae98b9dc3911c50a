#include "dialogs/pages/fonts_and_pictures.h"

#include <optional>
#include <vector>

#include "docfile/doors.h"
#include "docfile/files/font_check.h"
#include "docfile/pages/object_walk.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/program/recent_files.h"
#include "model/doors.h"
#include "model/pages/page_visits.h"
#include "model/picture_entries.h"
#include "model/publication.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/graphics/fonts/font_face.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/file_io.h"
#include "shared/paths.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/fonts/font_table.h"
#include "textedit/objects/going_to_objects.h"

namespace fv {

namespace {

enum Item : int { Display = 3, Fonts = 100, Pictures = 101, FontLabel = 110, PictureLabel = 111 };

// ---- Fonts

std::string nameOfFont(std::string listed) {
  if (listed.starts_with('?')) listed.erase(0, 1);  // missing here
  return listed;
}

// Of several fonts of one name the one that this system has, else the last.
const FontEntry* fontNamed(const std::string& name) {
  const FontEntry* found = nullptr;
  for (const FontEntry& entry : fontTable().entries) {
    if (!sameText(entry.name, name)) continue;
    found = &entry;
    if (entry.available()) break;
  }
  return found;
}

std::string describeFont(const std::string& listed) {
  const std::string name = nameOfFont(listed);
  const FontEntry* font = fontNamed(name);
  if (!font) return name;
  const std::string type = GetFileExtension(fontFaceOf(FontId(font->faceNumber * 4)).file());
  const bool trueType = font->available() && (sameText(type, "ttf") || sameText(type, "ttc"));
  std::string text = formatText(font->flags & FontFlags::DeviceFont ? StringId::PrinterFont
                                : trueType                          ? StringId::TrueTypeFont
                                                                    : StringId::SystemFont,
                                {name});
  if (!listed.starts_with('?')) return text;
  if (text.ends_with('.')) text.pop_back();
  return text + std::string(LoadStringRes(StringId::NotAvailableSuffix));
}

// ---- Pictures

bool isListed(const PictureEntry& entry) {
  const bool scannedInside = (entry.flags & PictureEntry::Scanned) && (entry.flags & PictureEntry::Embedded);
  if (scannedInside || (entry.flags & PictureEntry::Portfolio) || !entry.isSaved()) return false;
  switch (entry.pictureType) {
    case PictureTypeCode::ClipboardBitmap:
    case PictureTypeCode::ClipboardMetafile:
    case PictureTypeCode::PlaceableMetafile:
    case PictureTypeCode::PlainEps:
    case PictureTypeCode::EpsWithHeader:
    case PictureTypeCode::BmpFile:
    case PictureTypeCode::WindowsMetafile:
    case PictureTypeCode::EnhancedMetafile:
    case PictureTypeCode::EpsWithMetafile:
      return true;
    default:
      return false;
  }
}

bool isEmbedded(const PictureEntry& entry) { return entry.flags & PictureEntry::Embedded; }

// A pasted one came without a name.
std::string nameOfPicture(const PictureEntry& entry) {
  return entry.path.empty() ? std::string(LoadStringRes(StringId::Picture)) : GetPathFileName(entry.path);
}

std::string lineOfPicture(const PictureEntry& entry) {
  const std::string name = nameOfPicture(entry);
  if (!isEmbedded(entry)) return name + std::string(LoadStringRes(StringId::Linked));
  return name + formatText(StringId::EmbeddedK, {(entry.embeddedSize + 512) / 1024});
}

void listPictures(const Control& list) {
  std::vector<std::string> linked;
  const auto& entries = openPublication()->pictures.entries;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    if (!entries[i] || !isListed(*entries[i])) continue;
    const bool known = std::ranges::find(linked, entries[i]->path) != linked.end();
    if (!isEmbedded(*entries[i])) linked.push_back(entries[i]->path);
    if (!known || isEmbedded(*entries[i])) list.add(lineOfPicture(*entries[i]), std::int64_t(i));
  }
}

std::string describePicture(const PictureEntry& entry) {
  if (isEmbedded(entry)) return nameOfPicture(entry) + std::string(LoadStringRes(StringId::EmbeddedFile));
  const bool missing = (entry.flags & PictureEntry::Missing) || !FileExists(entry.path);
  return ShortenPathForDisplay(entry.path, PathLimit::Wide) +
         (missing ? std::string(LoadStringRes(StringId::NotAvailableSuffix)) : "");
}

// ---- Where they are

template <class Uses>
std::optional<StoryOrObject> firstUse(Uses uses) {
  std::optional<StoryOrObject> found;
  const BusyScope busy;
  walkObjects(ObjectWalk::Looking, StringId::LookingThroughPages, [&](ObjectChain& objects) {
    const auto use = std::ranges::find_if(objects, [&uses](PageObject& object) {
      return !(object.objectFlags & ObjectFlags::Portfolio) && uses(object);  // nobody sees designs on a page
    });
    if (use != objects.end()) found = placeOf(*use);
    return found.has_value();
  });
  return found;
}

std::optional<StoryOrObject> firstUseOfFont(const std::string& name) {
  return firstUse([&](PageObject& object) {
    const FontUse use = fontsSeenIn(object);
    return std::ranges::any_of(fontTable().entries, [&](const FontEntry& entry) {
      return use.has(entry.faceNumber) && sameText(entry.name, name);
    });
  });
}

std::optional<StoryOrObject> firstUseOfPicture(const PictureEntry& wanted) {
  return firstUse([&](const PageObject& object) {
    const PictureEntry* entry = object.as<PictureData>() ? pictureEntryOf(&object) : nullptr;
    return entry && (entry == &wanted || (!isEmbedded(wanted) && !isEmbedded(*entry) && entry->path == wanted.path));
  });
}

// ---- The dialog

const PictureEntry* selectedPicture(const Dialog& dialog) {
  const Control list = dialog.item(Pictures);
  return list.selected() < 0 ? nullptr : pictureEntry(int(list.data(list.selected())));
}

std::string selectedFont(const Dialog& dialog) {
  const Control list = dialog.item(Fonts);
  return list.selected() < 0 ? std::string() : list.entry(list.selected());
}

void describe(const Dialog& dialog) {
  const std::string font = selectedFont(dialog);
  const PictureEntry* picture = selectedPicture(dialog);
  const auto shown = [&](int list, StringId none, const std::string& text) {
    return dialog.item(list).count() == 0 ? std::string(LoadStringRes(none)) : text;
  };
  dialog.item(FontLabel).setText(
      shown(Fonts, StringId::NoFontsUsedPublication, font.empty() ? "" : describeFont(font)));
  dialog.item(PictureLabel)
      .setText(shown(Pictures, StringId::NoPicturesUsedPublication, picture ? describePicture(*picture) : ""));
  dialog.item(Display).enable(!font.empty() || picture);
}

bool open(const Dialog& dialog) {
  const BusyScope busy;
  for (const std::string& name : ListUsedFonts()) dialog.item(Fonts).add(name);
  listPictures(dialog.item(Pictures));
  dialog.item(dialog.item(Fonts).count() > 0 ? Fonts : Pictures).select(0);
  describe(dialog);
  return true;
}

void display(const Dialog& dialog) {
  const PictureEntry* picture = selectedPicture(dialog);
  const std::optional<StoryOrObject> place =
      picture ? firstUseOfPicture(*picture) : firstUseOfFont(nameOfFont(selectedFont(dialog)));
  dialog.close(DialogOk);
  if (place) post([place = *place] { GoToStoryOrPage(place); });  // once the dialog is gone
}

void command(const Dialog& dialog, int id, int notification) {
  const bool isList = id == Fonts || id == Pictures;
  if (isList && notification == Chosen) {
    dialog.item(id == Fonts ? Pictures : Fonts).select(-1);
    return describe(dialog);
  }
  if (isList && notification == DoubleClicked) return display(dialog);
  if (notification != Clicked) return;
  if (id == Display) return display(dialog);
  if (id == DialogOk || id == DialogCancel) dialog.close(id);
}

}  // namespace

void registerFontsAndPictures() {
  registerDialogs({DialogId::FontsAndPicturesManager}, {.opening = open, .command = command});
}

}  // namespace fv
