/*
 * Packs bytes into a stream of single bytes and repetitions of earlier ones, and unpacks such a
 * stream. Both ways share the code tables, which are worked out at compile time, and a bit order
 * that begins with the lowest bit of each byte. When packing, History proposes repetitions and
 * BitWriter stores them. When unpacking, BitReader delivers the symbols, and the output so far
 * serves as the store from which repetitions are copied. Two bytes in front tell how single bytes
 * are stored and how many low bits a distance has.
 */
#include "platform/files/implode.h"

#include <algorithm>
#include <array>

namespace fv {

namespace {

// Lengths of codes. Low four bits: the length; high four: how many more of the same follow.
constexpr std::uint8_t LengthCodes[] = {2, 35, 36, 53, 38, 23};
constexpr std::uint8_t DistanceCodes[] = {2, 20, 53, 230, 247, 151, 248};
constexpr std::uint8_t LetterCodes[] = {
    11, 124, 8,  7,  28, 7,  188, 13,  76,  4,   10,  8,   12, 10, 12, 10, 8,  23, 8,  9,  7,  6,  7,  8,  7,
    6,  55,  8,  23, 24, 12, 11,  7,   9,   11,  12,  6,   7,  22, 5,  7,  24, 6,  11, 9,  6,  7,  22, 7,  11,
    38, 7,   9,  8,  25, 11, 8,   11,  9,   12,  8,   12,  5,  38, 5,  38, 5,  11, 7,  5,  6,  21, 6,  10, 53,
    8,  7,   24, 10, 27, 44, 253, 253, 253, 252, 252, 252, 13, 12, 45, 12, 45, 12, 61, 12, 45, 44, 173};
// The shortest length of each symbol; extraBits says how many bits are added to it. Length 20 is
// symbol 10, which begins at 16 and has three more bits, here 4. The last symbol reaches 264 + 255
// = 519, the end mark. The first two stand out of order.
constexpr int LengthBase[] = {3, 2, 4, 5, 6, 7, 8, 9, 10, 12, 16, 24, 40, 72, 136, 264};

constexpr int EndLength = 519;  // no repetition, but the end of all
constexpr int MostLength = EndLength - 1;
constexpr int ShortLength = 2;  // reaches back less far
constexpr int ShortLowBits = 2;
constexpr int LowBits = 6;
// A distance has 64 symbols for its high part, so with six low bits it reaches back 4096 bytes,
// and with the two of a short repetition 256.
constexpr int Window = 64 << LowBits;

constexpr int extraBits(int symbol) { return symbol < 8 ? 0 : symbol - 7; }

// Shorter codes come first, those of one length in the order of their symbols. They stand highest bit first, inverted.
template <std::size_t Symbols>
struct Code {
  static constexpr int Longest = 13;
  struct Word {
    std::uint16_t bits = 0;  // as they are written, the lowest first
    std::uint8_t length = 0;
  };
  std::array<Word, Symbols> words{};
  std::array<int, Longest + 1> count{};
  std::array<std::uint8_t, Symbols> ordered{};

  template <std::size_t Runs>
  constexpr explicit Code(const std::uint8_t (&runs)[Runs]) {
    std::size_t symbol = 0;
    for (const std::uint8_t run : runs)
      for (int i = 0; i <= run >> 4; ++i) words[symbol++].length = run & 15;
    // Counting up within a length and doubling on the way to the next keeps any code from
    // beginning another. If 00 is the only code of two bits, those of three bits start at 010.
    int code = 0;
    std::size_t place = 0;
    for (int length = 1; length <= Longest; ++length, code <<= 1) {
      for (std::size_t i = 0; i < Symbols; ++i) {
        if (words[i].length != length) continue;
        // Turns the code around, so that its highest bit is written first, and inverts it on the
        // way: 00 is written as 11.
        for (int bit = 0; bit < length; ++bit)
          if (~code >> (length - 1 - bit) & 1) words[i].bits |= std::uint16_t(1 << bit);
        ordered[place++] = std::uint8_t(i);
        ++count[length];
        ++code;
      }
    }
  }
};

constexpr Code<16> lengthCode(LengthCodes);
constexpr Code<64> distanceCode(DistanceCodes);
constexpr Code<256> letterCode(LetterCodes);

// Running out of bits or meeting an unknown code clears good_ for the rest of the reader's life.
// Reads still return something then, so a caller may do several and ask good() afterwards, before
// it trusts the values.
class BitReader {
 public:
  explicit BitReader(Bytes bytes) : bytes_(bytes) {}

