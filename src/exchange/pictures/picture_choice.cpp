/*
 * Runs the file dialogs that choose a picture: any picture, art and borders by category, or a
 * replacement for one that was lost. Each function builds a FileRequest and gives runFileDialog a
 * listener, whose accepts examines the file and refuses it with a message when it does not fit.
 * The listener keeps the recognized type, which the function reads once the dialog has returned a
 * path. The last type and the last category are kept in the settings for the next dialog.
 */
#include "exchange/pictures/picture_choice.h"

#include <algorithm>
#include <vector>

#include "exchange/files/file_dialog.h"
#include "exchange/files/file_preview.h"
#include "exchange/pictures/graphic_types.h"
#include "exchange/pictures/picture_previews.h"
#include "model/picture_entries.h"
#include "shared/disc_files.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr const char* ImportOptions = "Import/Export Options";
constexpr Size LargestPane{800, 800};  // pixels, on a fine screen

// Shows the file under the cursor, and takes only what is a picture.
class PictureListener : public PreviewListener {
 public:
  PictureListener() : PreviewListener([](const std::string& path) { return picturePreview(path, LargestPane); }) {}
  const GraphicType* type() const { return type_; }

 protected:
  bool recognizes(const std::string& path, const GraphicType* chosen) {
    // Set before the answer is given, so a refused file leaves null here and not the type of an
    // earlier one.
    type_ = RecognizeGraphicType(path, chosen);
    if (!type_) ShowMessageId(StringId::FileNotRecognizedUnable, BoxOk | BoxWarning, {}, dialog_.window());
    return type_;
  }

 private:
  // Points into the session's list of types, so it stays good after the listener is gone.
  const GraphicType* type_ = nullptr;
};

}  // namespace

// ---- Any picture

static constexpr const char* LastType = "LastGraphicImport";

// The result points into the list of graphicTypes, and chooseAnyPicture works out an index from
// it. It is null only when that list is empty, since otherwise readTypes has added all pictures.
const GraphicType* lastPictureType() {
  const GraphicType* last = findGraphicType(TypeList::Import, ReadSetting(ImportOptions, LastType));
  return last ? last : findGraphicType(TypeList::Import, LoadStringRes(StringId::AllPictures));
}

// The name is stored, not the position, so it still fits after types are added to the settings.
void rememberPictureType(const GraphicType& type) { WriteSetting(ImportOptions, LastType, type.name); }

namespace {

class ImportListener : public PictureListener {
  // All files go on being offered to who saw all; else the next dialog begins with files like this one.
  bool accepts(FileChooser& chooser) override {
    // The chooser's position counts in request.types, which fileTypesOf made in the order of
    // graphicTypes.
    const GraphicType& chosen = graphicTypes(TypeList::Import)[std::size_t(chooser.type())];
    if (!recognizes(chooser.path(), &chosen)) return false;
    // With all files chosen and a JPEG picked, all files is remembered; with a PNG type chosen and
    // a JPEG picked, it is the JPEG type.
    rememberPictureType(chosen.kind == 'U' ? chosen : *type());
    return true;
  }
};

}  // namespace

static ChosenPicture chooseAnyPicture(FileDialogKind kind) {
  const std::vector<GraphicType>& types = graphicTypes(TypeList::Import);
  // This must come before lastPictureType, whose null for an empty list would spoil the
  // subtraction below.
  if (types.empty()) {
    ShowMessageId(StringId::UnableProceedCannotAccess, BoxOk | BoxWarning);
    return {};
  }
  FileRequest request = fileRequest(kind);
  request.types = fileTypesOf(TypeList::Import);
  request.type = int(lastPictureType() - types.data());
  ImportListener listener;
  const std::string path = runFileDialog(request, listener);
  // Only a real choice changes the folder; giving up leaves the remembered one.
  if (!path.empty()) rememberFolder(WorkFolder::PictureImport, path);
  return {path, listener.type()};
}

ChosenPicture choosePictureFile() { return chooseAnyPicture(FileDialogKind::ImportPicture); }
std::string chooseBackgroundPicture() { return chooseAnyPicture(FileDialogKind::BackgroundPicture).path; }

// ---- Art and borders

