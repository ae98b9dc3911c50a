// A connection to an FTP server, with a current folder on it. Each call is one step; it comes back when the server has
// answered, has said nothing for 30 seconds, or is gone.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/ftp_listing.h"

namespace fv {

struct FtpSite {
  std::string server, user, password;
  std::string proxy;  // "host:port"; empty: as the desktop has it
  int port = 21;
  std::string certificate;  // fingerprint that the user accepted; empty: only what the system trusts
  bool encrypted = false;   // it was the last time
};

// Beside the numbers with which a server answers, from 400 on, and those of FileError for files of this machine.
enum FtpFailure : int {
  FtpSilence = 12002,
  FtpUnknownServer = 12007,
  FtpNotConnected = 12029,
  FtpConnectionFault = 12030,
  FtpNotTrusted = 12045,
  FtpBadName = 123,  // with characters that no command can hold
};

class FtpClient {
 public:
  // Called every 20 ms or so while a server is waited for. False: the user has had enough. The step still goes to its
  // end, but a silent server gets two seconds.
  explicit FtpClient(std::function<bool()> meanwhile);
  ~FtpClient();
  FtpClient(const FtpClient&) = delete;
  FtpClient& operator=(const FtpClient&) = delete;

  // Asked before name and password go out to a server whose certificate neither the system nor the site knows. An empty
  // fingerprint: the server was encrypted before and no longer offers it.
  std::function<bool(const std::string& fingerprint)> trust;

  // Encrypted where the server offers it.
  bool connect(const FtpSite& site);
  bool isEncrypted() const;
  void close();

  // Paths are whole or begin in the current folder. None: the server doesn't tell where it is.
  std::optional<std::string> folder() const;
  bool enterFolder(std::string_view path);
  bool makeFolder(std::string_view path);
  bool removeFolder(std::string_view path);
  bool removeFile(std::string_view path);
  bool rename(std::string_view from, std::string_view to);
  bool put(const std::string& file, std::string_view path);
  std::optional<std::vector<FtpEntry>> list();
  // Names in the current folder that list() may have called folders. Costs a second listing.
  std::set<std::string> links();

  // Why the last step that failed did.
  int lastError() const;
  const std::string& lastText() const;  // the server's own words; empty for most of FtpFailure

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace fv
