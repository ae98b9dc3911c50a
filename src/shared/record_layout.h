// Joins a type in memory to its record on disk: one table says where each field lies, and reads, writes and patches it.
//
//   constexpr auto lineStyleLayout = layout<LineStyle>(36, field(8, &LineStyle::color), field(20, &LineStyle::width));
//
// The bytes of a record are kept beside the value and patched when it is written, so that what no field names comes
// back as it was read.
#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/files/bytes.h"
#include "platform/graphics/types.h"

namespace fv {

using RecordImage = std::vector<std::uint8_t>;

namespace stored {

// Texts end at their first zero byte or with the field. An unchanged text leaves the field's bytes alone.
std::string loadText(Bytes field);  // code page 1252
void storeText(std::span<std::uint8_t> field, std::string_view text);
std::string loadPath(Bytes field);  // UTF-8; a name from older files is read as text
void storePath(std::span<std::uint8_t> field, std::string_view path);

template <std::integral T>
constexpr T loadNumber(const std::uint8_t* from) {
  std::make_unsigned_t<T> value = 0;
  for (std::size_t i = 0; i < sizeof(T); ++i) value |= std::make_unsigned_t<T>(from[i]) << 8 * i;
  return static_cast<T>(value);
}

template <std::integral T>
constexpr void storeNumber(std::uint8_t* to, T value) {
  for (std::size_t i = 0; i < sizeof(T); ++i) to[i] = static_cast<std::uint8_t>(value >> 8 * i);
}

// Places and lengths are held to half of what 32 bits take, so that sums and differences of two of them fit.
inline constexpr std::int32_t LengthLimit = 0x3FFFFFFF;
constexpr std::int32_t loadLength(const std::uint8_t* from) {
  return std::clamp(loadNumber<std::int32_t>(from), -LengthLimit, LengthLimit);
}

// How a type of the program lies in a record. A type of its own gets a row here.
template <class T>
struct Form;

template <std::integral T>
requires(!std::same_as<T, bool>) struct Form<T> {
  static constexpr std::size_t width = sizeof(T);
  static constexpr T load(const std::uint8_t* from) { return loadNumber<T>(from); }
  static constexpr void store(std::uint8_t* to, T value) { storeNumber(to, value); }
};

template <class T>
requires std::is_enum_v<T>
struct Form<T> : Form<std::underlying_type_t<T>> {
  using Number = Form<std::underlying_type_t<T>>;
  static constexpr T load(const std::uint8_t* from) { return static_cast<T>(Number::load(from)); }
  static constexpr void store(std::uint8_t* to, T value) { Number::store(to, std::underlying_type_t<T>(value)); }
};

// Typed identifiers.
template <class T>
requires requires(T id) {
  { id.value } -> std::convertible_to<std::int32_t>;
  T(id.value);
}
struct Form<T> {
  using Number = Form<decltype(T::value)>;
  static constexpr std::size_t width = Number::width;
  static constexpr T load(const std::uint8_t* from) { return T(Number::load(from)); }
  static constexpr void store(std::uint8_t* to, const T& id) { Number::store(to, id.value); }
};

template <>
struct Form<Color> {
  static constexpr std::size_t width = 4;
  static constexpr Color load(const std::uint8_t* from) { return Color::fromValue(loadNumber<std::uint32_t>(from)); }
  static constexpr void store(std::uint8_t* to, Color color) { storeNumber(to, color.value()); }
};

template <>
struct Form<Point> {
  static constexpr std::size_t width = 8;
  static constexpr Point load(const std::uint8_t* from) { return {loadLength(from), loadLength(from + 4)}; }
  static constexpr void store(std::uint8_t* to, Point point) {
    storeNumber<std::int32_t>(to, point.x);
    storeNumber<std::int32_t>(to + 4, point.y);
  }
};

template <>
struct Form<Rect> {
  static constexpr std::size_t width = 16;
  static constexpr Rect load(const std::uint8_t* from) {
    const Point topLeft = Form<Point>::load(from), bottomRight = Form<Point>::load(from + 8);
    return {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y};
  }
  static constexpr void store(std::uint8_t* to, const Rect& rect) {
    Form<Point>::store(to, {rect.left, rect.top});
    Form<Point>::store(to + 8, {rect.right, rect.bottom});
  }
};

template <class T, std::size_t Count>
struct Form<std::array<T, Count>> {
  static constexpr std::size_t width = Count * Form<T>::width;
  static constexpr std::array<T, Count> load(const std::uint8_t* from) {
    std::array<T, Count> values{};
    for (T& value : values) value = Form<T>::load(from), from += Form<T>::width;
    return values;
  }
  static constexpr void store(std::uint8_t* to, const std::array<T, Count>& values) {
    for (const T& value : values) Form<T>::store(to, value), to += Form<T>::width;
  }
};

template <class T>
struct MemberOf;
template <class Record, class Value>
struct MemberOf<Value Record::*> {
  using Type = Value;
};
template <class Member>
using ValueOf = typename MemberOf<Member>::Type;

// The number that stands for a value: its own, an enumerator's or an identifier's.
template <class T>
constexpr auto numberIn(const T& value) {
  if constexpr (std::is_enum_v<T>) {
    return static_cast<std::underlying_type_t<T>>(value);
  } else if constexpr (std::same_as<T, bool>) {
    return int(value);
  } else if constexpr (std::integral<T>) {
    return value;
  } else {
    return value.value;
  }
}

// Numbers that do not fit a narrower field stop at its limit.
template <std::integral Narrow, std::integral Wide>
constexpr Narrow fit(Wide value) {
  if (std::in_range<Narrow>(value)) return static_cast<Narrow>(value);
  return value < 0 ? std::numeric_limits<Narrow>::min() : std::numeric_limits<Narrow>::max();
}

template <class Read, class Patch>
struct Field {
  std::size_t offset, width;
  Read read;    // (bytes of the field, record)
  Patch patch;  // the same
};
template <class Read, class Patch>
Field(std::size_t, std::size_t, Read, Patch) -> Field<Read, Patch>;

}  // namespace stored

// A field of the member's own width.
template <class Member>
constexpr auto field(std::size_t offset, Member member) {
  using Form = stored::Form<stored::ValueOf<Member>>;
  return stored::Field{offset, Form::width,
                       [member](const std::uint8_t* from, auto& record) { record.*member = Form::load(from); },
                       [member](std::uint8_t* to, const auto& record) { Form::store(to, record.*member); }};
}

// A number, flag or identifier that is stored in another width: field<std::int16_t>(offset, member).
template <std::integral Number, class Member>
constexpr auto field(std::size_t offset, Member member) {
  return stored::Field{offset, sizeof(Number),
                       [member](const std::uint8_t* from, auto& record) {
                         record.*member = static_cast<stored::ValueOf<Member>>(stored::loadNumber<Number>(from));
                       },
                       [member](std::uint8_t* to, const auto& record) {
                         stored::storeNumber(to, stored::fit<Number>(stored::numberIn(record.*member)));
                       }};
}

// A number or enumerator from first to last; anything else that is read gives the value of a new record.
template <class Member>
constexpr auto ranged(std::size_t offset, Member member, std::type_identity_t<stored::ValueOf<Member>> first,
                      std::type_identity_t<stored::ValueOf<Member>> last) {
  using Form = stored::Form<stored::ValueOf<Member>>;
  return stored::Field{offset, Form::width,
                       [=](const std::uint8_t* from, auto& record) {
                         const auto value = Form::load(from);
                         const bool known = value >= first && value <= last;
                         record.*member = known ? value : std::remove_cvref_t<decltype(record)>{}.*member;
                       },
                       [member](std::uint8_t* to, const auto& record) { Form::store(to, record.*member); }};
}

// One of these values; anything else that is read gives the value of a new record.
template <auto... Values, class Member>
constexpr auto oneOf(std::size_t offset, Member member) {
  using Form = stored::Form<stored::ValueOf<Member>>;
  return stored::Field{offset, Form::width,
                       [member](const std::uint8_t* from, auto& record) {
                         const auto value = Form::load(from);
                         const bool known = ((value == Values) || ...);
                         record.*member = known ? value : std::remove_cvref_t<decltype(record)>{}.*member;
                       },
                       [member](std::uint8_t* to, const auto& record) { Form::store(to, record.*member); }};
}

// A coordinate or a length of 32 bits, or an array of them.
template <class Member>
constexpr auto length(std::size_t offset, Member member) {
  if constexpr (std::integral<stored::ValueOf<Member>>) {
    return stored::Field{
        offset, 4, [member](const std::uint8_t* from, auto& record) { record.*member = stored::loadLength(from); },
        [member](std::uint8_t* to, const auto& record) { stored::storeNumber<std::int32_t>(to, record.*member); }};
  } else {
    return stored::Field{offset, 4 * std::tuple_size_v<stored::ValueOf<Member>>,
                         [member](const std::uint8_t* from, auto& record) {
                           for (auto& each : record.*member) each = stored::loadLength(from), from += 4;
                         },
                         [member](std::uint8_t* to, const auto& record) {
                           for (auto each : record.*member) stored::storeNumber<std::int32_t>(to, each), to += 4;
                         }};
  }
}

// A number that a function reaches in the record: a member of a member.
template <std::integral Number, class Access>
constexpr auto reached(std::size_t offset, Access access) {
  return stored::Field{
      offset, sizeof(Number),
      [access](const std::uint8_t* from, auto& record) { access(record) = stored::loadNumber<Number>(from); },
      [access](std::uint8_t* to, const auto& record) { stored::storeNumber(to, stored::fit<Number>(access(record))); }};
}

// A number that is worked out when the record is written, and never read.
template <std::integral Number, class Tell>
constexpr auto told(std::size_t offset, Tell tell) {
  return stored::Field{offset, sizeof(Number), [](const std::uint8_t*, auto&) {},
                       [tell](std::uint8_t* to, const auto& record) {
                         stored::storeNumber(to, stored::fit<Number>(stored::numberIn(tell(record))));
                       }};
}

// Whether something is there. Old files have an address here, of which only 0 says anything.
template <class Member>
constexpr auto slot(std::size_t offset, Member member) {
  return stored::Field{offset, 4,
                       [member](const std::uint8_t* from, auto& record) {
                         record.*member = stored::loadNumber<std::uint32_t>(from) != 0;
                       },
                       [member](std::uint8_t* to, const auto& record) {
                         stored::storeNumber<std::uint32_t>(to, record.*member ? 1 : 0);
                       }};
}

// A number that is always written and never read.
template <std::integral Number>
constexpr auto written(std::size_t offset, Number number) {
  return stored::Field{offset, sizeof(Number), [](const std::uint8_t*, auto&) {},
                       [number](std::uint8_t* to, const auto&) { stored::storeNumber(to, number); }};
}

// UTF-8 in memory, letters of code page 1252 in the record.
template <class Member>
constexpr auto text(std::size_t offset, std::size_t width, Member member) {
  return stored::Field{offset, width,
                       [=](const std::uint8_t* from, auto& record) {
                         record.*member = stored::loadText({from, width});
                       },
                       [=](std::uint8_t* to, const auto& record) {
                         stored::storeText({to, width}, record.*member);
                       }};
}

// The path of a file, UTF-8 in both.
template <class Member>
constexpr auto path(std::size_t offset, std::size_t width, Member member) {
  return stored::Field{offset, width,
                       [=](const std::uint8_t* from, auto& record) {
                         record.*member = stored::loadPath({from, width});
                       },
                       [=](std::uint8_t* to, const auto& record) {
                         stored::storePath({to, width}, record.*member);
                       }};
}

// A record within the record, or an array of them.
template <class Layout, class Member>
constexpr auto part(std::size_t offset, const Layout& inner, Member member) {
  using Value = stored::ValueOf<Member>;
  if constexpr (std::same_as<Value, typename Layout::Record>) {
    return stored::Field{offset, inner.size,
                         [=](const std::uint8_t* from, auto& record) {
                           inner.read({from, inner.size}, record.*member);
                         },
                         [=](std::uint8_t* to, const auto& record) {
                           inner.patch({to, inner.size}, record.*member);
                         }};
  } else {
    return stored::Field{offset, inner.size * std::tuple_size_v<Value>,
                         [=](const std::uint8_t* from, auto& record) {
                           for (auto& each : record.*member) inner.read({from, inner.size}, each), from += inner.size;
                         },
                         [=](std::uint8_t* to, const auto& record) {
                           for (auto& each : record.*member) inner.patch({to, inner.size}, each), to += inner.size;
                         }};
  }
}

template <class T, class... Fields>
struct RecordLayout {
  using Record = T;

