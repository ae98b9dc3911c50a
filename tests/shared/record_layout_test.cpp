#include "shared/record_layout.h"

#include <gtest/gtest.h>

#include "shared/file_header.h"

namespace fv {

namespace {

enum class Mode : std::int16_t { None, Some, All };

struct Inner {
  std::int32_t x = 5;
  std::string name;
  friend bool operator==(const Inner&, const Inner&) = default;
};

struct Sample {
  std::uint16_t count = 1;
  Mode mode = Mode::Some;
  std::int32_t page = -1;
  bool there = true;
  Rect rect;
  std::string name;
  std::string path;
  std::array<Inner, 2> inner;
  friend bool operator==(const Sample&, const Sample&) = default;
};

constexpr auto innerLayout = layout<Inner>(10, field(0, &Inner::x), text(4, 6, &Inner::name));
constexpr auto sampleLayout =
    layout<Sample>(80, field(0, &Sample::count), ranged(2, &Sample::mode, Mode::None, Mode::All),
                   field<std::int16_t>(4, &Sample::page), slot(8, &Sample::there), field(12, &Sample::rect),
                   text(30, 8, &Sample::name), path(40, 8, &Sample::path), part(50, innerLayout, &Sample::inner),
                   written<std::uint16_t>(70, 0x1234));

}  // namespace

TEST(RecordLayoutTest, FieldsComeBackAndOtherBytesStay) {
  RecordImage old(80);
  for (std::size_t i = 0; i < old.size(); ++i) old[i] = std::uint8_t(i * 7 + 1);
  old[33] = old[42] = old[57] = old[67] = 0;
  Sample sample;
  ASSERT_TRUE(sampleLayout.read(old, sample));
  EXPECT_EQ(sample.mode, Mode::Some);  // out of range
  const RecordImage same = sampleLayout.image(sample, old);
  for (std::size_t i = 30; i < 70; ++i) EXPECT_EQ(same[i], old[i]) << i;  // texts with what stands behind their end
  EXPECT_EQ(ByteReader(same, 8).u32(), 1u);

  sample = {.count = 3,
            .mode = Mode::All,
            .page = 100000,
            .there = false,
            .rect = {-1, 2, 3, 4},
            .name = "Größe€ too long",
            .path = "/äöüß",
            .inner = {Inner{7, "a"}, Inner{8, "b"}}};
  const RecordImage image = sampleLayout.image(sample, old);
  for (std::size_t i : {6, 7, 28, 29, 38, 39, 48, 49, 72, 79}) EXPECT_EQ(image[i], old[i]) << i;
  Sample again;
  ASSERT_TRUE(sampleLayout.read(image, again));
  sample.page = 32767;
  sample.name = "Größe€ ";
  sample.path = "/äöü";
  EXPECT_EQ(again, sample);
  EXPECT_EQ(image[32], 0xF6);
  EXPECT_EQ(ByteReader(image, 70).u16(), 0x1234);
}

TEST(RecordLayoutTest, AShortRecordIsCompletedFromANewOne) {
  Sample sample;
  sample.count = 9;
  sample.inner = {Inner{1, "a"}, Inner{2, "b"}};
  RecordImage old = sampleLayout.image(sample);
  old.resize(60);
  EXPECT_FALSE(sampleLayout.read(old, sample));
  ASSERT_TRUE(sampleLayout.read(sampleLayout.completed(old), sample));
  EXPECT_EQ(sample.count, 9);
  EXPECT_EQ(sample.inner, (std::array{Inner{1, "a"}, Inner{5, ""}}));
}

TEST(RecordLayoutTest, APathOfAnOldFileIsReadAsText) {
  Sample sample;
  RecordImage image = sampleLayout.image(sample);
  image[40] = 0xC4;
  ASSERT_TRUE(sampleLayout.read(image, sample));
  EXPECT_EQ(sample.path, "Ä");
  EXPECT_EQ(sampleLayout.image(sample, image)[40], 0xC4);
}

TEST(RecordLayoutTest, TheFileHeaderHasItsFixedNumbers) {
  const RecordImage image = fileInfoHeaderLayout.image({});
  const std::array<std::uint16_t, 14> words = {6606, 6606, 64, 22, 4, 0, 0, 60, 60, 0, 666, 0, 0, 100};
  ByteReader from(image);
  for (std::uint16_t word : words) EXPECT_EQ(from.u16(), word) << from.position();
}

}  // namespace fv
