// Where the user picks, changes, adds and deletes sites, and begins the work with one.
#pragma once

#include <string>
#include <vector>

#include "ftppublish/site_accounts.h"
#include "platform/desktop/dialogs/dialog.h"

namespace fv::ftppublish {

class AccountDialog : public DialogListener {
 public:
  enum Mode { Upload, Maintain };
  enum Result : int { Cancelled = 0, Copied = 1, NotConnected = 2, CopyCancelled = 3, CopyFailed = 4 };

  AccountDialog(const std::string& callerKey, Mode mode, std::string folder = {});

  int run();  // a Result

 private:
  bool opening(Dialog dialog) override;
  void command(Dialog dialog, int id, int notification) override;
  ControlHelp help(Dialog dialog, const std::vector<std::string>& words) override;

  void fillNames(const Dialog& dialog);
  void showAccount(const Dialog& dialog, int index);
  // True when the site that is shown then isn't the one that was there: another folder, or another account.
  bool takeFields(const Dialog& dialog);
  bool takeName(const Dialog& dialog);
  void deleteCurrent(const Dialog& dialog);
  void cancel(const Dialog& dialog);
  void begin(const Dialog& dialog);
  int work(class FtpSession& session, const std::string& name);

  FtpAccountList accounts_;
  Mode mode_;
  std::string folder_;
  int result_ = Cancelled;   // also where the program ends around the dialog
  bool otherShown_ = false;  // by the very click that now presses OK
};

}  // namespace fv::ftppublish
