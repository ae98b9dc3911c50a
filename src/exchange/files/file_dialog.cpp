#include "exchange/files/file_dialog.h"

#include <algorithm>

#include "model/publication.h"
#include "platform/files/ascii.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_texts.h"
#include "shared/number_of.h"
#include "shared/paths.h"
#include "shared/program_state.h"
#include "shared/resource_tables.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv {
namespace {

constexpr DialogId NoControls{};

struct KindRow {
  FileDialogKind kind;
  StringId title;
  WorkFolder folder;
  std::string_view extension;  // fixed, or that of a kind of file
  StoredFile file = StoredFile::Count;
  bool saving = false;
  DialogId controls = NoControls;
};

using enum FileDialogKind;

constexpr KindRow Kinds[] = {
    {Open, StringId::Open, WorkFolder::Publications, "", StoredFile::Publication, false, DialogId::OpenWithPreview},
    {SaveAs, StringId::SaveAs, WorkFolder::Publications, "", StoredFile::Publication, true, DialogId::SavePublication},
    {ImportPicture, StringId::ImportPicture, WorkFolder::PictureImport, "", StoredFile::Count, false,
     DialogId::OpenWithPreview},
    {ExportPicture, StringId::ExportAsPicture, WorkFolder::PictureExport, "", StoredFile::Count, true,
     DialogId::ExportPictureFile},
    {ImportText, StringId::ImportText, WorkFolder::TextImport, "", StoredFile::Count, false, DialogId::ImportTextFile},
    {MissingPicture, StringId{}, WorkFolder::PictureImport, "", StoredFile::Count, false, DialogId::SpecifyFilename},
    {ArtAndBorders, StringId{}, WorkFolder::PictureImport, "", StoredFile::Count, false, DialogId::ArtAndBorders},
    {ImportStyles, StringId::ImportStyles, WorkFolder::Publications, "", StoredFile::Publication},
    {SavePicture, StringId::SaveAs, WorkFolder::PictureExport, "bmp", StoredFile::Count, true, DialogId::PrintToFile},
    {PrintToFile, StringId::PrintFile, WorkFolder::PrintFiles, "prn", StoredFile::Count, true, DialogId::PrintToFile},
    {SaveStylesheet, StringId::SaveStylesheet, WorkFolder::Stylesheets, "", StoredFile::Stylesheet, true},
    {OpenAddressList, StringId::OpenExistingAddressList, WorkFolder::AddressLists, "", StoredFile::AddressList, false,
     DialogId::OpenAddressFile},
    {NewAddressList, StringId::CreateNewAddressList, WorkFolder::AddressLists, "", StoredFile::AddressList, true},
    {OpenPortfolio, StringId::Open, WorkFolder::Portfolios, "", StoredFile::Portfolio},
    {SavePortfolio, StringId::SaveAs, WorkFolder::Portfolios, "", StoredFile::Portfolio, true},
    {LinkToFile, StringId::SelectFileLink, WorkFolder::WebSites, ""},
    {BackgroundPicture, StringId::ImportBackgroundPicture, WorkFolder::PictureImport, "", StoredFile::Count, false,
     DialogId::OpenWithPreview},
    {PublishFolder, StringId{}, WorkFolder::WebSites, "", StoredFile::Count, true, DialogId::PublishToFolder},
};

}  // namespace

FileRequest fileRequest(FileDialogKind kind) {
  const KindRow& row = *std::ranges::find(Kinds, kind, &KindRow::kind);
  const ProgramOptions& options = programOptions();
  FileRequest request{.saving = row.saving, .pickFolder = kind == PublishFolder};
  if (row.controls != NoControls) request.dialog = describeDialog(numberOf(row.controls));
  if (const DialogRow* known = findDialogRow(numberOf(row.controls)); known && known->helpId) {
    request.help = [topic = known->helpId] { ShowHelpTopic(HelpCommand::Topic, topic); };
  }
  if (row.title != StringId{}) request.dialog.caption = LoadStringRes(row.title);
  request.folder = options.folders[std::size_t(row.folder)];
  request.extension = row.file == StoredFile::Count ? row.extension : options.extensions[std::size_t(row.file)];
  return request;
}

static std::string inCapitals(std::string_view extension) {
  std::string capitals(extension);
  std::ranges::transform(capitals, capitals.begin(), [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
  return capitals;
}

FileType fileType(std::string_view name, std::string_view extension) {
  return {fillPattern("%s (*.%s)", {name, inCapitals(extension)}), "*." + std::string(extension)};
}

FileType fileType(StringId name, std::string_view extension) { return fileType(LoadStringRes(name), extension); }

FileType fileType(StoredFile kind) {
  static constexpr StringId Names[] = {StringId::Publications,   StringId::Templates,        StringId::Stylesheets,
                                       StringId::PortfolioFiles, StringId::AddressListFiles, StringId::Publications};
  return fileType(Names[std::size_t(kind)], programOptions().extensions[std::size_t(kind)]);
}

FileType allFiles() { return {fileType(StringId::AllFiles, "*").name, "*"}; }

std::string publicationNameWith(std::string_view extension) {
  const Publication* publication = openPublication();
  if (!publication) return {};
  const std::string ending = GetFileExtension(publication->fileName);
  const std::string name =
      publication->name.substr(0, publication->name.size() - (ending.empty() ? 0 : ending.size() + 1));
  return name + "." + std::string(extension);
}

void goToFiles(FileChooser& chooser, WorkFolder folder, StoredFile kind) {
  chooser.setFolder(programOptions().folders[std::size_t(folder)]);
  chooser.setExtension(programOptions().extensions[std::size_t(kind)]);
}

std::string runFileDialog(const FileRequest& request, FileListener& listener) {
  FileChooser chooser(request, listener);
  const std::string path = chooser.run(mainWindow());
  programState().pageView.focus();
  return path;
}

void offerFilesLike(FileRequest& request, const std::string& path) {
  const std::string extension = GetFileExtension(path);
  const auto isLike = [&](const FileType& type) { return matchesAny(GetPathFileName(path), type.pattern); };
  const auto known = std::ranges::find_if(request.types, isLike);
  request.type = int(known - request.types.begin());
  if (known == request.types.end() && !extension.empty()) {
    request.types.push_back(fileType(formatText(StringId::Files, {inCapitals(extension)}), extension));
  }
  request.types.push_back(allFiles());
}

// They lie with the pictures for the page, not with Web sites.
std::string chooseObjectFile(std::string_view caption, const std::string& present) {
  FileRequest request = fileRequest(FileDialogKind::LinkToFile);
  if (!caption.empty()) request.dialog.caption = caption;
  request.folder = programOptions().folders[std::size_t(WorkFolder::PictureImport)];
  offerFilesLike(request, present);
  FileListener plain;
  const std::string path = runFileDialog(request, plain);
  if (!path.empty()) rememberFolder(WorkFolder::PictureImport, path);
  return path;
}

}  // namespace fv
