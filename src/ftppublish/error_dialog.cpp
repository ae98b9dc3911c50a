#include "ftppublish/error_dialog.h"

#include "ftppublish/ftp_session.h"
#include "ftppublish/resource_library.h"
#include "platform/desktop/dialogs/dialog.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

enum Item : int { More = 1017, Summary = 1018, Details = 1019 };

class FtpErrorDialog : public DialogListener {
 public:
  FtpErrorDialog(std::string_view summary, std::string_view details) : summary_(summary), details_(details) {}

  bool opening(Dialog dialog) override {
    dialog.item(Summary).setText(summary_);
    dialog.item(Details).setText(details_);
    dialog.item(Details).setName(textOf(StringId::FtpError));
    dialog.item(More).setText(textOf(StringId::FtpMore));
    return true;
  }

  void command(Dialog dialog, int id, int notification) override {
    if (notification != Clicked) return;
    if (id == DialogOk || id == DialogCancel) dialog.close(DialogOk);
    if (id != More) return;
    const bool more = !dialog.item(Details).isVisible();
    dialog.item(Details).show(more);
    dialog.item(More).setText(textOf(more ? StringId::FtpLess : StringId::FtpMore));
    dialog.fit();
  }

 private:
  std::string_view summary_, details_;
};

}  // namespace

void ShowError(std::string_view title, std::string_view summary, const FtpSession& session) {
  const std::string details =
      std::string(textOf(StringId::FtpLastCommand)) + session.lastCommand + "\n\n" + session.lastErrorText;
  FtpErrorDialog listener(summary, details);
  DialogDescription description = dialogOf(DialogId::FtpError);
  description.caption = title.empty() ? textOf(StringId::FtpError) : title;
  const PointerForUser pointer;
  runDialog(activeWindow(), description, listener);
}

}  // namespace fv::ftppublish
