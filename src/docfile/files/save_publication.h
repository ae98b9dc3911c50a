// Writing the open publication: into its working file, and from there as a whole to the place of the user's file, which
// has its old content or the new one at every moment.
#pragma once

#include <string>

namespace fv {

enum class FileError : int;
struct Publication;
struct ShownPage;

enum class SaveMode {
  User = 1,
  Autosave = 2,    // into the working file alone
  LastMoment = 3,  // the same without a sign or a word: there may be no screen any more
};

// Another program, another window of this one, or another machine with a synchronised folder has saved the same file.
enum class OtherChanges { Replace, SaveAs, Cancel };
OtherChanges askAboutOtherChanges(const std::string& file);

// Without a path to the publication's own file. False when it failed; the user knows why, and everything is as it was.
bool SavePublication(ShownPage& shown, const std::string& path, SaveMode mode);

// What was saved last, in whatever mode, without a word of where the user's file lies or of what he has deleted.
FileError copyForOthers(Publication& publication, const std::string& path);

}  // namespace fv
