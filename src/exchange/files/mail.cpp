#include "exchange/files/mail.h"

#include <string>

#include "docfile/doors.h"
#include "docfile/files/save_publication.h"
#include "docfile/files/users_copy.h"
#include "docfile/preferences.h"
#include "drawing/printing/page_ranges.h"
#include "frame/commands/command_table.h"
#include "model/publication.h"
#include "platform/desktop/desktop.h"
#include "platform/files/folders.h"
#include "shared/busy_cursor.h"
#include "shared/command_ids.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/layout/left_over_text.h"

namespace fv {

static constexpr const char* MailProgram = "xdg-email";

static std::string attachmentName(const Publication& publication) {
  const std::string name = GetPathFileName(publication.fileName.empty() ? publication.name : publication.fileName);
  const std::string& extension = programOptions().extensions[std::size_t(StoredFile::Publication)];
  return name.find('.') == name.npos ? name + "." + extension : name;
}

// With all changes, whether or not the user has saved them, and under the name that the reader is to see. Mail programs
// read the copy when the letter goes out, maybe after this program has ended: the system clears it away. Empty: there
// is none, and the user knows why.
static std::string copyToSend(Publication& publication) {
  if (publication.modified && !SavePublication({}, SaveMode::Autosave)) return {};
  std::string folder;
  if (makeUniqueFolder(temporaryFolder(), "folvanta-mail-", folder) == FileError::None) {
    const std::string copy = joinPath(folder, attachmentName(publication));
    if (copyForOthers(publication, copy) == FileError::None) return copy;
    removeFolder(folder);
  }
  ShowMessageId(StringId::ErrorOccurredWhenTrying, BoxOk | BoxWarning);
  return {};
}

static void sendByMail() {
  if (!openPublication()) return;
  if (!userAcceptsTextWithoutRoom(pagesWithoutRoom(allPages(openPublication()->pages.pageCount(), PagesOf::All))))
    return;
  const BusyScope busy;
  const std::string copy = copyToSend(*openPublication());
  if (copy.empty()) return;
  const Process mail = Process::start(MailProgram, {"--attach", copy});
  static constexpr int Patience = 3000;  // milliseconds; some mail programs stay until the letter is sent
  if (!mail || !mail.waitForEnd(Patience) || mail.exitCode() == 0) return;
  ShowMessageId(StringId::MailProcessingErrorCode, BoxOk | BoxWarning);
}

void addMailCommand() {
  addCommands(
      {{CommandId::Send,
        sendByMail,
        {.needs = [](const MenuFacts&) { return isInstalled(MailProgram); }, .endsEdit = true, .keepsPreview = true}}});
}

}  // namespace fv
