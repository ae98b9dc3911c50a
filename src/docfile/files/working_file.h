// The file behind an open publication: pages that are not in memory lie in it, and after a crash it holds what was
// written last. The user's own file is open only until everything has come from there.
#pragma once

#include <optional>
#include <string>

#include "platform/files/compound_file.h"

namespace fv {

struct Publication;

std::string GetWorkingFileName(const Publication& publication);  // empty while it has none
// Both stand beside it and go with it: one for the story editor, and one that says where a save is on its way to.
std::string storyFileOf(const std::string& workingFile);
std::string targetFileOf(const std::string& workingFile);
void removeWorkingFile(const std::string& path);

// An empty one. Its storages stay open, and the file locked, until it is closed: see workingStorages.
FileError CreateWorkingFile(Publication& publication);
// One with the content of a file, which can be read at once while the rest of it comes.
FileError copyIntoWorkingFile(Publication& publication, const std::string& path);
std::optional<int> workingFileProgress(Publication& publication);  // percent; none when it is complete
// Waits until everything is there. When that fails the publication cannot go on; InUse: another program has changed the
// user's file meanwhile.
FileError completeWorkingFile(Publication& publication);
// A working file that a crash has left.
FileError takeWorkingFile(Publication& publication, const std::string& path);
// Removes one whose program was ended before it was whole.
bool dropIncompleteFile(const std::string& path);
// Goes on in a copy of the user's file, which holds the same; in the old one when that fails.
FileError renewWorkingFile(Publication& publication, const std::string& path);
// Leaves the file where it is, for another attempt.
void letGoOfWorkingFile(Publication& publication);
// Deletes the file.
void CloseWorkingFile(Publication& publication);

}  // namespace fv