  std::size_t size;
  std::tuple<Fields...> fields;

  // False, and nothing read, when bytes are missing.
  bool read(Bytes bytes, T& record) const {
    if (bytes.size() < size) return false;
    std::apply([&](const auto&... each) { (each.read(bytes.data() + each.offset, record), ...); }, fields);
    return true;
  }
  void patch(std::span<std::uint8_t> bytes, const T& record) const {
    std::apply([&](const auto&... each) { (each.patch(bytes.data() + each.offset, record), ...); }, fields);
  }

  // The bytes to write: those that were read, with the record's fields patched in. Nothing was read of a new record.
  RecordImage image(const T& record, RecordImage before = {}) const {
    before.resize(size);
    patch(before, record);
    return before;
  }
  // The record of an older file is shorter: the rest is that of a new one.
  RecordImage completed(Bytes bytes) const {
    RecordImage whole = image(T{});
    std::copy_n(bytes.begin(), std::min(bytes.size(), size), whole.begin());
    return whole;
  }
};

// A field outside its record does not compile.
template <class T, class... Fields>
consteval RecordLayout<T, Fields...> layout(std::size_t size, Fields... fields) {
  if (((fields.offset + fields.width > size) || ...)) throw "a field lies outside its record";
  return {size, {fields...}};
}

}  // namespace fv
