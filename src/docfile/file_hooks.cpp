#include "docfile/file_hooks.h"

#include "shared/session.h"

namespace fv {

FileHooks& fileHooks() { return session().part<FileHooks>(); }
void SetFileHooks(FileHooks hooks) { fileHooks() = std::move(hooks); }

}  // namespace fv
