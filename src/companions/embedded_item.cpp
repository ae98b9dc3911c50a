/*
 * Edits a picture that is embedded in a publication, by way of a file named at the start.
 * openEmbeddedItem() brings gallery, category and picture to what the file describes and remembers
 * the choice. updateEmbeddedItem() writes the present choice with its drawing and tells the owner.
 * mayCloseEmbeddedItem() compares the present choice with the remembered one, which therefore may
 * change only on opening and after a successful write.
 */
#include "companions/embedded_item.h"

#include "companions/browser_state.h"
#include "companions/gallery.h"
#include "companions/gallery_documents.h"
#include "companions/picture_places.h"
#include "companions/picture_transfer.h"
#include "companions/thumbnail_view.h"
#include "platform/desktop/program_messages.h"
#include "platform/files/files.h"
#include "platform/graphics/metafiles/metafile_recorder.h"
#include "shared/busy_cursor.h"
#include "shared/clipart_browser.h"
#include "shared/clipart_contents.h"
#include "shared/session.h"
#include "shared/string_ids.h"

namespace fv::companions {

namespace {

struct EmbeddedItem {
  std::string file;
  ClipartContents contents;  // as the publication has it
};
EmbeddedItem& item() { return session().part<EmbeddedItem>(); }

ClipartContents selection() {
  Gallery& open = gallery();
  ClipartContents now;
  now.gallery = open.path;
  if (const GalleryCategory* category = open.currentCategory()) now.category = category->name;
  if (const GalleryPicture* picture = open.currentPicture()) now.picture = picture->path;
  return now;
}

bool isSameChoice(const ClipartContents& a, const ClipartContents& b) {
  // The drawing is left out, as selection() does not fill it.
  return a.gallery == b.gallery && a.category == b.category && a.picture == b.picture;
}

// Pixels too go into a drawing: objects have no other form.
std::vector<std::uint8_t> drawingOf(const LoadedPicture& picture) {
  Metafile drawing;
  if (picture.drawing) {
    drawing = oldMetafile(*picture.drawing);
  } else {
    // This sets the size of pixels in the publication: 192 of them become 2 inches.
    constexpr double DotsPerInch = 96;
    MetafileRecorder recorder(MetafileKind::Placeable, picture.image.size(), DotsPerInch);
    drawFitted(recorder, picture, {0, 0, picture.image.width(), picture.image.height()});
    drawing = recorder.finish();
  }
  drawing.kind = MetafileKind::Plain;
  return writeMetafile(drawing);
}

void tellOwner(OwnerMessage message) { sendToWindow(browserState().owner, int(message), item().file); }

void select(const ClipartContents& contents) {
  const int category = findCategory(contents.category);
  if (category >= 0) selectCategory(category);
  const std::vector<GalleryPicture>& pictures = gallery().pictures;
  // Runs to the end, so of two pictures with the same path the last stays selected.
  for (std::size_t i = 0; i < pictures.size(); ++i)
    if (pictures[i].path == contents.picture) selectPicture(int(i));
}

}  // namespace

void openEmbeddedItem(const std::string& file) {
  item().file = file;
  std::vector<std::uint8_t> bytes;
  readWholeFile(file, bytes);
  const std::optional<ClipartContents> contents = readClipartContents(bytes);
  const std::vector<std::string> recent = recentGalleries();
  if (!contents) {
    if (recent.empty() || !openGallery(recent.front())) newGallery();
  } else if (!contents->gallery.empty()) {
    if (!openGallery(contents->gallery)) newGallery();
    select(*contents);
  } else {
    newGallery();
    if (!contents->category.empty() && addCategory(contents->category)) addPictures({contents->picture});
  }
  // Keeps what was really reached, not what the file says, so a gallery that did not open does not
  // pass for a change by the user. Without contents nothing is remembered here, and a picture
  // chosen later counts as a change.
  if (contents) item().contents = selection();
}

void updateEmbeddedItem() {
  Gallery& open = gallery();
  const BusyScope busy;
  // Comes before selection() below, so that the item can name a gallery that gets its path just
  // now.
  if (open.modified && !open.path.empty()) {
    saveGallery(open.path);
  } else if (open.modified && showBox(StringId::ClipSaveNewGallery, BoxYesNo | BoxQuestion) == BoxAnswer::Yes) {
    saveGalleryAs();
  }
  // Without a picture the publication keeps the one that it has.
  GalleryPicture* picture = open.currentPicture();
  if (!picture || findPictureFile(*picture, Asking::RetryCancel) != Search::Found) return;
  const std::optional<LoadedPicture> loaded = loadPicture(picture->path);
  if (!loaded) {
    showBox(StringId::ClipFileNotAvailable, BoxWarning);
    return;
  }
  ClipartContents now = selection();
  now.drawing = drawingOf(*loaded);
  // If writing fails, the remembered choice stays the old one, and the owner hears nothing.
  if (replaceWholeFile(item().file, writeClipartContents(now)) != FileError::None) {
    showBox(StringId::ClipCannotCreate, BoxWarning);
    return;
  }
  item().contents = now;
  tellOwner(OwnerMessage::ObjectSaved);
}

bool mayCloseEmbeddedItem() {
  if (!browserState().embedded || isSameChoice(selection(), item().contents)) return true;
  // Without a picture an update would write nothing, so there is no question to ask.
  if (!gallery().currentPicture()) return true;
  const BoxAnswer answer = showBox(galleryText(StringId::ClipUpdateQuestion), BoxYesNoCancel | BoxQuestion);
  if (answer != BoxAnswer::Yes) return answer == BoxAnswer::No;
  updateEmbeddedItem();
  // The update returns no result; equal choices show that it was written. After a failure they
  // still differ, and the browser stays open.
  return isSameChoice(selection(), item().contents);
}

void endEmbeddedItem() {
  if (browserState().embedded) tellOwner(OwnerMessage::ObjectClosed);
}

void dropEmbeddedItem() {
  // The name comes from openEmbeddedItem(), so there is a file to remove only in embedded use.
  if (browserState().embedded) removeFile(item().file);
}

}  // namespace fv::companions
