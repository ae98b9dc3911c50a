#include "platform/files/implode.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

#include "platform/files/discs.h"
#include "platform/files/files.h"
#include "test_folder.h"

namespace fv {

using Packed = std::vector<std::uint8_t>;

TEST(ImplodeTest, ReadsWhatOthersPacked) {
  const struct {
    Packed packed;
    const char* text;
  } cases[] = {
      {{0x00, 0x06, 0x01, 0xFF}, ""},
      {{0x00, 0x04, 0x82, 0x24, 0x25, 0x8F, 0x80, 0x7F}, "AIAIAIAIAIAIA"},
      {{0x00, 0x04, 0xA6, 0x94, 0x09, 0x33, 0x27, 0x0D, 0x99, 0x32, 0x2C, 0x40, 0xCC, 0xC5, 0x8F, 0x5C, 0x02, 0xFE,
        0x01},
       "Seaside, seaside, seaside."},
      {{0x01, 0x06, 0x6C, 0xDB, 0x51, 0x2D, 0xBA, 0x8D, 0xEF, 0xD5, 0xF8, 0x11, 0xBC, 0x80, 0x7F},  // as a text
       "Seaside, seaside, seaside."},
  };
  for (const auto& [packed, text] : cases) {
    const auto bytes = explode(packed, 100);
    ASSERT_TRUE(bytes) << text;
    EXPECT_EQ(std::string(bytes->begin(), bytes->end()), text);
    if (!bytes->empty()) {
      EXPECT_FALSE(explode(packed, bytes->size() - 1)) << "longer than allowed";
    }
    for (std::size_t length = 0; length < packed.size() - 1; ++length)
      EXPECT_FALSE(explode(Bytes(packed).first(length), 100)) << text << " cut at " << length;
  }
  EXPECT_FALSE(explode(Packed{0x00, 0x04, 0x03, 0x00, 0x00}, 100)) << "repeats what is before the start";
}

TEST(ImplodeTest, PackedBytesComeBackAndAreSmaller) {
  std::mt19937 random(1);
  const auto made = [&](auto next) {
    Packed bytes(24'000);
    for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] = std::uint8_t(next(i));
    return bytes;
  };
  const struct {
    const char* name;
    Packed bytes;
    std::size_t most;
  } cases[] = {
      {"nothing", {}, 4},
      {"white", made([](std::size_t) { return 255; }), 200},
      {"noise", made([&](std::size_t) { return random(); }), 27'004},
      {"letters", made([&](std::size_t) { return random() % 3; }), 9'000},
      {"far repetitions", made([](std::size_t i) { return i % 4096 * 7919 >> 4; }), 8'000},
      {"too far to repeat", made([](std::size_t i) { return i % 4097 * i % 4097 >> 3; }), 27'004},
  };
  for (const auto& [name, bytes, most] : cases) {
    const Packed packed = implode(bytes);
    EXPECT_LE(packed.size(), most) << name;
    EXPECT_EQ(explode(packed, bytes.size()), bytes) << name;
  }
}

TEST(DiscsTest, TheInnermostMountDecides) {
  TestFolder folder;
  const std::string list =
      "22 1 8:1 / / rw,relatime shared:1 - ext4 /dev/sda1 rw\n"
      "40 22 11:0 / /media/ann/Summer\\040Fair ro - iso9660 /dev/sr0 ro\n"
      "41 40 8:2 / /media/ann/Summer\\040Fair/posters rw master:2 shared:3 - ext4 /dev/sda2 rw\n";
  const std::string mounts = folder / "mounts";
  replaceWholeFile(mounts, asBytes(list));
  EXPECT_EQ(firstDisc(mounts), "/media/ann/Summer Fair");
  EXPECT_EQ(discOf("/media/ann/Summer Fair/clipart/party.wmf", mounts), "/media/ann/Summer Fair");
  EXPECT_EQ(discOf("/media/ann/Summer Fair/posters/a.fvp", mounts), "");
  EXPECT_EQ(driveOf("/media/ann/Summer Fair/posters/a.fvp", mounts), "/media/ann/Summer Fair/posters");
  EXPECT_EQ(discOf("/media/ann/Summer Fairs/a.fvp", mounts), "");
  EXPECT_EQ(discOf("/home/ann", folder / "none"), "");

  const std::string drive = "# <device> <place> <systems>\n/dev/sr0 /mnt/cd udf,iso9660 user,noauto 0 0\n";
  const std::string drives = folder / "drives";
  replaceWholeFile(drives, asBytes(drive));
  EXPECT_TRUE(isOnAbsentDisc("/mnt/cd/clipart/party.wmf", mounts, drives));
  EXPECT_TRUE(isOnAbsentDisc("/media/ann/Autumn Fair/party.wmf", folder / "none", drives));
  EXPECT_FALSE(isOnAbsentDisc("/media/ann/Summer Fair/party.wmf", mounts, drives)) << "another disc is in";
  EXPECT_FALSE(isOnAbsentDisc("/home/ann/party.wmf", mounts, drives));
}

}  // namespace fv
