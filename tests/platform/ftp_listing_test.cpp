#include "platform/files/ftp_listing.h"

#include <gtest/gtest.h>

namespace fv {
namespace {

constexpr std::int64_t Now = 1'798'761'600;  // the last minutes of 2026

TEST(FtpListing, ReadsWhatServersTell) {
  setenv("TZ", "UTC", 1);
  const struct {
    const char* line;
    FtpEntry entry;  // without a name: not shown
  } cases[] = {
      {"type=file;size=4000000;modify=20261231202405;perm=r; my file.gif", {"my file.gif", 4'000'000, 1'798'748'645}},
      {"Type=dir;Modify=20200229000000.5; a;b=c", {"a;b=c", 0, 1'582'934'400, true}},
      {"type=cdir; .", {}},
      {"type=OS.unix=slink:/x; old", {"old", 0, 0, false, true}},
      {"-rw-r--r--   1 u g  4000000 Dec 31 20:24 my file.gif", {"my file.gif", 4'000'000, 1'798'748'640}},
      {"-rw-r--r-- 1 Jan Klaas 12 Jan  5 2025  blank first", {" blank first", 12, 1'736'035'200}},
      {"-rw-r--r-- 1 u g 1 Feb 29 2024 x", {"x", 1, 1'709'164'800}},
      {"drwxr-xr-x 2 u g 4096 Jan 02 10:00 this year", {"this year", 4096, 1'767'348'000, true}},
      {"lrwxrwxrwx 1 u g 3 Mar 01 2020 old -> new", {"old", 3, 1'583'020'800, false, true}},
      {"12-31-26  08:24PM       <DIR>          pics", {"pics", 0, 1'798'748'640, true}},
      {"12-31-2026  12:05AM     17 a b.txt", {"a b.txt", 17, 1'798'675'500}},
      {"total 12", {}},
      {"-rw-r--r-- 1 u g 1 Jan 01 2020 ../x", {}},
      {"-rw-r--r-- 1 u g 1 Jan 01 2020 a\rDELE b", {}},
      {"type=file; a\\b", {}},
      {"type=dir; ..", {}},
      {"99-99-99  99:99PM <DIR> odd date", {"odd date", 0, 0, true}},
      {"-rw-r--r--", {}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.line);
    const auto entries = readFtpListing(std::string(each.line) + "\r\n", Now);
    ASSERT_TRUE(entries);
    ASSERT_EQ(entries->size(), each.entry.name.empty() ? 0u : 1u);
    if (entries->empty()) continue;
    const FtpEntry& read = entries->front();
    EXPECT_EQ(read.name, each.entry.name);
    EXPECT_EQ(read.size, each.entry.size);
    EXPECT_EQ(read.modified, each.entry.modified);
    EXPECT_EQ(read.folder, each.entry.folder);
    EXPECT_EQ(read.link, each.entry.link);
  }
}

TEST(FtpListing, OfMoreThanAnybodyCouldLookAtIsRefused) {
  std::string listing;
  for (std::size_t i = 0; i < MostFtpEntries; ++i) listing += "type=file; x\n";
  EXPECT_TRUE(readFtpListing(listing, Now));
  EXPECT_FALSE(readFtpListing(listing + "type=file; x", Now));
}

}  // namespace
}  // namespace fv
