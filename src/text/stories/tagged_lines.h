// A line of letter codes with their values, as tagged text names attributes: "p 12pt b Heading".
#pragma once

#include <string_view>
#include <variant>
#include <vector>

#include "shared/attribute_ids.h"

namespace fv {

struct Publication;

struct TaggedAttribute {
  AttributeId attribute;
  bool marked = false;  // with "#" in front
  std::vector<std::int32_t> values;
};

enum class TaggedLineStatus { Read = 0, UnknownCode = 10, MissingCode = 11, UnknownUnit = 13, TooLong = 14 };

struct TaggedLine {
  std::vector<TaggedAttribute> attributes;  // those read before an error too
  TaggedLineStatus status = TaggedLineStatus::Read;
};
TaggedLine ParseAttributeLine(const Publication& publication, std::string_view line);

}  // namespace fv