  bool good() const { return good_; }
  // At most 16 of them.
  int bits(int count) {
    if (count_ < count) fetch();
    if (count_ < count) {
      good_ = false;
      return 0;
    }
    const int value = int(held_ & ((1u << count) - 1));
    held_ >>= count;
    count_ -= count;
    return value;
  }
  template <std::size_t Symbols>
  int symbol(const Code<Symbols>& code) {
    // value is the code read so far, first the lowest code of this length and place the index of
    // its symbol in ordered. With one code of two bits and two of three, the bits 1, 0, 1 are
    // inverted to 010: after two bits value 1 is past the only code, after three value and first
    // are both 2, so the symbol is ordered[1].
    int value = 0, first = 0, place = 0;
    for (int length = 1; length <= code.Longest; ++length) {
      value |= bit() ^ 1;
      const int count = code.count[std::size_t(length)];
      if (value - first < count) return code.ordered[std::size_t(place + value - first)];
      place += count;
      first = (first + count) << 1;
      value <<= 1;
    }
    // No code is longer than Longest, so these bits mean nothing.
    good_ = false;
    return 0;
  }

 private:
  int bit() { return bits(1); }
  void fetch() {
    // Up to 56 held bits leave room for one more whole byte in the 64.
    for (; count_ <= 56 && next_ < bytes_.size(); count_ += 8) held_ |= std::uint64_t(bytes_[next_++]) << count_;
  }

  Bytes bytes_;
  std::size_t next_ = 0;
  std::uint64_t held_ = 0;  // the next bits, the lowest first
  int count_ = 0;
  bool good_ = true;
};

class BitWriter {
 public:
  std::vector<std::uint8_t> bytes;

  // Between calls fewer than eight bits wait in held_. The value must have no bits above count, or
  // they would mix with what is written next.
  void bits(unsigned value, int count) {
    held_ |= value << used_;
    for (used_ += count; used_ >= 8; used_ -= 8, held_ >>= 8) bytes.push_back(std::uint8_t(held_));
  }
  template <std::size_t Symbols>
  void symbol(const Code<Symbols>& code, int symbol) {
    const auto& word = code.words[std::size_t(symbol)];
    bits(word.bits, word.length);
  }
  void finish() {
    // The bits left over in the last byte stay 0.
    if (used_ > 0) bytes.push_back(std::uint8_t(held_));
  }

 private:
  unsigned held_ = 0;
  int used_ = 0;
};

struct Repetition {
  int length = 0;
  int distance = 0;
};

// Finds what stood before, by its first two bytes.
class History {
 public:
  // last_ holds the latest place for each of the 65536 pairs of bytes, before_ leads from a place
  // to the one before it with the same pair; -1 ends the chain. Noting places in rising order
  // makes each chain run from near to far.
  explicit History(Bytes bytes) : bytes_(bytes), before_(bytes.size(), -1), last_(0x10000, -1) {}

  void note(std::size_t at) {
    // The last byte begins no pair.
    if (at + 1 >= bytes_.size()) return;
    int& last = last_[pair(at)];
    before_[at] = last;
    last = int(at);
  }

  // The longest, and of equal ones the nearest. The place itself is not noted yet.
  Repetition find(std::size_t at) const {
    // Both limits save time: bytes that repeat a lot would make long chains, and a repetition of
    // 128 is good enough to stop at.
    constexpr int MostLooks = 64;
    constexpr int LongEnough = 128;
    Repetition best;
    if (at + 1 >= bytes_.size()) return best;
    const int most = int(std::min<std::size_t>(MostLength, bytes_.size() - at));
    int looks = 0;
    for (int from = last_[pair(at)]; from >= 0 && int(at) - from <= Window && looks < MostLooks;
         from = before_[std::size_t(from)], ++looks) {
      const int length = lengthOf(std::size_t(from), at, most);
      const int distance = int(at) - from;
      // The chain starts with the nearest place, so an equal length farther away gains nothing.
      // Two bytes from more than 256 back can't be written, as a short repetition has only two low
      // bits.
      if (length <= best.length || (length == ShortLength && distance > 64 << ShortLowBits)) continue;
      best = {length, distance};
      if (length >= std::min(most, LongEnough)) break;
    }
    return best;
  }

