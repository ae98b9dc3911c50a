// The file that the user knows his publication by. It is not open while he works: what tells whether somebody else has
// changed it is the state in which this program saw it last.
#pragma once

#include <optional>
#include <string>

#include "platform/files/compound_file.h"
#include "platform/files/folders.h"

namespace fv {

struct Publication;

// Without a path: "Untitled", or a copy of something.
std::string usersFile(const Publication& publication);
// The publication has been read from there, or saved to there.
void setUsersFile(Publication& publication, const std::string& path, const std::optional<FileStamp>& stamp);
// The folder in which a drive is mounted may stay without it: what is saved there is hidden when the drive comes back.
bool isUsersFolderThere(const Publication& publication);
bool usersFileWasChanged(const Publication& publication);
// That file alone holds all of it: saving asks for a name, and proposes one that nothing has.
void leaveUsersFile(Publication& publication);

// With unsaved work the working file says where it belongs; a whole copy of it doesn't.
FileError writeOrigin(Publication& publication);
void dropOrigin(Publication& publication);
// While such a copy is on its way to the user's file, another file says so.
void noteTarget(const Publication& publication, const std::string& path);
void takeOrigin(Publication& publication);  // into the publication that was recovered
// The working file holds what the user's file holds, until the next commit. Without it a crash leaves work to recover.
void noteNothingUnsaved(Publication& publication);
bool holdsNothingUnsaved(const Storage& workingFile);
bool isWorkOnFile(const Storage& workingFile, const std::string& workingPath, const std::string& path);

}  // namespace fv
