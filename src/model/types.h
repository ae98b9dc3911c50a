// Typed numbers and limits of the publication model. Lengths are twips (1/1440 inch) in 32 bits, x to the right and y
// down; angles are hundredths of a degree, counter-clockwise as seen on the page.
#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "platform/graphics/types.h"

namespace fv {

// A number that names one kind of thing, so that the compiler keeps the kinds apart. Positions can be counted on.
template <class Tag, std::int32_t None, bool Counted = false>
struct Identifier {
  std::int32_t value = None;

  constexpr Identifier() = default;
  constexpr explicit Identifier(std::int64_t number) : value(std::int32_t(number)) {}
  constexpr explicit operator bool() const { return value != None; }
  friend constexpr auto operator<=>(const Identifier&, const Identifier&) = default;

  constexpr Identifier operator+(int steps) const requires Counted { return Identifier(value + steps); }
  constexpr Identifier operator-(int steps) const requires Counted { return Identifier(value - steps); }
  constexpr Identifier& operator++() requires Counted { return ++value, *this; }
};

using PageNumber = Identifier<struct PageNumberTag, 0, true>;   // position of a page in the publication, from 1
using PageSlot = Identifier<struct PageSlotTag, -1>;            // place in the page table; stays when pages move
using FramePageId = Identifier<struct FramePageIdTag, -300>;    // a column layout for running text, from 1
using FrameIndex = Identifier<struct FrameIndexTag, -1, true>;  // place in the frame table; frames start at 2
using ObjectId = Identifier<struct ObjectIdTag, 0>;
using ChainKey = Identifier<struct ChainKeyTag, -2>;  // shared by all frame pages of one story

inline constexpr PageNumber NoPage;
inline constexpr PageSlot NoPageSlot;
inline constexpr FramePageId NoFramePage;
inline constexpr FrameIndex NoFrameIndex;
inline constexpr ObjectId NoObject;
inline constexpr ChainKey NoChain;

// Frame-page ids that name no frame: the layout of the real page itself, and the two master views.
inline constexpr FramePageId PageLevel{-1};
inline constexpr FramePageId LeftMasterLevel{-2};
inline constexpr FramePageId RightMasterLevel{-3};
constexpr bool isFrame(FramePageId id) { return id.value > 0; }

inline constexpr FrameIndex PageLevelIndex{0};
inline constexpr FrameIndex DragReferenceIndex{1};  // the copy that a dragged frame box is compared with
inline constexpr FrameIndex FirstFrameIndex{2};

inline constexpr int CoordMin = -2147483600;
inline constexpr int CoordMax = 2147483599;
inline constexpr int PasteboardLimit = 20000;
inline constexpr int MaxPages = 1000;
inline constexpr int FullTurn = 36000;

// Color values beyond red, green and blue (red in the lowest byte).
using ColorValue = std::uint32_t;
inline constexpr ColorValue BlackValue = 0;
inline constexpr ColorValue WhiteValue = 0xFFFFFF;
inline constexpr ColorValue RegistrationColor = 0x40000000;  // on every plate
inline constexpr ColorValue PublicationColor = 0x60000000;   // whatever the publication has for its text
inline constexpr ColorValue OwnColors = ColorValue(-3);      // a picture as it is
inline constexpr ColorValue NoColor = ColorValue(-1);

// What is done to a bit of a flag word; each gives whether the mask is set afterwards (of several bits: any of them).
enum class FlagOp { Test = -1, Clear = 0, Set = 1 };

template <class Word>
bool applyFlag(Word& word, std::uint32_t mask, FlagOp op) {
  if (op == FlagOp::Set) word = Word(word | mask);
  if (op == FlagOp::Clear) word = Word(word & ~mask);
  return (word & mask) != 0;
}

struct Standoffs {
  int left = 0;
  int top = 0;
  int right = 0;
  int bottom = 0;
  friend bool operator==(const Standoffs&, const Standoffs&) = default;
};

struct DragParams {
  int rotation = 0;
  int x = 0;
  int y = 0;
};

using Corners = std::array<Point, 4>;  // top left, top right, bottom right, bottom left

// A record's bytes as they were read. Writing starts from them, so what no field names comes back unchanged; copies of
// the record share them.
using KeptImage = std::shared_ptr<const std::vector<std::uint8_t>>;

// A value that copies share until one of them changes it.
template <class T>
class SharedValue {
 public:
  SharedValue() : value_(std::make_shared<T>()) {}
  explicit SharedValue(T value) : value_(std::make_shared<T>(std::move(value))) {}

  const T& operator*() const { return *value_; }
  const T* operator->() const { return value_.get(); }
  T& change() {
    if (value_.use_count() > 1) value_ = std::make_shared<T>(*value_);
    return *value_;
  }
  bool sharesWith(const SharedValue& other) const { return value_ == other.value_; }

 private:
  std::shared_ptr<T> value_;
};

}  // namespace fv

template <class Tag, std::int32_t None, bool Counted>
struct std::hash<fv::Identifier<Tag, None, Counted>> {
  std::size_t operator()(fv::Identifier<Tag, None, Counted> id) const { return std::hash<std::int32_t>()(id.value); }
};
