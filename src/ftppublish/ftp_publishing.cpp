#include "ftppublish/ftp_publishing.h"

#include "ftppublish/account_dialog.h"
#include "ftppublish/resource_library.h"
#include "platform/files/folders.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

// Beside the library, wherever the program that calls it lies.
std::string resourceFolder() { return folderOfCode(reinterpret_cast<const void*>(&resourceFolder)) + "/Hoistrx"; }

StringId messageFor(int result) {
  switch (result) {
    case AccountDialog::Copied:
      return StringId::FtpCopied;
    case AccountDialog::NotConnected:
      return StringId::FtpUnableToConnect;
    case AccountDialog::CopyCancelled:
      return StringId::FtpCopyCancelled;
    case AccountDialog::CopyFailed:
      return StringId::FtpCopyFailed;
    default:
      return {};
  }
}

}  // namespace

int DoFtpCopy(const std::string& folder, const std::string& callerKey) {
  const ResourceLibrary resources(resourceFolder());
  const int result = AccountDialog(callerKey, AccountDialog::Upload, folder).run();
  const StringId message = messageFor(result);
  if (message == StringId{}) return 0;
  showBox(message);
  return 1;
}

int DoFtpMaintain(const std::string& callerKey) {
  const ResourceLibrary resources(resourceFolder());
  AccountDialog(callerKey, AccountDialog::Maintain).run();
  return 0;
}

}  // namespace fv::ftppublish
