#include "ftppublish/ftp_session.h"

#include <algorithm>
#include <utility>

#include "ftppublish/resource_library.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/files/clock.h"
#include "shared/busy_cursor.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

constexpr int ShortWork = 1000;  // milliseconds

std::string reasonOf(int code) {
  switch (code) {
    case FtpSilence:
      return std::string(textOf(StringId::OperationTimedOut));
    case FtpUnknownServer:
      return std::string(textOf(StringId::ServerNameCouldNot));
    case FtpNotConnected:
      return std::string(textOf(StringId::AttemptConnectServerFailed));
    case FtpNotTrusted:
      return std::string(textOf(StringId::FtpUserAborted));
    case FtpBadName:
      return std::string(textOf(StringId::FtpInvalidCharacters));
    default:
      return code < 100 ? std::string(textOf(StringId::ErrorReadingFile)) : filledText(StringId::ErrorCode, {code});
  }
}

// A server may say back what it was told.
std::string without(std::string text, const std::string& secret) {
  for (std::size_t at = 0; !secret.empty() && (at = text.find(secret, at)) != text.npos; at += 3)
    text.replace(at, secret.size(), "***");
  return text;
}

}  // namespace

// One thing asked of the server.
struct FtpSession::Step {
  explicit Step(FtpSession& session) : session(session) {
    if (session.steps_++ == 0 && !session.progressShown_) session.begun_ = systemClock().milliseconds();
  }
  ~Step() {
    if (--session.steps_ == 0 && !session.progressShown_) session.closeWindow();
  }
  FtpSession& session;
};

FtpSession::FtpSession(FtpAccount& account, std::string proxy, bool progressWindows)
    : progressTitle(textOf(StringId::FtpCopyingTitle)),
      account_(account),
      proxy_(std::move(proxy)),
      client_([this] { return waitForServer(); }),
      folder_(wholeRemotePath("~/", account.remoteFolder)),
      progressEnabled_(progressWindows) {
  client_.trust = [this](const std::string& fingerprint) {
    const std::string question = filledText(StringId::FtpTrustQuestion, {account_.server});
    if (showBox(question, BoxYesNo | BoxWarning | BoxSecondDefault) != BoxAnswer::Yes) return false;
    if (!fingerprint.empty()) account_.certificate = fingerprint;
    return true;
  };
}

FtpSession::~FtpSession() {
  ShowProgress(false);
  Disconnect();
}

bool FtpSession::Connect() {
  if (connected_) return true;
  ShowProgress(true);
  Status(StringId::FtpConnecting);
  lastCommand = std::string(textOf(StringId::FtpConnectingTo)) + " " + account_.server;
  FtpSite site;
  site.server = account_.server;
  site.user = account_.userName;
  site.password = account_.password;
  site.proxy = proxy_;
  site.port = account_.port;
  site.certificate = account_.certificate;
  site.encrypted = account_.encrypted;
  connected_ = client_.connect(site);
  if (connected_) {
    account_.encrypted = client_.isEncrypted();
    folder_ = client_.folder().value_or("~/");
    const std::string& wanted = account_.remoteFolder;
    if (!wanted.empty() && !ChangeRemoteFolder(wanted, IfMissing::Fail)) {
      CreateRemotePath(wanted);
      if (!ChangeRemoteFolder(wanted, IfMissing::Create)) Disconnect();
    }
  } else {
    RecordLastError();
  }
  if (!connected_) ShowProgress(false);
  return connected_;
}

void FtpSession::Disconnect() {
  if (std::exchange(connected_, false)) client_.close();
}

std::string wholeRemotePath(std::string_view folder, std::string_view path) {
  const bool whole = path.starts_with('/') || path.starts_with('\\') || path == "~" || path.starts_with("~/");
  std::string all(whole ? "" : folder);
  all += path;
  std::vector<std::string_view> pieces;
  for (std::string_view rest = all; !rest.empty();) {
    const std::string_view piece = rest.substr(0, rest.find_first_of("/\\"));
    rest.remove_prefix(std::min(rest.size(), piece.size() + 1));
    if (piece == ".." && !pieces.empty() && pieces.back() != "~") pieces.pop_back();
    if (!piece.empty() && piece != "." && piece != "..") pieces.push_back(piece);
  }
  std::string result = all == "~" || all.starts_with("~/") ? "" : "/";
  for (const std::string_view piece : pieces) result.append(piece).append("/");
  return result;
}

