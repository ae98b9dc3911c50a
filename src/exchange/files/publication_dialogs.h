// Opening publications and saving them under a new name, and the question about changes that nobody has saved.
#pragma once

#include <optional>
#include <string>

#include "platform/graphics/image.h"

namespace fv {

struct FrameHooks;

// Changes nothing when the file can't be opened; the user knows why.
enum class OpenAs {
  ItIs,
  Untitled,
  FileToEdit,  // a template becomes untitled, unless it is to be edited itself
  Template,    // from a wizard: untitled, and the user's folders and recent files stay
};
bool OpenPublicationFile(const std::string& path, OpenAs as = OpenAs::ItIs);
std::optional<Image> previewOfPublication(const std::string& path);  // the one in its file

// False when the user wants to go on with the publication, or it could not be saved.
bool QuerySaveChanges();

bool openChosenPublication();  // once the user has agreed to close the open one
bool SaveAsCommand();          // whether it was saved

void connectPublicationDialogs(FrameHooks& hooks);

}  // namespace fv
