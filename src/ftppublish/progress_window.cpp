#include "ftppublish/progress_window.h"

#include <string>

#include "ftppublish/resource_library.h"
#include "platform/desktop/dialogs/dialog.h"
#include "shared/dialog_ids.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

enum Item : int { Bar = 1006, Detail = 1008, Status = 1010 };

constexpr std::size_t LongestDetail = 52;  // letters that have room on one line

// Of a long path its beginning and its end tell the most.
std::string shortened(std::string_view text) {
  const auto isInside = [&](std::size_t at) { return at < text.size() && (std::uint8_t(text[at]) & 0xC0) == 0x80; };
  if (text.size() <= LongestDetail) return std::string(text);
  std::size_t first = LongestDetail / 3, last = text.size() - (LongestDetail - first);
  while (isInside(first)) --first;
  while (isInside(last)) ++last;
  return std::string(text.substr(0, first)) + "…" + std::string(text.substr(last));
}

}  // namespace

struct CopyProgressDialog::Listener : DialogListener {
  void command(Dialog window, int id, int notification) override {
    if (id != DialogCancel || notification != Clicked) return;
    cancelled = true;
    window.item(DialogCancel).enable(false);
  }

  Dialog dialog;
  bool cancelled = false;
};

CopyProgressDialog::CopyProgressDialog(std::string_view caption) : listener_(std::make_shared<Listener>()) {
  DialogDescription description = dialogOf(DialogId::FtpProgress);
  description.caption = caption;
  listener_->dialog = createBlockingDialog(activeWindow(), description, listener_);
  listener_->dialog.item(Bar).setRange(0, 100);
  listener_->dialog.item(Bar).setName(textOf(StringId::FtpProgressBar));
  listener_->dialog.item(Status).focus();  // an Enter too many, meant for the dialog before, must not press Cancel
}

CopyProgressDialog::~CopyProgressDialog() { listener_->dialog.close(0); }

void CopyProgressDialog::setCaption(std::string_view caption) { listener_->dialog.setCaption(caption); }

void CopyProgressDialog::showStatus(std::string_view status, std::string_view detail) {
  listener_->dialog.item(Status).setText(status);
  listener_->dialog.item(Detail).setText(shortened(detail));
}

void CopyProgressDialog::setPosition(int percent) { listener_->dialog.item(Bar).setPosition(percent); }

bool CopyProgressDialog::isCancelled() const { return listener_->cancelled; }

}  // namespace fv::ftppublish
