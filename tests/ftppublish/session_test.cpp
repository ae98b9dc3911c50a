#include <gtest/gtest.h>

#include "ftppublish/folder_upload.h"
#include "ftppublish/ftp_session.h"
#include "ftppublish/pending_operations.h"
#include "ftppublish/test_site.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/testing/answers.h"
#include "platform/testing/dialog_user.h"
#include "platform/testing/test_application.h"
#include "shared/session.h"

namespace fv::ftppublish {
namespace {

class FtpSessionTest : public testing::Test, protected TestApplication, protected TestUser {
 protected:
  // Deep, empty, with names that mean something to addresses.
  std::string makeSite() const {
    outputOf("cd " + site.path() +
             " && mkdir -p A 'b c/ü/d%20' empty && echo 1 >A/a.txt && echo 3 >'A/~b' && : >'b c/none' &&"
             " echo 2 >'b c/ü/d%20/#1;type=a?' && head -c 300000 /dev/urandom >big.gif && ln -sfn .. A/loop");
    return site.path();
  }

  TestFolder site;
  Session session;
  Answers answers;
};

TEST_F(FtpSessionTest, SendsAFolderWithAllBelowIt) {
  for (const char* kind : {"plain", "tls"}) {
    SCOPED_TRACE(kind);
    const TestServer server(kind);
    const bool isEncrypted = kind == std::string("tls");
    FtpAccount account = server.account();
    account.remoteFolder = "web/new";
    // A certificate that nobody knows is accepted once.
    if (isEncrypted) answers.box(BoxAnswer::Yes);
    for (int time = 0; time < 2; ++time) {
      FtpSession ftp(account, "", true);
      ASSERT_TRUE(ftp.Connect()) << ftp.lastErrorText;
      EXPECT_EQ(ftp.currentRemoteFolder(), "/web/new/");
      EXPECT_TRUE(UploadFolder(ftp, makeSite())) << ftp.lastCommand << ": " << ftp.lastErrorText;
    }
    EXPECT_EQ(account.encrypted, isEncrypted);
    EXPECT_EQ(account.certificate.empty(), !isEncrypted);
    EXPECT_EQ(outputOf("diff -r --no-dereference -x loop " + site.path() + " " + server.folder / "web/new"), "");
  }
}

TEST_F(FtpSessionTest, AsksBeforeThePasswordGoesOut) {
  const TestServer server("tls"), open;
  FtpAccount account = server.account();
  answers.box(BoxAnswer::No).box(BoxAnswer::No);
  EXPECT_FALSE(FtpSession(account, "", true).Connect());
  EXPECT_EQ(answers.last().text, "The identity of 127.0.0.1 cannot be checked.\n\nConnect anyway?");
  EXPECT_EQ(account.certificate, "");
  // Encrypted before, and now no more.
  account = open.account();
  account.encrypted = true;
  EXPECT_FALSE(FtpSession(account, "", true).Connect());
}

TEST_F(FtpSessionTest, TellsWhatWentWrong) {
  const TestServer server;
  FtpAccount account = server.account();
  account.password = "wrong";
  FtpSession refused(account, "", true);
  EXPECT_FALSE(refused.Connect());
  EXPECT_EQ(refused.lastCommand, "Connecting to 127.0.0.1");
  EXPECT_EQ(refused.lastErrorText, "530 Authentication failed.");

  account = server.account();
  FtpSession ftp(account, "", true);
  ASSERT_TRUE(ftp.Connect());
  EXPECT_FALSE(UploadFolder(ftp, site / "nowhere"));
  EXPECT_EQ(ftp.lastErrorText, "The folder does not exist.");
  EXPECT_TRUE(UploadFolder(ftp, site.path()));
  outputOf("ln -s nowhere " + site / "lost");  // it would be missing on the server
  EXPECT_FALSE(UploadFolder(ftp, site.path()));
  EXPECT_EQ(ftp.lastCommand, "Copying " + site / "lost");
  EXPECT_FALSE(ftp.FolderUp());
  EXPECT_EQ(ftp.lastErrorText, "Cannot progress upwards any further");
  EXPECT_FALSE(ftp.ChangeRemoteFolder("none", FtpSession::IfMissing::Fail));
  EXPECT_EQ(ftp.lastCommand, "Changing folder to (/none/)");
  EXPECT_FALSE(ftp.RemoveRemoteFile("a\r\nDELE b"));
  EXPECT_EQ(ftp.lastErrorText, "You have used invalid characters");

  account.port = 1;
  FtpSession nobody(account, "", true);
  EXPECT_FALSE(nobody.Connect());
  EXPECT_EQ(nobody.lastErrorText, "The attempt to connect to the server failed.");
}

TEST_F(FtpSessionTest, CancelsAfterTheFileThatIsBeingSent) {
  const TestServer server("slow");
  FtpAccount account = server.account();
  outputOf("cd " + site.path() + " && for i in 1 2 3 4 5 6 7 8; do echo $i >$i; done");
  FtpSession ftp(account, "", true);
  ASSERT_TRUE(ftp.Connect());
  std::string atCancel;
  post([&] {  // it runs when the window with the progress is there
    EXPECT_TRUE(clickItem(activeDialog(), DialogCancel));
    atCancel = treeOf(server.folder.path());
  });
  EXPECT_FALSE(UploadFolder(ftp, site.path()));
  EXPECT_EQ(ftp.lastErrorText, "User Aborted");
  const std::string all = treeOf(server.folder.path());
  EXPECT_LT(all.size(), treeOf(site.path()).size());
  EXPECT_LE(all.size(), atCancel.size() + 4);  // the file that was on its way, whole
  EXPECT_EQ(all.find(" 0\n"), all.npos);
}

TEST_F(FtpSessionTest, DeletesATreeAndNothingBehindItsLinks) {
  const TestServer server;
  outputOf("cd " + server.folder.path() +
           " && mkdir -p kept old/a/b/c && touch kept/file old/1 old/a/2 old/a/b/c/.hidden && ln -s ../kept old/link");
  FtpAccount account = server.account();
  FtpSession ftp(account, "", false);
  ASSERT_TRUE(ftp.Connect());
  PendingOperations operations(ftp);
  operations.queueDelete("old", true);
  EXPECT_TRUE(operations.expand()) << ftp.lastErrorText;
  EXPECT_TRUE(operations.run()) << ftp.lastCommand << ftp.lastErrorText;
  EXPECT_EQ(treeOf(server.folder.path()), "/\nkept/\nkept/file 0\n");

  outputOf("ln -s kept " + server.folder / "fixed");  // the server refuses to delete it
  PendingOperations refused(ftp);
  refused.queueDelete("fixed", true);
  EXPECT_TRUE(refused.expand());
  EXPECT_FALSE(refused.run());
  EXPECT_EQ(ftp.lastErrorText, "550 Permission denied.");
  EXPECT_EQ(treeOf(server.folder / "kept"), "/\nfile 0\n");
}

TEST_F(FtpSessionTest, MovesNothingOverAFileOfThatName) {
  const TestServer server;
  outputOf("cd " + server.folder.path() + " && mkdir to && echo 1 >a && echo 22 >to/a && echo 1 >b");
  FtpAccount account = server.account();
  FtpSession ftp(account, "", false);
  ASSERT_TRUE(ftp.Connect());
  PendingOperations both(ftp), one(ftp);
  for (const char* name : {"a", "b"}) both.queueMove(name, "to");
  EXPECT_TRUE(both.expand());
  EXPECT_FALSE(both.run());
  EXPECT_EQ(ftp.lastErrorText, "/to/a already exists.");
  one.queueMove("b", "to");
  EXPECT_TRUE(one.expand() && one.run()) << ftp.lastErrorText;
  EXPECT_EQ(treeOf(server.folder.path()), "/\na 2\nto/\nto/a 3\nto/b 2\n");
}

TEST_F(FtpSessionTest, MakesFoldersAndNamesInTheCurrentFolder) {
  const TestServer server;
  outputOf("cd " + server.folder.path() + " && mkdir pub && echo 1 >pub/a");
  FtpAccount account = server.account();
  account.remoteFolder = "pub";
  FtpSession ftp(account, "", false);
  ASSERT_TRUE(ftp.Connect());
  for (const char* path : {"b\\c/", "~d", "/e/f"}) EXPECT_TRUE(ftp.CreateRemotePath(path)) << ftp.lastErrorText;
  EXPECT_TRUE(ftp.RenameRemote("a", "~a")) << ftp.lastErrorText;
  EXPECT_EQ(treeOf(server.folder.path()), "/\ne/\ne/f/\npub/\npub/b/\npub/b/c/\npub/~a 2\npub/~d/\n");
}

TEST_F(FtpSessionTest, FollowsPathsAsPeopleTypeThem) {
  const struct {
    const char *folder, *path, *whole;
  } cases[] = {
      {"/pub/", "site", "/pub/site/"},   {"/pub/", "/x//y/", "/x/y/"},
      {"/pub/site/", "..", "/pub/"},     {"/", "../..", "/"},
      {"~/", "web/site", "~/web/site/"}, {"~/", "..", "~/"},
      {"/pub/", "./a/../b", "/pub/b/"},  {"/pub/", "~/", "~/"},
      {"/pub/", "~old", "/pub/~old/"},   {"/pub/", "~", "~/"},
  };
  for (const auto& each : cases) EXPECT_EQ(wholeRemotePath(each.folder, each.path), each.whole) << each.path;
}

}  // namespace
}  // namespace fv::ftppublish
