// The codes in force at a place of a story, and what leads from those at one place to those at another.
#pragma once

#include <array>
#include <vector>

#include "text/stories/attribute_changes.h"

namespace fv {

// Where the last code of each kind stands in front of a place. For as long as the text stays as it is.
class CodesInForce {
 public:
  CodesInForce(const PageObject* text, std::int32_t end);

  // Places in the text, -1 for none.
  std::int32_t textStart() const { return textStart_; }  // behind the leading codes
  std::int32_t lastLetter() const { return lastLetter_; }
  std::int32_t lastItem() const { return lastItem_; }  // a letter or a code

  // Links that lead to the same place count as one.
  friend std::vector<StoryWord> codesBetween(const CodesInForce& from, const CodesInForce& to);

 private:
  struct Value {
    CodeArguments arguments;
    bool fromStyle = true;
    friend bool operator==(const Value&, const Value&) = default;
  };
  Value value(StoryCode code) const;
  static std::uint16_t linkOf(const Value& value);

  const PageObject* text_;
  const StoryWords& words_;
  const TextAttributes& defaults_;
  std::int32_t textStart_ = -1;
  std::int32_t lastLetter_ = -1;
  std::int32_t lastItem_ = -1;
  std::array<std::int32_t, 256> last_;
  std::vector<StoryCode> codes_;
  std::vector<std::int32_t> tabStops_;
};

}  // namespace fv
