#include "writing/stories/story_library.h"

#include "platform/files/shared_library.h"
#include "shared/paths.h"
#include "shared/session.h"
#include "shared/settings.h"

namespace fv {

namespace {
struct LoadedLibrary {
  SharedLibrary file;
  StoryLibrary entries;
};
}  // namespace

StoryLibrary& storyLibrary() {
  LoadedLibrary& library = session().part<LoadedLibrary>();
  if (!library.entries && !library.file) {
    library.file = SharedLibrary(joinPath(ProgramFolder(), "scribolt.so"));
    library.entries = {library.file.procedure<std::remove_pointer_t<decltype(&CreateEdit)>>("CreateEdit"),
                       library.file.procedure<std::remove_pointer_t<decltype(&CloseEdit)>>("CloseEdit")};
  }
  return library.entries;
}

}  // namespace fv
