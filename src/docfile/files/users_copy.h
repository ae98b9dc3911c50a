// The way of what was saved from the working file into the user's own, which has its old content or the new one at
// every moment. A large one is copied on a thread of its own, so that nobody waits for it.
#pragma once

#include <string>

namespace fv {

enum class FileError : int;
struct Publication;

// Failed is the file at which a failure came. Until the copy has come the working file may not be committed again.
FileError beginUsersCopy(Publication& publication, const std::string& target, bool anew, std::string& failed);
bool isUsersCopyDone(const Publication& publication);  // or none was begun
// Waits for it. The path is empty when none was begun.
FileError endUsersCopy(Publication& publication, std::string& path);

// What was saved last, in whatever mode, without a word of where the user's file lies or of what he has deleted.
FileError copyForOthers(Publication& publication, const std::string& path);

}  // namespace fv
