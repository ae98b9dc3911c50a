// A server on this machine with a folder of its own, and a user who begins without accounts.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "ftppublish/site_accounts.h"
#include "platform/files/folders.h"
#include "test_data.h"
#include "test_folder.h"

namespace fv::ftppublish {

class TestServer {
 public:
  // As ftp_server.py knows them: "plain", "tls", "silent", "slow".
  explicit TestServer(const std::string& kind = "plain") {
    // It ends with its input, which is ours: also when a test dies.
    const std::string script = testFile("ftppublish/ftp_server.py");
    pipe_ = popen(("/usr/bin/python3 " + script + " " + folder.path() + " " + kind + " 2>/dev/null >" + port_).c_str(),
                  "w");
    for (int wait = 0; port == 0 && wait < 1000; ++wait) {
      usleep(20'000);
      std::ifstream(port_) >> port;
    }
    EXPECT_GT(port, 0) << "no server: python3-pyftpdlib or python3-openssl is missing";
  }
  ~TestServer() { pclose(pipe_); }

  FtpAccount account() const {
    FtpAccount made;
    made.friendlyName = "Test";
    made.server = "127.0.0.1";
    made.port = port;
    made.userName = "anna";
    made.password = "geheim";
    return made;
  }

  TestFolder folder;
  int port = 0;

 private:
  TestFolder own_;
  std::string port_ = own_ / "port";
  FILE* pipe_ = nullptr;
};

class TestUser {
 public:
  TestUser() { setenv("XDG_CONFIG_HOME", folder.path().c_str(), 1); }
  ~TestUser() { setenv("XDG_CONFIG_HOME", before_.c_str(), 1); }

  TestFolder folder;

 private:
  const std::string before_ = configFolder();
};

// The tree that `find` sees, with sizes.
inline std::string treeOf(const std::string& folder) {
  return outputOf("cd '" + folder + "' && find . -type f -printf '%P %s\\n' -o -printf '%P/\\n' | sort");
}

}  // namespace fv::ftppublish
