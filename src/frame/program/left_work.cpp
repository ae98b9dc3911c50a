#include "frame/program/left_work.h"

#include "docfile/doors.h"
#include "docfile/files/file_probe.h"
#include "docfile/files/open_publication.h"
#include "docfile/files/users_file.h"
#include "docfile/files/working_file.h"
#include "docfile/preferences.h"
#include "frame/frame_hooks.h"
#include "frame/program/new_publication.h"
#include "frame/window/window_title.h"
#include "model/doors.h"
#include "model/publication.h"
#include "shared/message_boxes.h"
#include "shared/string_ids.h"

namespace fv {

bool openOrTell(const std::string& path, int flags) {
  OpenFailure failure = OpenFailure::None;
  if (OpenPublication(path, PageNumber(1), flags, &failure)) {
    publicationWasOpened();
    return true;
  }
  if (failure == OpenFailure::InUse) ShowMessageId(StringId::CannotOpenFileSharing, BoxWarning);
  if (failure == OpenFailure::Unreadable) ShowMessageId(StringId::CannotOpenFileVerify, BoxWarning);
  return false;
}

bool offerRecovery(const std::string& work) {
  if (work.empty()) return false;
  if (ShowMessageId(StringId::UnsavedWorkDetectedAttempt, BoxYesNo | BoxQuestion) != BoxAnswer::Yes) {
    // A letter that was typed for another window may have answered. What is kept is offered again.
    constexpr unsigned Sure = BoxYesNo | BoxQuestion | BoxSecondDefault;
    if (ShowMessageId(StringId::AbandonChangesMadeSince, Sure) == BoxAnswer::Yes) removeWorkingFile(work);
    return false;
  }
  if (!openOrTell(work, OpenFlags::InPlace)) return false;
  const Publication& publication = *openPublication();
  if (const std::string file = usersFile(publication); !file.empty())
    rememberFolder(isTemplate(publication) ? WorkFolder::Templates : WorkFolder::Publications, file);
  MarkModified();
  UpdateMainWindowTitle();
  frameHooks().storyEditor(StoryTask::OfferWriting);
  return true;
}

}  // namespace fv