namespace {

constexpr const char *ArtSection = "Common\\Art&Borders", *LastCategory = "LastArtBorderCat";

struct ArtCategory {
  static constexpr char Art = 'A', Border = 'B';
  std::string name;
  std::string folder;
  char kind = Art;
};

// The text is cut at its last comma, so a folder may hold commas itself: "Old,Art,B" gives the
// folder "Old,Art" and a border. Without a comma, or without a B behind it, the whole text before
// that point is the folder of an art category.
std::vector<ArtCategory> readCategories() {
  std::vector<ArtCategory> categories;
  for (const std::string& name : SettingNames(ArtSection)) {
    // These two stand in the same section but are no categories.
    if (sameText(name, "BorderFilter") || sameText(name, "ArtBorderDir")) continue;
    const std::string text = ReadSetting(ArtSection, name);
    const std::size_t comma = text.rfind(',');
    const bool border = comma != text.npos && text.find(ArtCategory::Border, comma) != text.npos;
    categories.push_back({name, text.substr(0, comma), border ? ArtCategory::Border : ArtCategory::Art});
  }
  // The sorted order gives meaning to the position that is saved as the last category.
  std::ranges::sort(categories, {}, &ArtCategory::name);
  return categories;
}

// Lets the user switch between art and borders and between the categories of each, and moves the
// dialog to the category's folder. The categories must not be empty, and chosen_ is an index into
// all of them, not a row of the list, which shows one kind only.
class ArtListener : public PictureListener {
 public:
  ArtListener(const std::vector<ArtCategory>& categories, int chosen) : categories_(categories), chosen_(chosen) {}

 private:
  enum Item : int { ArtKind = 1056, BorderKind = 1057, Category = 1138 };

  bool opening(Dialog dialog) override {
    PictureListener::opening(dialog);
    // A kind without categories cannot be clicked, which is why the search in command finds one.
    dialog.item(ArtKind).enable(holds(ArtCategory::Art));
    dialog.item(BorderKind).enable(holds(ArtCategory::Border));
    showKind(categories_[std::size_t(chosen_)].kind);
    return true;
  }
  void command(Dialog dialog, int id, int notification) override {
    // The row's data is the index of the category, put there by showKind.
    if (id == Category && notification == Chosen)
      goTo(int(dialog.item(Category).data(dialog.item(Category).selected())));
    if (notification != Clicked || (id != ArtKind && id != BorderKind)) return;
    const char kind = id == ArtKind ? ArtCategory::Art : ArtCategory::Border;
    // A click on the kind already shown must not throw the user back to its first category.
    if (categories_[std::size_t(chosen_)].kind == kind) return;
    chosen_ = int(std::ranges::find(categories_, kind, &ArtCategory::kind) - categories_.begin());
    showKind(kind);
  }
  bool accepts(FileChooser& chooser) override {
    // No chosen type is passed, so what the file holds decides alone.
    if (!recognizes(chooser.path(), nullptr)) return false;
    WriteSetting(ImportOptions, LastCategory, std::to_string(chosen_));
    return true;
  }

  bool holds(char kind) const { return std::ranges::find(categories_, kind, &ArtCategory::kind) != categories_.end(); }

  // Expects chosen_ to be of this kind already; otherwise no row would be selected while goTo
  // still opened its folder.
  void showKind(char kind) {
    dialog_.checkRadio(ArtKind, BorderKind, kind == ArtCategory::Art ? ArtKind : BorderKind);
    const Control list = dialog_.item(Category);
    list.clear();
    for (int i = 0; i < int(categories_.size()); ++i) {
      if (categories_[std::size_t(i)].kind != kind) continue;
      // With art, border, art, the third category becomes row 1 of the art list but carries the
      // data 2.
      const int place = list.add(categories_[std::size_t(i)].name, i);
      if (i == chosen_) list.select(place);
    }
    goTo(chosen_);
  }
  void goTo(int category) {
    chosen_ = category;
    // Works on a copy, so the category keeps its folder as the settings gave it.
    std::string folder = categories_[std::size_t(category)].folder;
    EnsureFileOnCd(folder, StringId::KeyClipartCD);
    chooser->setFolder(folder);
  }

  // A reference to the caller's list, which has to outlive the listener.
  const std::vector<ArtCategory>& categories_;
  int chosen_;
};

}  // namespace

