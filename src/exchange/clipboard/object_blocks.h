// The program's own formats on the clipboard: objects in their stored form, each followed by what belongs to it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/files/bytes.h"
#include "textedit/objects/paste_buffer.h"

namespace fv {

// The best one first.
enum class ObjectFormat { Group, Text, Picture, Marquee, Graphic };
std::string formatName(ObjectFormat format);

// One object alone has a format of its own; several, a group, or a frame with its text make a group.
ObjectFormat formatOf(const PasteBuffer& objects);
// None when there are too many for the clipboard.
std::optional<std::vector<std::uint8_t>> writeObjects(const PasteBuffer& objects, ObjectFormat format);

// Any program can offer these formats: none when a part is missing or does not fit the others.
std::optional<PasteBuffer> readObjects(Bytes block, ObjectFormat format);

}  // namespace fv
