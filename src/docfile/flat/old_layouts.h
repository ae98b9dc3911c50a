// Where each field of the records of versions 1 to 59 went, as data: a field that two rows write, or that lies outside
// its record, does not compile.
#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>

#include "docfile/flat/flat_records.h"

namespace fv {

struct Move {
  enum Kind : std::uint8_t {
    Bytes,     // as they are
    Text,      // up to its zero byte
    Signed,    // numbers of 2 bytes that have 4 now
    Unsigned,  // the same
    Value,     // one that old records did not have
    Presence,  // 1 where the old record names a place
  };
  Kind kind = Bytes;
  int to = 0, from = 0;
  int count = 0;  // of bytes, or of numbers
  int value = 0;
  int times = 1, toStep = 0, fromStep = 0;

  constexpr bool isWidened() const { return kind == Signed || kind == Unsigned; }
  constexpr int toSize() const { return isWidened() ? 4 * count : count; }
  constexpr int fromSize() const { return isWidened() ? 2 * count : kind == Value ? 0 : count; }
};

constexpr Move kept(int to, int from, int bytes) { return {Move::Bytes, to, from, bytes}; }
constexpr Move text(int to, int from, int bytes) { return {Move::Text, to, from, bytes}; }
constexpr Move widened(int to, int from, int count = 1) { return {Move::Signed, to, from, count}; }
constexpr Move unsignedOf(int to, int from, int count = 1) { return {Move::Unsigned, to, from, count}; }
constexpr Move word(int to, int value) { return {Move::Value, to, 0, 2, value}; }
constexpr Move number(int to, int value) { return {Move::Value, to, 0, 4, value}; }
constexpr Move presence(int to, int from) { return {Move::Presence, to, from, 4}; }
constexpr Move repeated(Move move, int times, int toStep, int fromStep) {
  move.times = times, move.toStep = toStep, move.fromStep = fromStep;
  return move;
}

struct MoveRow {
  FlatRecord record;
  int first, last;  // version
  std::initializer_list<Move> moves;
};

// A record of a version that no row names is taken as it is.
std::span<const MoveRow> oldLayouts();
// From the records that name places in the file to those of compound files.
std::span<const MoveRow> layoutsWithoutPlaces();
std::size_t sizeWithoutPlaces(FlatRecord record);

}  // namespace fv
