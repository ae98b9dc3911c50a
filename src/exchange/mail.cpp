#include "exchange/mail.h"

#include <string>

#include "docfile/doors.h"
#include "docfile/preferences.h"
#include "docfile/save_publication.h"
#include "frame/command_table.h"
#include "model/publication.h"
#include "platform/desktop/desktop.h"
#include "shared/busy_cursor.h"
#include "shared/command_ids.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv {

static constexpr const char* MailProgram = "xdg-email";

// With all changes, whether or not the user has saved them.
static FileError copyPublication(Publication& publication, const std::string& path) {
  if (publication.modified && !SavePublication({}, SaveMode::Autosave)) return FileError::Other;
  return copyForOthers(publication, path);
}

static std::string attachmentName(const Publication& publication) {
  const std::string name = GetPathFileName(publication.fileName.empty() ? publication.name : publication.fileName);
  const std::string& extension = programOptions().extensions[std::size_t(StoredFile::Publication)];
  return name.find('.') == name.npos ? name + "." + extension : name;
}

static void sendByMail() {
  Publication* publication = openPublication();
  const TempFile place = MakeTempFileName();
  if (!publication || place.path.empty()) return;
  const BusyScope busy;
  // In a folder of its own, so that it can have the name that the reader is to see.
  const std::string folder = place.path + ".mail", path = joinPath(folder, attachmentName(*publication));
  if (makeFolder(folder) != FileError::None || copyPublication(*publication, path) != FileError::None) return;
  const Process mail = Process::start(MailProgram, {"--attach", path});
  static constexpr int Patience = 3000;  // milliseconds; some mail programs stay until the letter is sent
  if (!mail || !mail.waitForEnd(Patience) || mail.exitCode() == 0) return;
  ShowMessageBox(formatText(StringId::MailProcessingErrorCode, {mail.exitCode()}), BoxOk | BoxWarning);
}

void addMailCommand() {
  addCommands(
      {{CommandId::Send,
        sendByMail,
        {.needs = [](const MenuFacts&) { return isInstalled(MailProgram); }, .endsEdit = true, .keepsPreview = true}}});
}

}  // namespace fv
