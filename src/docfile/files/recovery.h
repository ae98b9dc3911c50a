// Working files that a crash has left.
#pragma once

#include <string>

namespace fv {

struct Publication;

// One that holds work; empty when there is none. Those that hold nothing are deleted, those of running programs left
// alone. It is opened with OpenFlags::InPlace.
std::string FindRecoverableWork();
std::string findWorkOnFile(const std::string& usersFile);  // what was never saved to that file

// Embedded files and objects that no table names: the last undo step that led back to them is gone, or a crash came
// before they were taken in.
void PurgeOrphanStorages(Publication& publication);

}  // namespace fv