 private:
  std::size_t pair(std::size_t at) const { return std::size_t(bytes_[at] | bytes_[at + 1] << 8); }
  // The match may run past the place itself into bytes still to be packed, because unpacking
  // copies one byte after the other.
  int lengthOf(std::size_t from, std::size_t at, int most) const {
    int length = 0;
    while (length < most && bytes_[from + std::size_t(length)] == bytes_[at + std::size_t(length)]) ++length;
    return length;
  }

  Bytes bytes_;
  std::vector<int> before_;  // the place before with the same two bytes
  std::vector<int> last_;
};

void writeLength(BitWriter& out, int length) {
  int symbol = length == ShortLength ? 1 : 0;
  // Begins behind the two symbols out of order, which the line above has settled, and keeps the
  // last base that isn't above the length.
  for (int i = 2; i < 16; ++i)
    if (length >= LengthBase[i]) symbol = i;
  out.bits(1, 1);
  out.symbol(lengthCode, symbol);
  out.bits(unsigned(length - LengthBase[symbol]), extraBits(symbol));
}

void write(BitWriter& out, const Repetition& again) {
  writeLength(out, again.length);
  const int low = again.length == ShortLength ? ShortLowBits : LowBits;
  // Distances begin at 1 and are stored less one. 300 becomes 299: high part 4, low six bits 43.
  const int distance = again.distance - 1;
  out.symbol(distanceCode, distance >> low);
  out.bits(unsigned(distance & ((1 << low) - 1)), low);
}

}  // namespace

std::vector<std::uint8_t> implode(Bytes bytes) {
  BitWriter out;
  // 0: single bytes are stored as their plain eight bits, not through letterCode.
  out.bytes = {0, LowBits};
  History history(bytes);
  for (std::size_t at = 0; at < bytes.size();) {
    const Repetition here = history.find(at);
    // Only after the search, or the place would find itself at distance 0. The search at the next
    // byte may already use it.
    history.note(at);
    // A longer one may begin at the next byte.
    if (here.length < ShortLength || (here.length < 32 && history.find(at + 1).length > here.length + 1)) {
      // Nine bits at once: the lowest is the 0 that marks a single byte, the byte follows above
      // it.
      out.bits(unsigned(bytes[at++]) << 1, 9);
      continue;
    }
    write(out, here);
    // Places inside the repetition are noted as well, so that later bytes can refer to them.
    for (int i = 1; i < here.length; ++i) history.note(at + std::size_t(i));
    at += std::size_t(here.length);
  }
  // Comes for empty input too; explode accepts no stream without it.
  writeLength(out, EndLength);
  out.finish();
  return std::move(out.bytes);
}

// None for a wrong start, for data that ends before the end mark, for a distance beyond what is
// unpacked, and for more than `most` bytes.
std::optional<std::vector<std::uint8_t>> explode(Bytes packed, std::size_t most) {
  if (packed.size() < 2 || packed[0] > 1 || packed[1] < 4 || packed[1] > 6) return std::nullopt;
  const bool text = packed[0] == 1;
  BitReader in(packed.subspan(2));
  std::vector<std::uint8_t> result;
  constexpr std::size_t Usual = 1 << 15;
  // `most` may be far above the real size, so only a usual amount is reserved ahead.
  result.reserve(std::min(most, Usual));
  while (in.good()) {
    if (in.bits(1) == 0) {
      if (result.size() == most) return std::nullopt;
      result.push_back(std::uint8_t(text ? in.symbol(letterCode) : in.bits(8)));
      continue;
    }
    const int symbol = in.symbol(lengthCode);
    const int length = LengthBase[symbol] + in.bits(extraBits(symbol));
    // Bits that ran out must not pass for a length or for the end mark.
    if (!in.good()) break;
    // The end mark has no distance behind it, so it is checked before one is read.
    if (length == EndLength) return result;
    const int low = length == ShortLength ? ShortLowBits : packed[1];
    const int high = in.symbol(distanceCode);
    const std::size_t distance = std::size_t((high << low) + in.bits(low) + 1);
    if (distance > result.size() || result.size() + std::size_t(length) > most) return std::nullopt;
    // A repetition may go on into what it has just written.
    const std::size_t at = result.size();
    // This may move the bytes, so the pointers are taken only afterwards.
    result.resize(at + std::size_t(length));
    std::uint8_t* to = result.data() + at;
    // Strictly from front to back, one byte at a time: distance 1 with length 5 writes the last
    // byte five times more. A block copy would read bytes that aren't written yet.
    for (const std::uint8_t *from = to - distance, *end = to + length; to != end;) *to++ = *from++;
  }
  return std::nullopt;
}

}  // namespace fv
