// The way of what was saved from the working file into the user's own, which has its old content or the new one at
// every moment. A large one is copied on a thread of its own, so that nobody waits for it.
#pragma once

#include <optional>
#include <string>

#include "platform/files/folders.h"

namespace fv {

struct Publication;

struct UsersCopyEnd {
  FileError error = FileError::None;
  std::string path;                // none when no copy was begun
  std::optional<FileStamp> stamp;  // taken at once: who changes the file a moment later is noticed
};

// Failed is the file at which a failure came. Until the copy has come the working file may not be committed again.
FileError beginUsersCopy(Publication& publication, const std::string& target, bool anew, std::string& failed);
bool isUsersCopyDone(const Publication& publication);  // or none was begun
UsersCopyEnd endUsersCopy(Publication& publication);   // waits for it

// What was saved last, in whatever mode, without a word of where the user's files lie, of what he has deleted, or of
// where and when his photos were taken.
FileError copyForOthers(Publication& publication, const std::string& path);

}  // namespace fv
