// Writing the open publication: into its working file, and from there as a whole to the place of the user's file.
#pragma once

#include <string>

#include "model/shown_page.h"

namespace fv {

enum class FileError : int;
struct Publication;
struct ShownPage;

enum class SaveMode {
  User = 1,
  Behind = 4,      // the same into its own file, which comes while the user goes on: see finishSaving
  Autosave = 2,    // into the working file alone
  LastMoment = 3,  // the same without a sign or a word: there may be no screen any more
};

void reportSaveFailure(FileError error, const std::string& path);

// Another program, another window of this one, or another machine with a synchronised folder has saved the same file.
enum class OtherChanges { Replace, SaveAs, Cancel };
OtherChanges askAboutOtherChanges(const std::string& file);

// Without a path to the publication's own file. False when it failed; the user knows why, and everything is as it was.
bool SavePublication(ShownPage& shown, const std::string& path, SaveMode mode);

// Waits for a file that is still coming. False when it never came; the user knows why, and has unsaved changes again.
bool finishSaving(Publication& publication, SaveMode mode = SaveMode::User);

}  // namespace fv
