// Little-endian numbers in blocks of bytes. A reader past its end gives zeros and remembers it, so that a caller reads
// on and asks once.
#pragma once

#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

namespace fv {

using Bytes = std::span<const std::uint8_t>;

// The same memory seen as the other.
inline Bytes asBytes(std::string_view text) {
  return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string_view asText(Bytes bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }

class ByteReader {
 public:
  explicit ByteReader(Bytes bytes, std::size_t position = 0) : bytes_(bytes) { seek(position); }

  bool good() const { return good_; }
  std::size_t position() const { return position_; }
  std::size_t left() const { return bytes_.size() - position_; }

  void seek(std::size_t position) {
    good_ = good_ && position <= bytes_.size();
    position_ = position <= bytes_.size() ? position : bytes_.size();
  }
  void skip(std::size_t count) { take(count); }

  template <class T>
  T get() {
    using Unsigned = std::make_unsigned_t<T>;
    Unsigned value = 0;
    const Bytes from = take(sizeof(T));
    for (std::size_t i = 0; i < from.size(); ++i) value = Unsigned(value | Unsigned(from[i]) << 8 * i);
    return T(value);
  }
  std::uint8_t u8() { return get<std::uint8_t>(); }
  std::uint16_t u16() { return get<std::uint16_t>(); }
  std::uint32_t u32() { return get<std::uint32_t>(); }
  std::int16_t i16() { return get<std::int16_t>(); }
  std::int32_t i32() { return get<std::int32_t>(); }
  float f32() {
    const std::uint32_t bits = u32();
    float value;
    std::memcpy(&value, &bits, sizeof value);
    return value;
  }

  // Nothing when fewer are left.
  Bytes take(std::size_t count) {
    if (count > left()) {
      good_ = false;
      position_ = bytes_.size();
      return {};
    }
    position_ += count;
    return bytes_.subspan(position_ - count, count);
  }

 private:
  Bytes bytes_;
  std::size_t position_ = 0;
  bool good_ = true;
};

class ByteWriter {
 public:
  std::vector<std::uint8_t> bytes;

  template <class T>
  void put(T value) {
    for (std::size_t i = 0; i < sizeof(T); ++i) bytes.push_back(std::uint8_t(value >> 8 * i));
  }
  void u8(std::uint8_t value) { put(value); }
  void u16(std::uint16_t value) { put(value); }
  void u32(std::uint32_t value) { put(value); }
  void i16(std::int16_t value) { put(value); }
  void i32(std::int32_t value) { put(value); }
  void f32(float value) {
    std::uint32_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    u32(bits);
  }
  void append(Bytes more) { bytes.insert(bytes.end(), more.begin(), more.end()); }
  void appendWithZero(std::string_view text) {
    append(asBytes(text));
    u8(0);
  }
  void pad(std::size_t multiple) { bytes.resize((bytes.size() + multiple - 1) / multiple * multiple); }

  // Writes over what stands there.
  template <class T>
  void set(std::size_t position, T value) {
    for (std::size_t i = 0; i < sizeof(T); ++i) bytes[position + i] = std::uint8_t(value >> 8 * i);
  }
};

}  // namespace fv
