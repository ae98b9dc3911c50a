// What selected letters look like, read once for many attributes whose values are numbers. A story on many pages is
// read text by text, as time allows; when the selection or its text changes meanwhile, a new reading begins.
#pragma once

#include <chrono>
#include <optional>
#include <vector>

#include "shared/value_scope.h"
#include "text/text_attributes.h"
#include "text/text_parts.h"

namespace fv {

class SelectionReading {
 public:
  explicit SelectionReading(const std::vector<AttributeId>& wanted);  // of the text that is edited or selected

  using Time = std::chrono::steady_clock::time_point;
  bool goOn(Time end);  // true: there is more to read

  // The different ones, though not all of them where one more would change nothing. None: not of texts, or not asked
  // for.
  const std::vector<AttributeValue>* values(AttributeId id) const;

 private:
  struct Entry {
    AttributeId id;
    std::vector<AttributeValue> values;
    bool settled() const;
  };
  bool meet(const TextAttributes& look);

  std::vector<Entry> entries_;
  std::vector<TextAttributes> met_;  // looks that say nothing new
  std::optional<StoryPlace> next_;   // the text to be read next
};

// While it lives, questions about the selection's attributes are answered from a reading.
class ReadingScope : ValueScope<const SelectionReading*> {
 public:
  explicit ReadingScope(const SelectionReading* reading);
};

}  // namespace fv