ChosenPicture chooseArtOrBorder() {
  const std::vector<ArtCategory> categories = readCategories();
  if (categories.empty()) {
    ShowMessageId(StringId::NoArtBordersClipart, BoxOk | BoxWarning);
    return {};
  }
  // Missing or unreadable text counts as 0, and a position past the end becomes the last: 9 with
  // five categories gives 4.
  const int last =
      std::clamp(std::atoi(ReadSetting(ImportOptions, LastCategory).c_str()), 0, int(categories.size()) - 1);
  const std::string filter = ReadSetting(ArtSection, "BorderFilter");
  // The text up to the first comma names the import type. When no such type is listed, the dialog
  // offers all files.
  const GraphicType* type = findGraphicType(TypeList::Import, filter.substr(0, filter.find(',')));
  FileRequest request = fileRequest(FileDialogKind::ArtAndBorders);
  request.types = {type ? fileType(type->name, type->fileExtension()) : allFiles()};
  ArtListener listener(categories, last);
  const std::string path = runFileDialog(request, listener);
  return {path, listener.type()};
}

// ---- One that was lost

namespace {

// Gives the letters that GraphicType::kind uses; whatever is neither EPS nor a metafile counts as
// raster.
char kindOf(const PictureEntry& entry) {
  switch (entry.pictureType) {
    case PictureTypeCode::PlainEps:
    case PictureTypeCode::EpsWithHeader:
    case PictureTypeCode::EpsWithMetafile:
      return '-';
    case PictureTypeCode::WindowsMetafile:
    case PictureTypeCode::PlaceableMetafile:
    case PictureTypeCode::EnhancedMetafile:
      return 'V';
    default:
      return 'R';
  }
}

// Takes only a file of the same kind as the lost one, so that an EPS is not replaced by a bitmap.
class LostPictureListener : public FileListener {
 public:
  explicit LostPictureListener(char kind) : kind_(kind) {}
  const GraphicType* type() const { return type_; }

 private:
  bool accepts(FileChooser& chooser) override {
    // Also set for a file that is then refused, so type() counts only after the dialog has
    // returned a path.
    type_ = DetectGraphicType(chooser.path());
    if (type_ && isOfKind(*type_, kind_)) return true;
    ShowMessageBox(formatText(StringId::UnableUseFileAs, {GetPathFileName(chooser.path())}), BoxOk | BoxWarning);
    return false;
  }

 public:
  static bool isOfKind(const GraphicType& type, char kind) {
    // A raster picture may be replaced by a bitmap type too. Types of kind U fit no lost picture,
    // which keeps the two general entries out of the dialog.
    return type.kind == kind || (kind == 'R' && type.kind == 'B');
  }

 private:
  char kind_;
  const GraphicType* type_ = nullptr;
};

}  // namespace

// Of the entry only the format name changes, and only after a choice; the new path is returned for
// the caller to store.
std::string chooseLostPicture(PictureEntry& entry) {
  const char kind = kindOf(entry);
  FileRequest request = fileRequest(FileDialogKind::MissingPicture);
  request.name = GetPathFileName(entry.path);
  const std::vector<GraphicType>& types = graphicTypes(TypeList::Import);
  const std::vector<FileType> offered = fileTypesOf(TypeList::Import);
  for (std::size_t i = 0; i < types.size(); ++i) {
    if (!LostPictureListener::isOfKind(types[i], kind)) continue;
    // Types of other kinds are skipped, so positions here differ from those in graphicTypes. The
    // size before the push is the place that this type is about to get.
    if (sameText(types[i].extension, entry.formatName)) request.type = int(request.types.size());
    request.types.push_back(offered[i]);
  }
  LostPictureListener listener(kind);
  const std::string path = runFileDialog(request, listener);
  if (path.empty()) return path;
  rememberFolder(WorkFolder::PictureImport, path);
  // The type cannot be null here, as accepts lets no file through without one.
  entry.formatName = listener.type()->extension;
  return path;
}

// Compares the extensions as the settings write them, so the "y" that EpsImport stores finds the
// EPS type, where "eps" would not match it.
bool knowsFormat(const PictureEntry& entry) {
  return std::ranges::any_of(graphicTypes(TypeList::Import),
                             [&](const GraphicType& type) { return sameText(type.extension, entry.formatName); });
}

}  // namespace fv