bool FtpSession::ChangeRemoteFolder(std::string_view path, IfMissing ifMissing) {
  if (!connected_) return false;
  const std::string wanted = wholeRemotePath(folder_, path);
  if (wanted == folder_) return true;
  lastCommand = filledText(StringId::FtpChangingFolder, {wanted});
  const Step step(*this);
  const bool changed = client_.enterFolder(wanted) ||
                       (ifMissing == IfMissing::Create && client_.makeFolder(wanted) && client_.enterFolder(wanted));
  if (changed) {
    folder_ = wanted;
  } else {
    RecordLastError();
  }
  return changed;
}

bool FtpSession::CreateRemotePath(std::string_view path) {
  if (!connected_) return false;
  lastCommand = std::string(textOf(StringId::FtpCreatingFolder)) + " - (" + std::string(path) + ")";
  const Step step(*this);
  // A level that is there already can't be made, and the next one can.
  const std::string whole = wholeRemotePath(folder_, path);
  bool made = false;
  for (std::size_t end = whole.starts_with(folder_) ? folder_.size() : whole.find('/') + 1; end < whole.size(); ++end) {
    end = whole.find('/', end);
    made = client_.makeFolder(whole.substr(0, end));
  }
  if (!made) RecordLastError();
  return made;
}

bool FtpSession::FolderUp() {
  const std::size_t end = folder_.size() > 2 ? folder_.rfind('/', folder_.size() - 2) : folder_.npos;
  if (end != folder_.npos) return ChangeRemoteFolder(folder_.substr(0, end + 1), IfMissing::Fail);
  lastCommand = textOf(StringId::FtpFolderUp);
  lastErrorText = textOf(StringId::FtpNoFolderAbove);
  return false;
}

std::optional<std::vector<FtpEntry>> FtpSession::ListRemoteFolder() {
  const Step step(*this);
  auto entries = client_.list();
  if (!entries) RecordLastError();
  return entries;
}

std::set<std::string> FtpSession::RemoteLinks() {
  const Step step(*this);
  return client_.links();
}

bool FtpSession::RenameRemote(std::string_view from, std::string_view to) {
  const Step step(*this);
  const bool done = client_.rename(from, to);
  if (!done) RecordLastError();
  return done;
}

bool FtpSession::RemoveRemoteFile(std::string_view name) {
  const Step step(*this);
  const bool done = client_.removeFile(name);
  if (!done) RecordLastError();
  return done;
}

bool FtpSession::RemoveRemoteFolder(std::string_view name) {
  const Step step(*this);
  const bool done = client_.removeFolder(name);
  if (!done) RecordLastError();
  return done;
}

bool FtpSession::PutFile(const std::string& file, std::string_view name) {
  const Step step(*this);
  const bool done = client_.put(file, name);
  if (!done) RecordLastError();
  return done;
}

void FtpSession::RecordLastError() {
  lastErrorCode = client_.lastError();
  const std::string& words = client_.lastText();
  if (window_ && window_->isCancelled()) {
    lastErrorText = textOf(StringId::FtpUserAborted);
  } else {
    lastErrorText = words.empty() ? reasonOf(lastErrorCode) : without(words, account_.password);
  }
}

// ---- Progress

void FtpSession::SetProgressEnabled(bool on) {
  if (!on) ShowProgress(false);
  progressEnabled_ = on;
}

void FtpSession::ShowProgress(bool on) {
  if (!progressEnabled_ || on == progressShown_) return;
  progressShown_ = on;
  SetBusyCursor(on ? Busy::Begin : Busy::End);
  if (on) {
    begun_ = systemClock().milliseconds();
  } else {
    closeWindow();
  }
}

void FtpSession::Status(StringId text, std::string_view detail) {
  status_ = textOf(text);
  detail_ = detail;
  if (window_) window_->showStatus(status_, detail_);
  UpdateProgressBar();
}

void FtpSession::UpdateProgressBar() {
  const bool known = totalCount > 0 && doneCount > 0;
  if (window_) window_->setPosition(known ? int(std::int64_t(doneCount) * 100 / totalCount) : 0);
}

void FtpSession::openWindowInTime() {
  const bool works = progressShown_ || steps_ > 0;
  if (window_ || !works || systemClock().milliseconds() - begun_ < ShortWork) return;
  window_ = std::make_unique<CopyProgressDialog>(progressTitle);
  window_->showStatus(progressShown_ ? status_ : lastCommand, progressShown_ ? detail_ : "");
  UpdateProgressBar();
}

void FtpSession::closeWindow() {
  window_.reset();
  totalCount = doneCount = 0;
}

bool FtpSession::waitForServer() {
  openWindowInTime();
  if (window_) handleWaitingEvents();
  return !window_ || !window_->isCancelled();
}

bool FtpSession::PumpMessages() {
  if (waitForServer()) return false;
  lastErrorText = textOf(StringId::FtpUserAborted);
  return true;
}

}  // namespace fv::ftppublish
