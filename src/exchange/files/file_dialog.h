// One file chooser for all that the program opens and saves: its title, where it starts, its types and its rules.
#pragma once

#include <string>
#include <vector>

#include "docfile/preferences.h"
#include "platform/desktop/dialogs/file_chooser.h"

namespace fv {

enum class StringId : int;

enum class FileDialogKind : int {
  Open = 0,
  SaveAs = 1,
  ImportPicture = 2,
  ExportPicture = 3,
  ImportText = 4,
  MissingPicture = 5,
  ArtAndBorders = 7,
  ImportStyles = 11,
  SavePicture = 12,
  PrintToFile = 13,
  SaveStylesheet = 15,
  OpenAddressList = 16,
  NewAddressList = 17,
  OpenPortfolio = 18,
  SavePortfolio = 19,
  LinkToFile = 20,
  BackgroundPicture = 21,
  PublishFolder = 22,
};

// Without types and name, which the caller adds.
FileRequest fileRequest(FileDialogKind kind);

// "Folvanta Publications (*.FVP)".
FileType fileType(std::string_view name, std::string_view extension);
FileType fileType(StringId name, std::string_view extension);
FileType fileType(StoredFile kind);  // with the extension that the user gave to such files
FileType allFiles();

// Completes the types with that of the file, if it has another one, and with all files. Its own is chosen, else all.
void offerFilesLike(FileRequest& request, const std::string& path);

// The publication's name for a file of that ending.
std::string publicationNameWith(std::string_view extension);

// To the folder and with the extension of another kind of file.
void goToFiles(FileChooser& chooser, WorkFolder folder, StoredFile kind);

// The page view has the focus afterwards.
std::string runFileDialog(const FileRequest& request, FileListener& listener);
// For an object on the page; without a caption, the one that it links to.
std::string chooseObjectFile(std::string_view caption, const std::string& present = {});

}  // namespace fv
